import { withCommas } from "@quarnix/shared/withCommas"
import { halfWidth } from "../theme/text/halfWidth"
import { CalculatorInputError } from "./sceneInput"
import { readWrittenAmount } from "./writtenAmount"

/** ¥90,000,000,000.00, the largest amount that a user may type. */
const MAX_AMOUNT_CENTS = 9_000_000_000_000

const readCents = (text: string): bigint | null => readWrittenAmount(halfWidth(text).trim())

/** Reads an amount in yuan, as typed, into whole cents. Zero is refused. */
export const parseCnyToCents = (text: string): number => {
  const cents = readCents(text)
  if (cents === null) throw new CalculatorInputError("CNY amount is invalid")
  if (cents === 0n || cents > MAX_AMOUNT_CENTS) {
    throw new CalculatorInputError("CNY amount is outside the supported range")
  }
  return Number(cents)
}

const PAID_PER = /[年月日]|(?<=^|[/每])(?:季|周|小?时)|^每\d/g

/** Returns the text of an amount that is paid per `period`. Throws when it names another one, as "20万/年" does for 月. */
export const paidPer = (period: "年" | "月" | "日", text: string): string => {
  const written: ReadonlyArray<string> = text.replaceAll("天", "日").match(PAID_PER) ?? []
  if (written.length > 0 && !written.includes(period)) {
    throw new CalculatorInputError(`“${text}”不是每${period}的金额`)
  }
  return text
}

/** Returns the text of a total, such as all wages that are still owed. Throws for a rate such as "5000元/月". */
export const paidInAll = (text: string): string => {
  if (/^每|[/每](?:[年季月周日天]|小?时)/.test(text)) throw new CalculatorInputError(`“${text}”不是总额`)
  return text
}

/** Reads a money field that counts as 0 while it is blank. */
export const optionalCents = (text: string): number => optionalInputCents(text) ?? 0

/** Reads a money field in which 0 and a blank text mean the same: the item does not apply. */
export const optionalInputCents = (text: string): number | undefined =>
  text.trim() === "" || readCents(text) === 0n ? undefined : parseCnyToCents(text)

export const isCents = (value: number): boolean => Number.isSafeInteger(value) && value >= 0

/** Checks an amount that a calculation cannot do without; the label names it for the user. */
export function requirePositiveCents(cents: number | undefined, label: string): asserts cents is number {
  if (cents === undefined || !isCents(cents) || cents === 0) {
    throw new CalculatorInputError(`${label}必须是正整数分`)
  }
}

/** Takes the cents off before it divides by 100: near the largest amounts, a quotient is too imprecise to hold them. */
const yuanAndCents = (cents: number): readonly [yuan: string, cents: string] => {
  const rest = cents % 100
  return [String((cents - rest) / 100), String(rest).padStart(2, "0")]
}

/** Writes cents for reading: ¥1,234.56. */
export const formatCnyCents = (cents: number): string => {
  if (!isCents(cents)) throw new CalculatorInputError("CNY cents are invalid")
  const [yuan, rest] = yuanAndCents(cents)
  return `¥${withCommas(yuan)}.${rest}`
}

/** Writes a balance that may be below zero, as when debts exceed assets: -¥1,234.56. */
export const formatCnyBalance = (cents: number): string =>
  cents < 0 ? `-${formatCnyCents(-cents)}` : formatCnyCents(cents)

/** Writes cents as a user would type them into a money field: 8000, 123.4. */
export const centsInput = (cents: number): string => {
  const [yuan, rest] = yuanAndCents(cents)
  return rest === "00" ? yuan : `${yuan}.${rest.replace(/0$/, "")}`
}
