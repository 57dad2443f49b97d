import { halfWidth } from "./halfWidth"
import { BETWEEN_FIGURES } from "./writtenAmount"

/** Without these, "50万" and "三万5" would become other amounts. They are kept, to be read or to be refused. */
const PART_OF_AN_AMOUNT = "元角分零〇一二两三四五六七八九十百千万亿壹贰叁肆伍陆柒捌玖拾佰仟萬億"

/** Nor is money of another country yuan: these stay, so that "100万美元" and "USD 500" are refused. */
const FOREIGN_MONEY = "美港澳欧英镑韩台铢卢盾郎坡$€£A-Za-z"
/** Behind an amount they belong to "加元" and "新币", before it to "加班费" and "新工资". */
const FOREIGN_BEHIND = "加新"

/** On a keyboard without Chinese, 30w stands for 30万 and 15k for 15千. */
const TYPED_UNITS: { readonly [letter: string]: string } = { w: "万", k: "千" }

const NO_AMOUNT = new RegExp(
  `[^\\d.,${PART_OF_AN_AMOUNT}${FOREIGN_MONEY}${FOREIGN_BEHIND}${BETWEEN_FIGURES}]`,
  "g"
)
const BEFORE_ALL_FIGURES = new RegExp(`^[${FOREIGN_BEHIND}${BETWEEN_FIGURES}]+`)

/** Without these, "1年6个月" would be 16 months, "3个半月" 3, and "1/2" twelve. */
const NO_NUMBER = new RegExp(`[^\\d.,千‰半零〇一二两三四五六七八九十${BETWEEN_FIGURES}]`, "g")

/**
 * Keeps of a text what can stand in a number field: digits, one decimal point, and whatever would make another number
 * of them if it were dropped. Each character is judged by itself: what is typed one by one, in whatever place, must come to the same as
 * what is pasted.
 */
export const sanitizeNumberInput = (text: string, isMoney: boolean): string => {
  const typed = halfWidth(text)
  const kept = isMoney
    ? typed
        .replace(/RMB|CNY/gi, "")
        .replace(/[wk]/gi, (letter) => TYPED_UNITS[letter.toLowerCase()] ?? letter)
        .replace(NO_AMOUNT, "")
    : typed.replace(NO_NUMBER, "")
  const begun = kept.replace(BEFORE_ALL_FIGURES, "")
  const point = begun.indexOf(".") + 1
  return begun.slice(0, point) + begun.slice(point).replaceAll(".", "")
}
