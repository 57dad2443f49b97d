import { type JsonObject, record } from "./fields"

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

export const escapeInline = (text: string): string =>
  text.replace(/\r\n?|\n/g, " ").replace(/[\\`*_[\]<>|]/g, "\\$&")

export const bold = (text: string): string => `**${escapeInline(text)}**`

/** A field with what stands around it, or nothing of both. */
export const optional = (before: string, field: string | null, after = ""): string =>
  field === null ? "" : before + escapeInline(field) + after
