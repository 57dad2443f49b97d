import { withFormulasAsWords } from "./formulas"
import { withoutStruck, withoutTags } from "./htmlText"
import { withLinkNames } from "./linkNames"
import { withoutSignsInText } from "./signsInText"
import { withSumsApart } from "./sums"

/** Cards and code between "```" and "```". Without the second one, they reach to the end of the text. */
const FENCED = /^[ \t]*```[^]*?(?:^[ \t]*```[ \t]*$|$(?![^]))/gm
const LINE_ACROSS = /^[ \t>]*(?:[|:-][ \t|:-]*|(?:\*[ \t]*){3,}|_{3})$/gm
/**
 * Markdown's signs at the beginning of a line, for headings, lists and quotations. ">30天" means "more than 30 days", and is no
 * quotation.
 */
const BEGINNING = /^[ \t]*(?:(?:#{1,6}|[-*+])[ \t]+|>(?:[ \t]+|$|(?![\d=¥￥$])))+/gm
const ROW = /^[ \t]*\|.*\|[ \t]*$/gm
/** In a row whose columns are separated by " | ", a "|" between letters belongs to the text. */
const STROKE = /\\?\|/g
const STROKE_APART = /\\\||(?<=^|\s)\||\|(?=\s|$)/g

/** Pairs of signs with the text that they format, such as "**重要**". A single sign means itself. */
const SET =
  /(?<!\*)(?:(?:\*\*[^*\n]+\*\*)+|\*{3}[^*\n]+\*{3}|\*(?!\s)[^*\n]*[^\s*]\*)(?!\*)|(?<!~)~~[^~\n]+~~(?!~)|`/g
/** A backslash at the end of a line only says that the line ends there. */
const BREAK = /\\$/gm
const ESCAPED = /\\([!-/:-@[\]^-`{-~])/g

const withoutSigns = (text: string): string => {
  const signs = withoutSignsInText(text.replace(ESCAPED, "aa"))
  let words = ""
  let end = 0
  for (const { 0: set, index } of signs.matchAll(SET)) {
    words += text.slice(end, index)
    end = index + set.length
    for (let place = index; place < end; place++) if (signs[place] !== set[0]) words += text[place]
  }
  return words + text.slice(end)
}

/** A text in Markdown as one line of plain text. */
export const plainLine = (text: string): string => {
  const words = withSumsApart(withFormulasAsWords(withoutStruck(text.replace(FENCED, ""))))
    .replace(LINE_ACROSS, "")
    .replace(BEGINNING, "")
    .replace(ROW, (row) =>
      row.replace(row.includes(" | ") ? STROKE_APART : STROKE, (stroke) => (stroke === "|" ? " " : "|"))
    )
    .replace(BREAK, "")
  // Twice, for formatted text within formatted text.
  const plain = withoutSigns(withoutSigns(withLinkNames(words))).replace(ESCAPED, "$1")
  return withoutTags(plain).replace(/\s+/g, " ").trim()
}
