// "本金 10,000", "+ 利息 500", "- 已付 2,000" and "= 8,500", each on its line. A bullet would not say what is taken off.

const SUBTRACTED = String.raw` {0,3}-[ \t][^\n\d]{0,30}\d[^\n]{0,30}\n`
const WITH_RESULT = String.raw`(?:${SUBTRACTED}){1,6} ?=(?!=)[^\n\d]{0,30}\d`
/** What ends with a colon has a list below it, of which "= 6万" is what it comes to. */
const FIGURE_ABOVE = String.raw`\d[^\n：:]{0,10}\n`
const HAS_FIGURE = new RegExp(`${FIGURE_ABOVE}$`)
const BEGINS_WITH_RESULT = new RegExp(`^${WITH_RESULT}`)
const MAY_HAVE_RESULT = new RegExp(String.raw`^(?:${SUBTRACTED}){0,6}(?: {0,3}-[^\n]{0,60}| ?=[^\n]{0,30})?$`)

/** Whether a text that could begin a list goes on with a sum. `above` is what stands right above it, with its last break. */
export const isSum = (text: string, above: string): boolean =>
  /^ {0,3}\+[ \t]/.test(text) ||
  /(?:^|\n)[ \t]*[-+][ \t][^\n]*\n$/.test(above) ||
  (HAS_FIGURE.test(above) && BEGINS_WITH_RESULT.test(text))

/** Whether what begins as a list may still turn out to be a sum. */
export const mayBecomeSum = (text: string): boolean => MAY_HAVE_RESULT.test(text)

const SUMS = new RegExp(
  String.raw`^[ \t]*\+[ \t][^\n]*(?:\n[ \t]*[-+][ \t][^\n]*)+|(?<=${FIGURE_ABOVE})${WITH_RESULT}`,
  "gm"
)

/** With blanks behind the signs of sums that no list has behind its own. */
export const withSumsApart = (text: string): string =>
  text.replace(SUMS, (sum) => sum.replace(/^([ \t]*-)[ \t]/gm, "$1\u00a0"))
