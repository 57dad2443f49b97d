import type { JsonObject } from "@quarnix/shared/jsonFields"
import { withoutSignsInText } from "../../theme/text/signsInText"
import { record, unseenOf } from "./fields"
import { plainInlineText, splitInlineMarks } from "./inlineMarks"

/** How blocks of one kind are read, and written as markdown where no card can be drawn. */
export interface BlockRules<Block> {
  /** Returns null if the body lacks what the block needs, such as the rows of a table. */
  readonly parse: (source: string) => Block | null
  readonly flatText: (block: Block) => string
}

export interface Listing {
  /** Tells the user how many of the agent's entries are not shown, as in "另有 3 条没有显示". */
  readonly unseen?: string | null
}

export const fromJson =
  <Block extends object>(read: (body: JsonObject) => Block | null) =>
  (source: string): (Block & Listing) | null => {
    let written: unknown
    try {
      written = JSON.parse(source)
    } catch {
      return null
    }
    const body = Array.isArray(written) ? { items: written } : record(written)
    const block = body && read(body)
    return block && { ...block, unseen: unseenOf(body, block) }
  }

// A flat text is markdown, which must not take a block's own characters for markup.

const escaped = (text: string): string => text.replace(/[\\`*_[\]<>|]/g, "\\$&")

/** Finds what markdown would read as a mark, a tag, a link, or an entity such as "&amp;". */
const MARKUP = /[*`\\]|(?<![\p{L}\p{N}])_|_(?![\p{L}\p{N}])|~~|<[a-z/!]|\]\(|&#?\w+;/iu

/** Escapes a text only if it holds markup. People copy these texts: nobody wants "6222\*\*\*\*1234" in a letter. */
const escapedWhereNeeded = (text: string): string =>
  MARKUP.test(withoutSignsInText(text)) ? escaped(text) : text

const onOneLine = (text: string): string => text.replace(/\r\n?|\n/g, " ")

/** Between Chinese letters, "**" only makes a text bold that itself begins and ends with a letter or figure. */
const IS_WORD = /^[\p{L}\p{N}](?:.*[\p{L}\p{N}])?$/u

const MARKED = {
  text: escapedWhereNeeded,
  strong: (text: string) => (IS_WORD.test(text) ? `**${escaped(text)}**` : escaped(text)),
  code: (text: string) => `\`${text}\``
}

/** A field as markdown on one line. Only what its card draws in bold or as code is marked so. */
export const escapeInline = (text: string): string =>
  splitInlineMarks(onOneLine(text))
    .map(({ kind, value }) => MARKED[kind](value))
    .join("")

export const bold = (text: string): string => `**${escaped(plainInlineText(onOneLine(text)))}**`

/** The field between `before` and `after`, or an empty text if there is no field. */
export const optional = (before: string, field: string | null, after = ""): string =>
  field === null ? "" : before + escapeInline(field) + after
