import type { CalculationOutcome, CalculationResult } from "./scene"

/** What the user reads in place of the English messages of `parseCnyToCents`. */
const USER_MESSAGES: ReadonlyMap<string, string> = new Map([
  ["CNY amount is invalid", "金额格式不正确"],
  ["CNY amount is outside the supported range", "金额超出支持范围"]
])

/** Words a failed calculation for the user. */
export const sceneError = (failure: unknown): string => {
  const message = failure instanceof Error ? failure.message : ""
  return USER_MESSAGES.get(message) ?? (message || "无法完成计算")
}

/** Runs a scene's calculation, so that bad input ends as an outcome and never as an exception. */
export const calculateScene = (build: () => CalculationResult): CalculationOutcome => {
  try {
    return { ok: true, result: build() }
  } catch (failure) {
    return { ok: false, error: sceneError(failure) }
  }
}
