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

/** Reads a number field whose blank text means that nothing was filled in. */
export const optionalNumber = (text: string, label: string, wholeOnly = false): number | undefined => {
  const trimmed = text.trim()
  if (trimmed === "") return undefined
  const figures = trimmed
    .replace(BEHIND_ALL_FIGURES, "")
    .replace(WITH_COMMAS, (thousands) => thousands.replaceAll(",", ""))
  const value = NUMBER_TEXT.test(figures) ? Number(figures) : Number.NaN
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
