import { IN_WORDS } from "./writtenAmount"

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

/** Figures, with a time before them and a unit behind: 月1.5, 1,200天. No other number stands there. */
const WITH_UNIT = new RegExp(
  `^每?([年季月周日天]?)([\\d.,]+(?:e[+-]?\\d+)?)([^\\d%‰‱多余几${IN_WORDS}]*)$`,
  "i"
)

/** The unit of a number field. "年%" and "日‱" are rates for each year or day. */
export type NumberUnit = "岁" | "人" | "月" | "天" | "时" | "倍" | "%" | "年%" | "日‱"

/** The sign that a rate may have in its field. "%" is refused in a field for ten-thousandths, where 0.05% would be 5. */
const shareOf = (unit: NumberUnit): RegExp | string =>
  unit.endsWith("‱") ? /(?<!\d)万分之/ : unit.endsWith("%") ? /%(?!\d)/ : ""

const UNIT = /[年季月日天时分厘元倍级成]|周(?!岁)|星期|bp/gi

/** Finds the period for which a number counts again and again: 10小时/周 and 每天2小时 are no totals. */
const PER = /(?<=[/每])[年季月周日天]|^每(?=\d)/

/** Whether a text counts in another unit than its field: 90天 are not 90 months. */
const isInAnotherUnit = (text: string, ownUnit: NumberUnit): boolean => {
  const [, time = "", , behind = ""] = WITH_UNIT.exec(text) ?? []
  const own = ownUnit.match(UNIT)?.[0]
  return [behind.replace(/^h/i, "时").match(UNIT)?.[0] ?? time, PER.exec(text)?.[0] ?? ""].some(
    (unit) => unit !== "" && unit.replace("日", "天") !== own?.replace("日", "天")
  )
}

/** The text of a number field without its unit: the 18 of 18个月. */
export const withoutUnit = (text: string): string =>
  WITH_UNIT.exec(text.trim().replace(/%|万分之/, ""))?.[2] ?? text.trim()

/** The number in a field, for a hint beside it. NaN while there is none. */
export const writtenNumber = (text: string): number => {
  const [, , figures = ""] = WITH_UNIT.exec(text.trim()) ?? []
  const plain = figures.replace(/,$/, "").replace(WITH_COMMAS, (thousands) => thousands.replaceAll(",", ""))
  return NUMBER_TEXT.test(plain) ? Number(plain) : Number.NaN
}

/** Reads a number field whose blank text means that nothing was filled in. */
export const optionalNumber = (
  text: string,
  label: string,
  unit: NumberUnit,
  wholeOnly = false
): number | undefined => {
  const trimmed = text.trim()
  if (trimmed === "") return undefined
  const written = trimmed.replace(shareOf(unit), "")
  const value = isInAnotherUnit(written, unit) ? Number.NaN : writtenNumber(written)
  if (!Number.isFinite(value) || (wholeOnly && !Number.isInteger(value))) {
    throw new CalculatorInputError(`${label}格式不正确`)
  }
  return value
}

/** Reads a number field that counts as 0 while it is blank. */
export const nonNegativeNumber = (text: string, label: string, unit: NumberUnit, wholeOnly = false): number =>
  optionalNumber(text, label, unit, wholeOnly) ?? 0

export const requiredNumber = (text: string, label: string, unit: NumberUnit, wholeOnly = false): number => {
  const value = optionalNumber(text, label, unit, wholeOnly)
  if (value === undefined) throw new CalculatorInputError(`请填写${label}`)
  return value
}
