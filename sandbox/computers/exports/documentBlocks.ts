import { lexer, type Token, type Tokens } from "marked"
import type { Picture, Pictures } from "./pictures.ts"

export interface Words {
  /** With "\n" where a new line begins. */
  readonly text: string
  readonly isBold?: boolean
  readonly isItalic?: boolean
  readonly isStruck?: boolean
}

interface Place {
  /** How many lists it stands in. */
  readonly depth: number
  readonly isQuoted: boolean
  /** What stands before the first line of a list's item. */
  readonly marker?: string
}

export type DocumentBlock = Place &
  (
    | { readonly kind: "text"; readonly words: ReadonlyArray<Words> }
    | { readonly kind: "heading"; readonly level: number; readonly words: ReadonlyArray<Words> }
    | { readonly kind: "code"; readonly words: ReadonlyArray<Words> }
    | { readonly kind: "picture"; readonly picture: Picture }
    | { readonly kind: "table"; readonly rows: ReadonlyArray<ReadonlyArray<ReadonlyArray<Words>>> }
    | { readonly kind: "rule" }
  )

const partsOf = (token: Token): ReadonlyArray<Token> | undefined =>
  "tokens" in token ? token.tokens : undefined

const plain = (token: Token) => String("text" in token ? token.text : token.raw)

const isBreak = ({ raw, type }: Token) => type === "br" || /^<br\s*\/?>$/i.test(raw)

const wordsOf = (tokens: ReadonlyArray<Token>, look: Omit<Words, "text"> = {}): ReadonlyArray<Words> =>
  tokens.flatMap((token) => {
    if (isBreak(token)) return [{ ...look, text: "\n" }]
    switch (token.type) {
      case "strong":
        return wordsOf(token.tokens ?? [], { ...look, isBold: true })
      case "em":
        return wordsOf(token.tokens ?? [], { ...look, isItalic: true })
      case "del":
        return wordsOf(token.tokens ?? [], { ...look, isStruck: true })
      case "html":
      case "checkbox":
        return []
      default: {
        const parts = partsOf(token)
        return parts ? wordsOf(parts, look) : [{ ...look, text: plain(token) }]
      }
    }
  })

/** Drops the blanks and empty lines at both ends: the text would be indented by them, or begin lower. */
const trimmed = (words: ReadonlyArray<Words>): ReadonlyArray<Words> => {
  const first = words.findIndex(({ text }) => text.trim() !== "")
  const last = words.findLastIndex(({ text }) => text.trim() !== "")
  return first < 0 ? [] : words.slice(first, last + 1)
}

/**
 * Splits a text at its pictures, each of which is a block. If one can't be shown, the reason stands there. One from
 * elsewhere remains as its name in the text.
 */
function* textBlocks(
  tokens: ReadonlyArray<Token>,
  place: Place,
  pictures: Pictures
): Generator<DocumentBlock> {
  let line: Array<Token> = []
  const text = (): ReadonlyArray<DocumentBlock> => {
    const words = trimmed(wordsOf(line))
    line = []
    return words.length === 0 ? [] : [{ ...place, kind: "text", words }]
  }
  for (const token of tokens) {
    const found = token.type === "image" ? pictures.get((token as Tokens.Image).href) : undefined
    if (found === undefined) {
      line.push(token)
      continue
    }
    yield* text()
    yield typeof found === "string"
      ? { ...place, kind: "text", words: [{ text: found }] }
      : { ...place, kind: "picture", picture: found }
    const name = plain(token)
    if (name !== "") yield { ...place, kind: "text", words: [{ text: name }] }
  }
  yield* text()
}

const markerOf = ({ ordered, start }: Tokens.List, { checked, task }: Tokens.ListItem, index: number) => {
  if (task) return checked === true ? "☑" : "☐"
  return ordered ? `${Number(start) + index}.` : "•"
}

function* listBlocks(list: Tokens.List, place: Place, pictures: Pictures): Generator<DocumentBlock> {
  const within = { depth: place.depth + 1, isQuoted: place.isQuoted }
  for (const [index, item] of list.items.entries()) {
    const marker = markerOf(list, item, index)
    const [first, ...others] = blocksOf(item.tokens, within, pictures)
    // Another list, a table or a line across begins below the marker.
    const isBeside = first !== undefined && first.marker === undefined && !/^(?:rule|table)$/.test(first.kind)
    if (!isBeside) yield { ...within, kind: "text", marker, words: [] }
    if (first !== undefined) yield isBeside ? { ...first, marker } : first
    yield* others
  }
}

function* blocksOf(tokens: ReadonlyArray<Token>, place: Place, pictures: Pictures): Generator<DocumentBlock> {
  for (const token of tokens) {
    const parts = partsOf(token) ?? []
    switch (token.type) {
      case "space":
      case "def":
      case "checkbox":
        break
      case "heading":
        yield { ...place, kind: "heading", level: (token as Tokens.Heading).depth, words: wordsOf(parts) }
        break
      case "list":
        yield* listBlocks(token as Tokens.List, place, pictures)
        break
      case "table": {
        const { header, rows } = token as Tokens.Table
        const cells = [header, ...rows].map((row) => row.map((cell) => wordsOf(cell.tokens)))
        yield { ...place, kind: "table", rows: cells }
        break
      }
      case "blockquote":
        yield* blocksOf(parts, { ...place, isQuoted: true }, pictures)
        break
      case "hr":
        yield { ...place, kind: "rule" }
        break
      case "code":
        yield { ...place, kind: "code", words: [{ text: plain(token) }] }
        break
      default:
        yield* textBlocks(partsOf(token) ?? [token], place, pictures)
    }
  }
}

/** A text as the standard of markdown has it, for whatever kind of document. */
export const documentBlocks = (markdown: string, pictures: Pictures): ReadonlyArray<DocumentBlock> => [
  ...blocksOf(lexer(markdown), { depth: 0, isQuoted: false }, pictures)
]
