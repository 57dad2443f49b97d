import { halfWidth } from "../theme/text/halfWidth"
import { FOREIGN_MONEY, IN_WORDS } from "./writtenAmount"

/** On a keyboard without Chinese, 30w stands for 30万 and 15k for 15千. */
const TYPED_UNITS: { readonly [letter: string]: string } = { w: "万", k: "千" }

/** Characters with which an amount begins. Those that are not digits are kept, so that "三万5" and "USD 500" are refused. */
const FIRST_OF_AMOUNT = new RegExp(`[\\d.元角分${IN_WORDS}${FOREIGN_MONEY}]`)
const FIRST_OF_NUMBER = new RegExp(`[\\d.‰${IN_WORDS}]`)

/** The last period named before the figures: the 年 of 年薪20万, which is no monthly wage, or the 月 of 月利率1.5%. */
const TIME = /[年季月周日天](?=[^年季月周日天]*$)/

/**
 * Removes the words before the figures of a number field: "月工资8500元" becomes "月8500元". Words behind them stay, or
 * "3000扣1000" would become thirty million; the calculation reads or refuses them. Typing key by key must give the same
 * text as pasting.
 */
export const sanitizeNumberInput = (text: string, isMoney: boolean): string => {
  const typed = halfWidth(text)
  const written = isMoney
    ? typed
        .replace(/^(\D*)(?:RMB|CNY)/i, "$1")
        .replace(/[wk]/gi, (letter) => TYPED_UNITS[letter.toLowerCase()] ?? letter)
    : typed
  const first = written.search(isMoney ? FIRST_OF_AMOUNT : FIRST_OF_NUMBER)
  const [heading, figures] = first < 0 ? [written, ""] : [written.slice(0, first), written.slice(first)]
  // "月均36小时" means 36 hours each month.
  const before = heading.replace(/([月周日天])[^年季月周日天]*均/, "每$1")
  const each = before.indexOf("每")
  const [time = ""] = TIME.exec(before.slice(each + 1)) ?? []
  // A rate loses its "年": most rates are yearly, and pasted ones often say so.
  const paidFor = each >= 0 ? `每${time}` : isMoney || time !== "年" ? time : ""
  const point = figures.indexOf(".") + 1
  return paidFor + figures.slice(0, point) + figures.slice(point).replaceAll(".", "")
}
