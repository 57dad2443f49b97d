// Recognises sums with one part on each line: "本金 10,000", "+ 利息 500", "- 已付 2,000", "= 8,500". Markdown would make a list
// of them, whose bullets don't tell what is added from what is taken off.

const PART = String.raw` {0,3}[-+][ \t][^\n\d]{0,30}\d[^\n]{0,30}\n`
const WITH_RESULT = new RegExp(String.raw`^(?:${PART}){1,6} ?(?:\*\*)?[=＝](?!=)[^\n\d]{0,30}\d`)
const MAY_HAVE_RESULT = new RegExp(
  String.raw`^(?:${PART}){0,6}(?: {0,3}[-+][^\n]{0,60}| ?\*{0,2}(?:[=＝][^\n]{0,30})?)?$`
)
const SIGN = /^[ \t]*[-+][ \t]/
/** "+ 利息 500", and not "+ 借条（2024年）". */
const FIGURE_ADDED = /^ {0,3}\+[ \t][^\n\d，。；（]{0,12}\d/
/** A line that ends with a figure. If it ends with a colon, a list follows, even if "= 6万" stands below that as its total. */
const FIGURE_ABOVE = /\d[^\n：:]{0,10}\n$/

const lineAbove = (text: string, start: number): string =>
  text.slice(text.lastIndexOf("\n", start - 2) + 1, start)

/** Whether a text that looks like a list belongs to a sum. `above` is the text right before it, with its last line break. */
export const isSum = (text: string, above: string): boolean => {
  if (!SIGN.test(text)) return false
  const line = lineAbove(above, above.length)
  if (SIGN.test(line) || FIGURE_ADDED.test(text)) return true
  const isBelowFigure = FIGURE_ABOVE.test(line)
  return /^ *\+/.test(text) ? isBelowFigure || line.includes("=") : isBelowFigure && WITH_RESULT.test(text)
}

/** Whether what begins as a list may still turn out to be a sum. */
export const mayBecomeSum = (text: string): boolean => MAY_HAVE_RESULT.test(text)

const ITEM = /^([ \t]*)([-*+]|\d{1,9}[.)])[ \t]+/

/** The length of the longest sum that is recognised, in characters. */
const LONGEST = 700

/** Puts non-breaking spaces behind the signs of sums, so that Markdown does not make a list of them. */
export const withSumsApart = (text: string): string => {
  let endOfSum = -1
  return text.replace(/^([ \t]*)([-+])[ \t]/gm, (begun, inset: string, sign: string, start: number) => {
    let above = lineAbove(text, start)
    const [marker = "", insetAbove = "", signAbove] = (start !== endOfSum && ITEM.exec(above)) || []
    if (signAbove !== undefined) {
      const isBeside = insetAbove.length >= inset.length
      if (isBeside && signAbove === sign) return begun
      above = isBeside ? "" : above.slice(marker.length)
    }
    const lines = text.slice(start + inset.length, start + LONGEST).replaceAll(`\n${inset}`, "\n")
    if (!isSum(lines, above)) return begun
    endOfSum = text.indexOf("\n", start) + 1
    return `${inset}${sign}\u00a0`
  })
}
