import {
  BLOCK_LANGUAGE_PREFIX,
  RICH_BLOCK_KINDS,
  type RichBlockKind,
  richBlockKindFromLanguage
} from "./blockKinds"
import { parseCanonicalRichBlockCached, type RichBlock } from "./richBlock"

/** A part of a reply. Offsets count in the text with plain line feeds. */
export type RichBlockSegment =
  | { readonly kind: "markdown"; readonly markdown: string; readonly start: number }
  | ({ readonly kind: "block"; readonly block: RichBlock } & BlockPlace)
  | ({ readonly kind: "invalid"; readonly language: string; readonly source: string } & BlockPlace)
  /** A block that is still being written. */
  | ({ readonly kind: "pending" } & BlockPlace)

interface BlockPlace {
  /** The block's number in its message, from 0. Computers identify the block by it. */
  readonly ordinal: number
  readonly blockKind: RichBlockKind
  readonly start: number
}

const FENCE = "```"

/** The kind of block is looked for only in this many characters behind the fence. */
const LONGEST_LANGUAGE = 40

/** What stands behind the fence, or null if the line opens none. */
const openingFenceLanguage = (line: string): string | null => /^[ \t\f\v]*```([^`]*)$/.exec(line)?.[1] ?? null

const isClosingFenceLine = (line: string): boolean => line.trim() === FENCE

/** The end of the first JSON object or list in a text, or -1. Whether its brackets match is left to the JSON parser. */
export const jsonSourceEnd = (text: string): number => {
  const start = text.search(/[[{]/)
  if (start < 0) return -1
  let depth = 0
  for (const { 0: token, index } of text.slice(start).matchAll(/"[^"\\]*(?:\\.[^"\\]*)*"?|[[\]{}]/gs)) {
    if (token === "{" || token === "[") depth++
    else if (token === "}" || token === "]") depth--
    if (depth === 0) return start + index + 1
  }
  return -1
}

const lineEnd = (text: string, from: number): number => {
  const end = text.indexOf("\n", from)
  return end < 0 ? text.length : end
}

/** Where the line begins that closes a fence, or -1. */
const closingLine = (text: string, from: number): number => {
  for (let start = from; start <= text.length; start = lineEnd(text, start) + 1) {
    if (isClosingFenceLine(text.slice(start, lineEnd(text, start)))) return start
  }
  return -1
}

/** The last line of a growing reply may be on its way to become a block's fence. Nobody should see it half written. */
const mayBecomeBlock = (line: string): boolean => {
  const begun = line.replace(/^[ \t\f\v]*(`*)\s*/, "$1").toLowerCase()
  return (
    begun !== "" && RICH_BLOCK_KINDS.some((kind) => (FENCE + BLOCK_LANGUAGE_PREFIX + kind).startsWith(begun))
  )
}

const withoutLastBreak = (body: string) => (body.endsWith("\n") ? body.slice(0, -1) : body)

/** Removes the closing fence of an agent that wrote it on the last line of the JSON, as in "}```". */
const withoutStrayFence = (rest: string): string => {
  const stray = closingLine(rest, 0)
  const kept = stray < 0 ? rest : rest.slice(0, stray) + rest.slice(lineEnd(rest, stray) + 1)
  return kept.replace(/^\n+/, "")
}

class Splitter {
  readonly segments: Array<RichBlockSegment> = []
  #nextOrdinal = 0

  #addMarkdown(markdown: string, start: number) {
    if (markdown !== "") this.segments.push({ kind: "markdown", markdown, start })
  }

  /** `base` is where the text begins in the whole reply. */
  split(text: string, base: number, streaming: boolean): void {
    /** Start of the markdown that has not been added to the segments yet. */
    let run = 0
    let position = 0
    while (position <= text.length) {
      const end = lineEnd(text, position)
      const line = text.slice(position, end)
      const language = openingFenceLanguage(line)?.trim().slice(0, LONGEST_LANGUAGE)
      const blockKind = language === undefined ? null : richBlockKindFromLanguage(language)
      if (streaming && end === text.length && blockKind === null && mayBecomeBlock(line)) {
        return this.#addMarkdown(text.slice(run, position), base + run)
      }
      if (language === undefined) {
        position = end + 1
        continue
      }

      const bodyStart = end + 1
      const closing = closingLine(text, bodyStart)
      const ordinal = this.#nextOrdinal
      if (language.toLowerCase().startsWith(BLOCK_LANGUAGE_PREFIX)) this.#nextOrdinal++
      const next = closing < 0 ? text.length + 1 : lineEnd(text, closing) + 1
      if (blockKind !== null) {
        this.#addMarkdown(text.slice(run, position), base + run)
        const place = { ordinal, blockKind, start: base + position }
        if (closing < 0) {
          if (streaming) this.segments.push({ kind: "pending", ...place })
          else this.#recover(text.slice(bodyStart), base + bodyStart, { ...place, language })
          return
        }
        this.#addBlock(withoutLastBreak(text.slice(bodyStart, closing)), { ...place, language })
        run = next
      }
      // What stands inside a fence of another kind is only text.
      position = next
    }
    this.#addMarkdown(text.slice(run), base + run)
  }

  #addBlock(source: string, { language, ...place }: BlockPlace & { readonly language: string }): void {
    const block = parseCanonicalRichBlockCached(place.blockKind, source)
    this.segments.push(
      block === null ? { kind: "invalid", language, source, ...place } : { kind: "block", block, ...place }
    )
  }

  /** Reads a block whose fence was never closed. If its JSON is complete, so is the block, and text may follow it. */
  #recover(rest: string, base: number, place: BlockPlace & { readonly language: string }): void {
    const end = place.blockKind === "svg" ? -1 : jsonSourceEnd(rest)
    if (end < 0 || parseCanonicalRichBlockCached(place.blockKind, rest.slice(0, end)) === null) {
      const { language, ...others } = place
      this.segments.push({ kind: "invalid", language, source: withoutLastBreak(rest), ...others })
      return
    }
    this.#addBlock(rest.slice(0, end), place)
    this.split(withoutStrayFence(rest.slice(end)), base + end, false)
  }
}

/** The markdown of a reply and the blocks in it, in order. */
export const splitVeskoraMarkdown = (
  markdown: string,
  { streaming }: { readonly streaming: boolean }
): ReadonlyArray<RichBlockSegment> => {
  const text = markdown.includes("\r") ? markdown.replace(/\r\n?/g, "\n") : markdown
  if (!text.includes("`")) return text === "" ? [] : [{ kind: "markdown", markdown: text, start: 0 }]
  const splitter = new Splitter()
  splitter.split(text, 0, streaming)
  return splitter.segments
}
