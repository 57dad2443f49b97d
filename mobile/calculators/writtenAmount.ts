/** The units of Chinese amounts, and for how many zeros each stands. */
const ZEROS: { readonly [unit: string]: number } = { 百: 2, 千: 3, 万: 4, 亿: 8 }

/** Figures with their unit, such as the 5万 and the 2000 of 5万2000. Commas stand at every thousand or nowhere. */
const PART = /(0|[1-9]\d{0,2}(?:,\d{3})+|[1-9]\d{0,12})(?:\.(\d+))?([百千]?[万亿]?)/g

const CAPITALS = "壹贰叁肆伍陆柒捌玖拾佰仟萬億"

/** Characters of numbers in words. This and `FOREIGN_MONEY` are for the square brackets of patterns. */
export const IN_WORDS = `半零〇一二两三四五六七八九十百千万亿${CAPITALS}`

/** Characters of other currencies than the yuan: 美元, €. */
export const FOREIGN_MONEY = "美港澳欧英镑韩台铢卢盾郎朗坡円$€£A-Za-z"

/** Contracts repeat an amount in characters that serve nothing else: 伍拾万元整（¥500,000）, 50万元（大写：人民币伍拾万元整）. */
const WORDS = `[${CAPITALS}][零万元圆角分${CAPITALS}]*[整正]?`
/** Such characters before the figures. Not in "伍拾万元整（3年期）", where the amount would become three yuan. */
const FIRST_IN_WORDS = new RegExp(
  `^${WORDS}\\s*[(¥￥小][()¥￥:小写\\s]*(?=[\\d.,]+[百千万亿]*\\s*(?:[元),/]|$))`
)
const AGAIN_IN_WORDS = new RegExp(`(?<=[^\\d百千万亿])(?:人民币\\s*)?${WORDS}`, "g")

/** What a pay slip says before the figures: 月工资（元）：8500. */
const HEADING = /^每?[年季月周日天]?(?:元\)[\s:]*)?/

const YUAN = /元?\(?(?:人民币|RMB|CNY)\)?元?/gi

/**
 * The figures, and what may follow them: 2.5万元/年, 5000元（税前）. Never another figure or another money, as in
 * "10万（已还5000）" and "50万加币", nor what makes more of them: "5000多".
 */
const AMOUNT = new RegExp(`^([\\d.,百千万亿]+)元?(?![角分])[^\\d元币%‰多余几${IN_WORDS}${FOREIGN_MONEY}]*$`)

const zerosOf = (unit: string): number =>
  [...unit].reduce((zeros, character) => zeros + (ZEROS[character] ?? 0), 0)

/**
 * Reads yuan into cents as documents state them: 1,234.5 and 3.5万元, 5万2000 and 1亿2000万. The 5 of 3万5 stands for
 * thousands, as it does when spoken. Null for what is no amount, or could be meant in two ways.
 */
export const readWrittenAmount = (text: string): bigint | null => {
  const written = text
    .replace(HEADING, "")
    .replace(FIRST_IN_WORDS, "")
    .replace(AGAIN_IN_WORDS, "")
    .replace(YUAN, "元")
    // "50（万元）", as tables have it.
    .replace(/\((万?元)\)/, "$1")
    // The point at the end of a sentence, or of a fraction that is being typed.
    .replace(/[.,](?!\d)/g, "")
    // In "3.5 万元" a blank means nothing, in "3000 4000" it does.
    .replace(/\s+(?![\s\d])/g, "")
  const [, amount = ""] = AMOUNT.exec(written) ?? []
  const parts = [...amount.matchAll(PART)]
  if (parts.length === 0 || parts.map(([part]) => part).join("") !== amount) return null

  let cents = 0n
  /** How many digits may follow the previous part: four after 5万, none after a fraction or a number without a unit. */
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
