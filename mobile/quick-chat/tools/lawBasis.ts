import { fullLawName } from "./lawNames"

/** One article of a statute. */
export interface QuickLawBasis {
  readonly title: string
  readonly article: number
  /** The part after the number in "第三十九条之一", such as "之一". */
  readonly suffix: string | null
}

export const NUMERALS = "一二三四五六七八九十百千零"

const REFERENCE = new RegExp(`^(.+?)\\s*第([\\d${NUMERALS}]+)条(之(?:\\d+|[${NUMERALS}]+))?`, "s")

/** Finds the version in a title, such as "（2023修订）". "（二）" is part of the title: "（一）" is another interpretation. */
const VERSION = /[（(][^（）()]*(?:(?:19|20)\d{2}|修正|修订)[^（）()]*[）)]\s*$/

const DIGITS = "零一二三四五六七八九"
const UNITS: Readonly<Record<string, number>> = { 十: 10, 百: 100, 千: 1000 }

const numberOf = (text: string): number | null => {
  // "五七七" is written like 577, digit by digit.
  if (!/[十百千]/.test(text)) {
    const figures = text.replace(/\D/g, (numeral) => String(DIGITS.indexOf(numeral)))
    return /\d/.test(text) && figures !== text ? null : Number(figures)
  }
  let total = 0
  let digit: number | null = null
  for (const numeral of text) {
    const unit = UNITS[numeral]
    if (unit !== undefined) {
      total += (digit ?? 1) * unit
      digit = null
    } else if (digit || !DIGITS.includes(numeral)) return null
    else digit = DIGITS.indexOf(numeral)
  }
  return total + (digit ?? 0)
}

const withoutVersion = (title: string) => title.replace(VERSION, "").trim()

const nameOf = (title: string): string => {
  const named = withoutVersion(title.trim())
  return fullLawName(withoutVersion(/^《(.*)》$/s.exec(named)?.[1] ?? named))
}

/** Reads a reference such as "劳动合同法第三十九条". What follows the article is of no account. */
export const parseQuickLawBasis = (text: string): QuickLawBasis | null => {
  const [, title = "", number = "", suffix = null] = REFERENCE.exec(text.trim()) ?? []
  const article = number === "" ? null : numberOf(number)
  const name = nameOf(title)
  return name === "" || article === null ? null : { title: name, article, suffix }
}
