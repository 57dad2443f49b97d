import { withFormulasAsWords } from "./formulas"
import { withoutStruck, withoutTags } from "./htmlText"
import { withLinkNames } from "./linkNames"
import { withoutSignsInText } from "./signsInText"
import { withSumsApart } from "./sums"

/** Cards and code; what follows a fence that is not closed belongs to it. */
const FENCED = /^[ \t]*```[^]*?(?:^[ \t]*```[ \t]*$|$(?![^]))/gm
const LINE_ACROSS = /^[ \t>]*(?:[|:-][ \t|:-]*|(?:\*[ \t]*){3,}|_{3})$/gm
/** ">30天" is more than that. */
const BEGINNING = /^[ \t]*(?:(?:#{1,6}|[-*+])[ \t]+|>(?:[ \t]+|$|(?![\d=¥￥$])))+/gm
const ROW = /^[ \t]*\|.*\|[ \t]*$/gm
/** Where columns stand apart, a stroke between letters is one as well. */
const STROKE = /\\?\|/g
const STROKE_APART = /\\\||(?<=^|\s)\||\|(?=\s|$)/g

/** Signs that belong together, with what they set. One that is alone means itself. */
const SET =
  /(?<!\*)(?:(?:\*\*[^*\n]+\*\*)+|\*{3}[^*\n]+\*{3}|\*(?!\s)[^*\n]*[^\s*]\*)(?!\*)|(?<!~)~~[^~\n]+~~(?!~)|`/g
/** With a backslash behind it, a line ends where it was to end. */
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

/** What was written with signs for its form, on one line, as it reads when it is set. */
export const plainLine = (text: string): string => {
  const words = withSumsApart(withFormulasAsWords(withoutStruck(text.replace(FENCED, ""))))
    .replace(LINE_ACROSS, "")
    .replace(BEGINNING, "")
    .replace(ROW, (row) =>
      row.replace(row.includes(" | ") ? STROKE_APART : STROKE, (stroke) => (stroke === "|" ? " " : "|"))
    )
    .replace(BREAK, "")
  // Twice, for what is set within what is set.
  const plain = withoutSigns(withoutSigns(withLinkNames(words))).replace(ESCAPED, "$1")
  return withoutTags(plain).replace(/\s+/g, " ").trim()
}
