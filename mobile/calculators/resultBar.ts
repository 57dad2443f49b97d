import { primaryLines } from "./resultText"
import type { CalculatorForm, CalculatorSceneId, ResultBarModel } from "./scene"
import { calculateFor, isPristine, missingFieldLabels, resultLabelFor } from "./sceneRegistry"
import { findWrongAmount } from "./wrongAmount"

/** More would not fit into the bar. */
const MISSING_LABELS_SHOWN = 3

export const valueSizeFor = (text: string): "large" | "medium" | "small" =>
  text.length <= 12 ? "large" : text.length <= 24 ? "medium" : "small"

/**
 * What the bar under a form says. A result wins over everything, an untouched form is not called incomplete, and
 * an error is only shown once nothing is missing.
 */
export const resultBarModel = (scene: CalculatorSceneId, form: CalculatorForm): ResultBarModel => {
  const outcome = calculateFor(scene, form)
  if (outcome.ok) {
    const { primary, warning } = outcome.result
    const value = primaryLines(primary).join("  ")
    return {
      state: "ready",
      label: resultLabelFor(scene, form),
      value,
      valueSize: valueSizeFor(value),
      ...(warning === undefined ? {} : { warning })
    }
  }
  if (isPristine(scene, form)) return { state: "empty", text: "填写后实时出结果" }
  const missing = missingFieldLabels(scene, form)
  if (missing.length > 0) {
    const named = missing.slice(0, MISSING_LABELS_SHOWN).join("、")
    return {
      state: "incomplete",
      text: `填完${named}${missing.length > MISSING_LABELS_SHOWN ? "等" : ""}后出结果`
    }
  }
  const amount = findWrongAmount(scene, form, outcome.error)
  // A list row without its name or its amount is not wrong, only unfinished.
  if (amount?.isMissing || outcome.error.includes("名称不能为空")) {
    return { state: "incomplete", text: "填完清单里的名称和金额后出结果" }
  }
  return { state: "error", text: amount?.label ? `${amount.label}：${outcome.error}` : outcome.error }
}
