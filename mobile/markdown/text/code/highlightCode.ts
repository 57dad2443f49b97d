import highlighter from "highlight.js/lib/core"
import bash from "highlight.js/lib/languages/bash"
import css from "highlight.js/lib/languages/css"
import diff from "highlight.js/lib/languages/diff"
import ini from "highlight.js/lib/languages/ini"
import javascript from "highlight.js/lib/languages/javascript"
import json from "highlight.js/lib/languages/json"
import markdown from "highlight.js/lib/languages/markdown"
import python from "highlight.js/lib/languages/python"
import sql from "highlight.js/lib/languages/sql"
import typescript from "highlight.js/lib/languages/typescript"
import xml from "highlight.js/lib/languages/xml"
import yaml from "highlight.js/lib/languages/yaml"

// Loaded when a text first holds code in a language.

const LANGUAGES = { bash, css, diff, ini, javascript, json, markdown, python, sql, typescript, xml, yaml }
for (const [name, language] of Object.entries(LANGUAGES)) highlighter.registerLanguage(name, language)

interface CodeToken {
  readonly text: string
  /** Follows light and dark by itself; undefined where the token looks like the code around it. */
  readonly className: string | undefined
}

export type CodeLine = ReadonlyArray<CodeToken>

const LOOKS: ReadonlyArray<readonly [kinds: RegExp, className: string]> = [
  [/comment|quote/, "italic opacity-60"],
  [/string|regexp|addition/, "text-adaptive-emerald-700-400"],
  [/number|symbol|bullet|meta/, "text-adaptive-amber-700-300"],
  [/deletion/, "text-adaptive-rose-600-400"],
  [/keyword|literal|built_in|type|tag|name|section|title|selector|attr/, "text-adaptive-blue-600-400"]
]

const lookOf = (kind: string) => LOOKS.find(([kinds]) => kinds.test(kind))?.[1]

const CHARACTERS: Readonly<Record<string, string>> = { amp: "&", lt: "<", gt: ">", quot: '"', "#x27": "'" }

/** The highlighter writes HTML, in which spans stand within one another and over several lines. */
const PIECE = /<span class="([^"]*)">|<\/span>|[^<]+/g

/**
 * Keys, encoded pictures, and data without line breaks. The highlighter would look from each letter on for the end of a word,
 * which takes too long.
 */
const TOO_LONG = /[\w$."'\\[-]{200}|.{1000}/

/** The lines of a code in colours. Null for an unknown language, and for code that would hold up the screen. */
export const highlightCode = (code: string, language: string): ReadonlyArray<CodeLine> | null => {
  if (highlighter.getLanguage(language) === undefined || TOO_LONG.test(code)) return null
  const lines: Array<Array<CodeToken>> = [[]]
  const looks: Array<string | undefined> = [undefined]
  for (const { 0: piece, 1: kind } of highlighter.highlight(code, { language }).value.matchAll(PIECE)) {
    if (kind !== undefined) looks.push(lookOf(kind) ?? looks.at(-1))
    else if (piece === "</span>") looks.pop()
    else {
      const text = piece.replace(/&(\w+|#x27);/g, (_, name: string) => CHARACTERS[name]!)
      for (const [index, part] of text.split("\n").entries()) {
        if (index > 0) lines.push([])
        if (part !== "") lines.at(-1)!.push({ text: part, className: looks.at(-1) })
      }
    }
  }
  return lines
}
