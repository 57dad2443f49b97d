import { entryOf } from "@quarnix/shared/entryOf"
import { withoutTags } from "./htmlText"
import { withoutSignsInText } from "./signsInText"

/** Cards and code; what follows a fence that is not closed belongs to it. */
const FENCED = /^[ \t]*```[^]*?(?:^[ \t]*```[ \t]*$|$(?![^]))/gm
const LINK = /!?\[([^[\]]*)\]\([^()]*(?:\([^()]*\)[^()]*)*\)/g
const BEGINNING = /^[ \t]*(?:(?:#{1,6}|>|[-*+])[ \t]+)+/gm
const SIGNS = /\*\*|~~|`/g

const withoutSigns = (text: string): string => {
  const signs = withoutSignsInText(text)
  return text.replace(SIGNS, (found, index: number) => (signs.startsWith(found, index) ? "" : found))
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
    .replace(LINK, "$1")
    .replace(BEGINNING, "")
  return withoutTags(withoutSigns(words)).replace(/\s+/g, " ").trim()
}
