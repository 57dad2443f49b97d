import { formatDateDisplay } from "../theme/time/calendarDate"
import type {
  CalculationResult,
  CalculatorForm,
  CalculatorSceneId,
  FieldOption,
  FormFieldSpec,
  ListColumnSpec
} from "./scene"
import { withoutUnit } from "./sceneInput"
import { LIST_SPECS, listItems, sceneLabel, visibleSections } from "./sceneRegistry"
import { warningLines } from "./warnings"

/** The values of a headline, each for a line of its own. */
export const primaryLines = (primary: string): ReadonlyArray<string> =>
  primary
    .split("；")
    .map((part) => part.trim())
    .filter((part) => part !== "")

/** The label of the chosen option, or an empty text for a value that is none of the options. */
export const selectedLabel = (options: ReadonlyArray<FieldOption>, value: unknown): string =>
  options.find((option) => String(option.value) === String(value))?.label ?? ""

const optionLabel = (options: ReadonlyArray<FieldOption>, value: string): string =>
  selectedLabel(options, value) || value

const moneyText = (text: string): string => {
  const amount = text.trim().replaceAll(",", "")
  return amount === "" ? "" : `¥${amount}`
}

const describeColumn = (column: ListColumnSpec, value: string): string => {
  switch (column.kind) {
    case "select":
      return optionLabel(column.options, value)
    case "money":
      return moneyText(value)
    default:
      return value
  }
}

const describeField = (form: CalculatorForm, field: FormFieldSpec): string => {
  const value = form[field.key]
  const text = value === undefined || typeof value === "object" ? "" : String(value)
  switch (field.kind) {
    case "switch":
      return value === true ? "是" : "否"
    case "select":
      return optionLabel(field.options, text)
    case "date":
      return formatDateDisplay(text)
    case "money":
      return moneyText(text)
    case "decimal":
    case "integer":
      return text.trim() === "" ? "" : withoutUnit(text) + (field.unit ?? "")
    case "multiline":
      return text.trim()
    case "list":
      return listItems(form[field.list], field.list)
        .map(({ values }) =>
          LIST_SPECS[field.list].fields
            .map((column) => describeColumn(column, values[column.key] ?? ""))
            .filter((piece) => piece !== "")
            .join(" ")
        )
        .filter((row) => row !== "")
        .join("；")
  }
}

/** What the user has filled in, one line for each field. */
export const describeInputs = (scene: CalculatorSceneId, form: CalculatorForm): ReadonlyArray<string> =>
  visibleSections(scene, form)
    .flatMap(({ fields }) => fields)
    .map((field) => ({ label: field.label, text: describeField(form, field) }))
    .filter(({ text }) => text !== "")
    .map(({ label, text }) => `${label}：${text}`)

const resultLines = (result: CalculationResult): ReadonlyArray<string> => [
  `结果：${primaryLines(result.primary).join("；")}`,
  ...warningLines(result).map((warning) => `注意：${warning}`),
  ...(result.steps.length === 0 ? [] : ["计算过程：", ...result.steps.map((step, i) => `${i + 1}. ${step}`)]),
  ...(result.legalBasis.length === 0
    ? []
    : ["法律依据：", ...result.legalBasis.map((entry) => `- ${entry}`)]),
  `参数版本：${result.parameterVersion}`
]

/** A result to be copied. */
export const buildResultText = (scene: CalculatorSceneId, result: CalculationResult): string =>
  [`【${sceneLabel(scene)}】${result.summary}`, ...resultLines(result)].join("\n")

/** A question to the assistant that tells it all that the user sees. */
export const buildAskText = (
  scene: CalculatorSceneId,
  form: CalculatorForm,
  result: CalculationResult
): string =>
  [
    `我用手机计算器算了「${sceneLabel(scene)}」，请帮我核对这个结果，并说明依据是否适用。`,
    "",
    "输入：",
    ...describeInputs(scene, form).map((line) => `- ${line}`),
    "",
    ...resultLines(result)
  ].join("\n")
