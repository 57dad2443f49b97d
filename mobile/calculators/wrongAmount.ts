import { sceneError } from "./calculateScene"
import { parseCnyToCents } from "./cents"
import type { CalculatorForm, CalculatorSceneId } from "./scene"
import { LIST_SPECS, listItems, visibleSections } from "./sceneRegistry"

interface Amount {
  /** Its name on the screen. */
  readonly label: string
  readonly text: string
}

/** Every amount that is filled in or, in the rows of a list, has to be. */
const enteredAmounts = (scene: CalculatorSceneId, form: CalculatorForm): ReadonlyArray<Amount> =>
  visibleSections(scene, form)
    .flatMap(({ fields }) => fields)
    .flatMap((field) => {
      if (field.kind === "money") {
        const text = String(form[field.key])
        return text.trim() === "" ? [] : [{ label: field.label, text }]
      }
      if (field.kind !== "list") return []
      const { fields: columns, itemLabel } = LIST_SPECS[field.list]
      return columns.flatMap(({ key, kind }) =>
        kind === "money"
          ? listItems(form[field.list], field.list).map(({ values }, row) => ({
              label: `${itemLabel} ${row + 1}`,
              text: values[key] ?? ""
            }))
          : []
      )
    })

const errorOf = (text: string): string | undefined => {
  try {
    parseCnyToCents(text)
    return undefined
  } catch (failure) {
    return sceneError(failure)
  }
}

/** Finds the amount that made a calculation fail. `label` is null for a form with only one amount. */
export const findWrongAmount = (scene: CalculatorSceneId, form: CalculatorForm, error: string) => {
  const amounts = enteredAmounts(scene, form)
  const wrong = amounts.find(({ text }) => errorOf(text) === error)
  return wrong && { label: amounts.length > 1 ? wrong.label : null, isMissing: wrong.text.trim() === "" }
}
