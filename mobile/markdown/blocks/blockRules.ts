import type { JsonObject } from "@quarnix/shared/jsonFields"
import { record } from "./fields"
import { plainInlineText, splitInlineMarks } from "./inlineMarks"

/** What a kind of block is: how it is read, and how it reads where no card can be drawn. */
export interface BlockRules<Block> {
  /** Null for a body that does not hold what makes the block worth showing. */
  readonly parse: (source: string) => Block | null
  readonly flatText: (block: Block) => string
}

export const fromJson =
  <Block>(read: (body: JsonObject) => Block | null) =>
  (source: string): Block | null => {
    let body: JsonObject | null
    try {
      body = record(JSON.parse(source))
    } catch {
      return null
    }
    return body && read(body)
  }

// A flat text is markdown, which must not take a block's own characters for markup.

const escaped = (text: string): string => text.replace(/[\\`*_[\]<>|]/g, "\\$&")

const onOneLine = (text: string): string => text.replace(/\r\n?|\n/g, " ")

/** Between Chinese letters, stars are marks only where what is bold begins and ends with letters itself. */
const IS_WORD = /^[\p{L}\p{N}](?:.*[\p{L}\p{N}])?$/u

const MARKED = {
  text: escaped,
  strong: (text: string) => (IS_WORD.test(text) ? `**${escaped(text)}**` : escaped(text)),
  code: (text: string) => `\`${text}\``
}

/** What its card draws in bold, or as code, stays so. */
export const escapeInline = (text: string): string =>
  splitInlineMarks(onOneLine(text))
    .map(({ kind, value }) => MARKED[kind](value))
    .join("")

export const bold = (text: string): string => `**${escaped(plainInlineText(onOneLine(text)))}**`

/** A field with what stands around it, or nothing of both. */
export const optional = (before: string, field: string | null, after = ""): string =>
  field === null ? "" : before + escapeInline(field) + after
