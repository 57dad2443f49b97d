/** The units of Chinese amounts, and for how many zeros each stands. */
const ZEROS: { readonly [unit: string]: number } = { 百: 2, 千: 3, 万: 4, 亿: 8 }

/** Figures with their unit, such as the 5万 and the 2000 of 5万2000. Commas stand at every thousand or nowhere. */
const PART = /(0|[1-9]\d{0,2}(?:,\d{3})+|[1-9]\d{0,12})(?:\.(\d+))?([百千]?[万亿]?)/g

/** Contracts repeat an amount in characters that serve nothing else: 伍拾万元整（¥500,000）. */
const REPEATED_IN_WORDS = /[壹贰叁肆伍陆柒捌玖拾][零壹贰叁肆伍陆柒捌玖拾佰仟万亿元角分]*/g

/**
 * What stands between the figures of two things. Were it dropped, "第1笔50万" would be 150万, and "3000-4000" thirty
 * million. The hyphen has to stay last: these are put between the brackets of patterns.
 */
export const BETWEEN_FIGURES = "年月日天期第项笔号条次个人户套栋至到或还付()、\t\n+*×xX÷/=~～—–-"

/** There it is only a unit, as in 2.5万元/年 and 12个月. */
export const BEHIND_ALL_FIGURES = new RegExp(`[${BETWEEN_FIGURES}]+$`)

const zerosOf = (unit: string): number =>
  [...unit].reduce((zeros, character) => zeros + (ZEROS[character] ?? 0), 0)

/**
 * Reads yuan into cents as documents state them: 1,234.5 and 3.5万元, 5万2000 and 1亿2000万. The 5 of 3万5 stands for
 * thousands, as it does when spoken. Null for what is no amount, or could be meant in two ways.
 */
export const readWrittenAmount = (text: string): bigint | null => {
  const amount = text
    .replace(REPEATED_IN_WORDS, "")
    .replace(/^\(/, "")
    .replace(BEHIND_ALL_FIGURES, "")
    .replace(/元$/, "")
  const parts = [...amount.matchAll(PART)]
  if (parts.length === 0 || parts.map(([part]) => part).join("") !== amount) return null

  let cents = 0n
  /** How many places the part before leaves open; none after a fraction or a number without a unit. */
  let open: number | undefined
  for (const [, figures = "", decimals = "", unit = ""] of parts) {
    if (open === 0) return null
    const digits = figures.replaceAll(",", "")
    const isSpoken = open !== undefined && digits.length === 1 && unit === "" && decimals === ""
    const zeros = isSpoken ? open! - 1 : zerosOf(unit)
    const places = digits.length + zeros
    // The 2000 of 1亿2000 begins so far below the 亿 that its own 万 may have been left out.
    if (open !== undefined && (places > open || places < open - 2)) return null
    if (decimals.length > zeros + 2) return null
    cents += BigInt(digits + decimals.padEnd(zeros + 2, "0"))
    open = decimals === "" ? zerosOf(unit.slice(-1)) : 0
  }
  return cents
}
