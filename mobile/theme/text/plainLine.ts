import { entryOf } from "@quarnix/shared/entryOf"
import { withoutTags } from "./htmlText"
import { withLinkNames } from "./linkNames"
import { withoutSignsInText } from "./signsInText"

/** Cards and code; what follows a fence that is not closed belongs to it. */
const FENCED = /^[ \t]*```[^]*?(?:^[ \t]*```[ \t]*$|$(?![^]))/gm
const BEGINNING = /^[ \t]*(?:(?:#{1,6}|>|[-*+])[ \t]+)+/gm
const ROW = /^[ \t]*\|.*\|[ \t]*$/gm
const LINE_ACROSS = /^[ \t]*[|:-][ \t|:-]*$/gm

/** Signs that belong together, with what they set. One that is alone means itself. */
const SET =
  /(?<!\*)(?:(?:\*\*[^*\n]+\*\*)+|\*{3}[^*\n]+\*{3}|\*(?!\s)[^*\n]*[^\s*]\*)(?!\*)|(?<!~)~~[^~\n]+~~(?!~)|`/g
const ESCAPED = /\\([*_~`#])/g

const withoutSigns = (text: string): string => {
  const signs = withoutSignsInText(text.replace(ESCAPED, "aa"))
  let words = ""
  let end = 0
  for (const { 0: set, index } of signs.matchAll(SET)) {
    words += text.slice(end, index)
    end = index + set.length
    for (let place = index; place < end; place++) if (!"*~`".includes(signs[place]!)) words += text[place]
  }
  return words + text.slice(end)
}

/** An amount in dollars is no formula: one has a command in it, or brackets of its own. None is longer than some lines. */
const FORMULA = /\$\$?([^$\n]{0,300}\\[a-z%][^$\n]{0,300})\$\$?|\\\[([^]{0,500}?)\\\]|\\\((.{0,500}?)\\\)/gi
const FRACTION = /\\[dt]?frac\{([^{}]*)\}\{([^{}]*)\}/g
const OPERATORS: Readonly<Record<string, string>> = { times: "×", cdot: "·", div: "÷", le: "≤", ge: "≥" }

const formulaAsWords = (formula: string): string =>
  formula
    .replace(FRACTION, "$1/$2")
    .replace(/\\([a-z]+)/gi, (_, command: string) => entryOf(OPERATORS, command) ?? " ")
    .replace(/[\\{}$]/g, "")

/** What was written with signs for its form, on one line, as it reads when it is set. */
export const plainLine = (text: string): string => {
  const words = text
    .replace(FENCED, "")
    .replace(FORMULA, (_, ...found: ReadonlyArray<string | undefined>) =>
      formulaAsWords(found.slice(0, 3).find((formula) => formula !== undefined) ?? "")
    )
    .replace(LINE_ACROSS, "")
    .replace(ROW, (row) => row.replaceAll("|", " "))
    .replace(BEGINNING, "")
  // Twice, for what is set within what is set.
  const plain = withoutSigns(withoutSigns(withLinkNames(words))).replace(ESCAPED, "$1")
  return withoutTags(plain).replace(/\s+/g, " ").trim()
}
