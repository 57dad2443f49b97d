import type { SymbolName } from "../theme/icons/symbolIcons"
import type {
  CalculationOutcome,
  CalculatorForm,
  CalculatorListKey,
  CalculatorSceneDefinition,
  CalculatorSceneId,
  FieldHint,
  FieldHints,
  FieldValue,
  FormFieldSpec,
  FormSectionSpec,
  ListChange,
  ListFieldSpec,
  ListItemView,
  SceneList
} from "./scene"
import { courtFeeScene } from "./scenes/courtFeeScene"
import { deadlineScene } from "./scenes/deadlineScene"
import { expressionScene } from "./scenes/expressionScene"
import { interestScene } from "./scenes/interestScene"
import { labourScene } from "./scenes/labourScene"
import { maritalScene } from "./scenes/maritalScene"
import { trafficScene } from "./scenes/trafficScene"
import { workInjuryScene } from "./scenes/workInjuryScene"

const SCENES: { readonly [scene in CalculatorSceneId]: CalculatorSceneDefinition } = {
  labor: labourScene,
  workInjury: workInjuryScene,
  traffic: trafficScene,
  marital: maritalScene,
  court: courtFeeScene,
  interest: interestScene,
  deadline: deadlineScene,
  expression: expressionScene
}

interface SceneTitle {
  readonly label: string
  readonly description: string
  readonly symbol: SymbolName
}

/** The name, description and symbol of each scene, in the order in which users see the scenes. */
const TITLES: { readonly [scene in CalculatorSceneId]: SceneTitle } = {
  labor: { label: "劳动争议赔偿", description: "N、2N 与常见加项", symbol: "briefcase" },
  workInjury: { label: "工伤赔偿", description: "伤残待遇与停工留薪", symbol: "cross.case" },
  traffic: { label: "交通事故赔偿", description: "伤残、死亡与据实费用", symbol: "car" },
  marital: { label: "离婚财产分割", description: "按比例测算资产债务", symbol: "house" },
  court: { label: "诉讼费", description: "财产案件分段累计", symbol: "scalemass" },
  interest: { label: "利息与违约金", description: "LPR 倍数或日万分比", symbol: "percent" },
  deadline: { label: "日期与期限", description: "常用诉讼期限速算", symbol: "calendar.badge.clock" },
  expression: { label: "自由算式", description: "安全的草稿计算器", symbol: "plus.forwardslash.minus" }
}

export const CALCULATOR_SCENES = Object.entries(TITLES).map(([id, title]) => ({
  id: id as CalculatorSceneId,
  ...title
}))

const SCENE_LISTS: ReadonlyArray<SceneList> = Object.values(SCENES).flatMap((scene) => scene.lists ?? [])

export const LIST_SPECS = Object.fromEntries(SCENE_LISTS.map(({ spec }) => [spec.key, spec])) as {
  readonly [list in CalculatorListKey]: ListFieldSpec
}

/** Tells whether a text from outside, such as a link, names a scene. Everything below takes only such ids. */
export const isCalculatorScene = (text: string): text is CalculatorSceneId => Object.hasOwn(SCENES, text)

export const sceneLabel = (scene: string): string => (isCalculatorScene(scene) ? TITLES[scene].label : scene)

/** A new copy of the scene's default form. Whatever the caller does with it, the default stays as it is. */
export const defaultForm = (scene: CalculatorSceneId): CalculatorForm =>
  Object.fromEntries(
    Object.entries(SCENES[scene].defaultForm).map(([key, value]) => [
      key,
      typeof value === "object" ? value.map((row) => ({ ...row })) : value
    ])
  )

const sameContent = (a: unknown, b: unknown): boolean => {
  if (typeof a !== "object" || typeof b !== "object" || a === null || b === null) return a === b
  const [entries, others] = [Object.entries(a), new Map(Object.entries(b))]
  return (
    entries.length === others.size &&
    entries.every(([key, value]) => others.has(key) && sameContent(value, others.get(key)))
  )
}

/** Tells whether the user has filled in nothing yet, or has taken everything back. */
export const isPristine = (scene: CalculatorSceneId, form: CalculatorForm): boolean =>
  sameContent(SCENES[scene].defaultForm, form)

export const calculateFor = (scene: CalculatorSceneId, form: CalculatorForm): CalculationOutcome =>
  SCENES[scene].calculate(form)

export const resultLabelFor = (scene: CalculatorSceneId, form: CalculatorForm): string =>
  SCENES[scene].resultLabel(form)

const formSections = (scene: CalculatorSceneId, form: CalculatorForm): ReadonlyArray<FormSectionSpec> =>
  SCENES[scene].formSections(form)

export const visibleFieldKeys = (scene: CalculatorSceneId, form: CalculatorForm): ReadonlyArray<string> =>
  SCENES[scene].visibleFields(form)

export const hintsFor = (scene: CalculatorSceneId, form: CalculatorForm): FieldHints =>
  SCENES[scene].fieldHints(form)

/** The sections to draw, each with the fields that show, in the order of the layout. */
export const visibleSections = (
  scene: CalculatorSceneId,
  form: CalculatorForm
): ReadonlyArray<FormSectionSpec> => {
  const visible = new Set(visibleFieldKeys(scene, form))
  return formSections(scene, form)
    .map((section) => ({ ...section, fields: section.fields.filter(({ key }) => visible.has(key)) }))
    .filter(({ fields }) => fields.length > 0)
}

/** The hints under one row: its own first, then those that it asks for. */
export const hintsForField = (field: FormFieldSpec, hints: FieldHints): ReadonlyArray<FieldHint> =>
  [field.key, ...(field.extraHintKeys ?? [])].flatMap((key) => hints[key] ?? [])

export const listItems = (
  rows: CalculatorForm[string] | undefined,
  list: CalculatorListKey
): ReadonlyArray<ListItemView> => {
  if (typeof rows !== "object") return []
  return rows.map((row) => ({
    id: row.id,
    values: Object.fromEntries(LIST_SPECS[list].fields.map(({ key }) => [key, String(row[key] ?? "")]))
  }))
}

/** Applies what the user typed, switched or chose in one field. */
export const changeField = (
  scene: CalculatorSceneId,
  form: CalculatorForm,
  key: string,
  value: FieldValue
): CalculatorForm => SCENES[scene].changeField?.(form, key, value) ?? { ...form, [key]: value }

export const changeList = (form: CalculatorForm, change: ListChange): CalculatorForm => {
  const list = SCENE_LISTS.find(({ spec }) => spec.key === change.list)
  if (list === undefined) return form
  switch (change.op) {
    case "add":
      return list.add(form)
    case "update":
      return list.update(form, change.id, { [change.field]: change.value })
    case "remove":
      return list.remove(form, change.id)
  }
}

/** The labels of the visible fields that still have to be filled in, in the order of the screen. */
export const missingFieldLabels = (scene: CalculatorSceneId, form: CalculatorForm): ReadonlyArray<string> =>
  visibleSections(scene, form)
    .flatMap(({ fields }) => fields)
    .filter(({ key, required }) => {
      const value = form[key]
      return required === true && (typeof value !== "string" || value.trim() === "")
    })
    .map(({ label }) => label)
