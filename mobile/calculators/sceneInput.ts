import { BEHIND_ALL_FIGURES } from "./writtenAmount"

/**
 * Bad input, in one Chinese sentence for the user. Every rule and every reader of a field raises it, and the
 * scene turns it into its outcome.
 */
export class CalculatorInputError extends Error {
  override readonly name = "CalculatorInputError"
}

/** A field's own number grammar. `Number` alone would also read "0x10", "Infinity" and "-5". */
const NUMBER_TEXT = /^(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i

const WITH_COMMAS = /^\d{1,3}(?:,\d{3})+(?!\d)/

/** What a number field says without the unit that came along: the 18 of 18个月. */
export const withoutUnit = (text: string): string => text.trim().replace(BEHIND_ALL_FIGURES, "")

const UNIT_OF_TIME = /[年月日天时]/g

/** Whether a text counts in another unit than its field: 90天 are not 90 months. The label ends with the field's own. */
const isInAnotherUnit = (text: string, label: string): boolean => {
  const [written] = text.slice(withoutUnit(text).length).replaceAll("日", "天").match(UNIT_OF_TIME) ?? []
  return written !== undefined && written !== label.replaceAll("日", "天").match(UNIT_OF_TIME)?.at(-1)
}

/** The number in a field, for a hint beside it. Not a number while the field says none. */
export const writtenNumber = (text: string): number => {
  const figures = withoutUnit(text).replace(WITH_COMMAS, (thousands) => thousands.replaceAll(",", ""))
  return NUMBER_TEXT.test(figures) ? Number(figures) : Number.NaN
}

/** Reads a number field whose blank text means that nothing was filled in. */
export const optionalNumber = (text: string, label: string, wholeOnly = false): number | undefined => {
  const trimmed = text.trim()
  if (trimmed === "") return undefined
  const value = isInAnotherUnit(trimmed, label) ? Number.NaN : writtenNumber(trimmed)
  if (!Number.isFinite(value) || (wholeOnly && !Number.isInteger(value))) {
    throw new CalculatorInputError(`${label}格式不正确`)
  }
  return value
}

/** Reads a number field that counts as 0 while it is blank. */
export const nonNegativeNumber = (text: string, label: string, wholeOnly = false): number =>
  optionalNumber(text, label, wholeOnly) ?? 0

export const requiredNumber = (text: string, label: string, wholeOnly = false): number => {
  const value = optionalNumber(text, label, wholeOnly)
  if (value === undefined) throw new CalculatorInputError(`请填写${label}`)
  return value
}
