import type { CalculationResult } from "./scene"

/** The warnings that apply to a result, the weightiest first: a form has room for little more than that one. */
export const withWarnings = (
  ...warnings: ReadonlyArray<string | null>
): Pick<CalculationResult, "warning"> => {
  const applying = warnings.filter((warning) => warning !== null)
  return applying.length === 0 ? {} : { warning: applying.join("\n") }
}

export const warningLines = ({ warning }: Pick<CalculationResult, "warning">): ReadonlyArray<string> =>
  warning?.split("\n") ?? []
