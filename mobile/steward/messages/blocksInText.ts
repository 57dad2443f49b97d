import { jsonSourceEnd } from "../../markdown/blocks/replySegments"

const FENCE = "```"
const OPENER = "```veskora:"
const OPENING = /```veskora:([\w-]*)[ \t]*(?:\r?\n)?/gi
/** The beginning of a line that can't be part of JSON. */
const PROSE = /\n(?=[ \t]*(?:\r?\n|[^\s{}[\]",:\d]))/

/** A block in what a steward has written: its kind, its place, and the JSON that it holds. */
export interface StewardBlock {
  readonly kind: string
  readonly start: number
  readonly end: number
  /** Undefined if the block's content is not valid JSON. */
  readonly json: unknown
  /** True while the rest of the block is still being written. */
  readonly isGrowing: boolean
}

/** Undefined for a text that is not JSON. No JSON has that value. */
const jsonOf = (source: string): unknown => {
  try {
    return JSON.parse(source)
  } catch {
    return undefined
  }
}

const isOpenerAt = (text: string, place: number): boolean =>
  text.slice(place, place + OPENER.length).toLowerCase() === OPENER

/** The place after the fence that closes a block, or `from` if there is none. A growing text may end with half a fence. */
const behindFence = (text: string, from: number): number => {
  const [blanks, fence] = [/\s*/y, /`{1,3}[ \t]*(?=\r?\n|$)/y]
  blanks.lastIndex = from
  blanks.test(text)
  if (isOpenerAt(text, blanks.lastIndex)) return from
  fence.lastIndex = blanks.lastIndex
  return fence.test(text) ? fence.lastIndex : from
}

/**
 * Reads the block whose content begins at `from`. Agents forget to close a block, or write fences within its texts:
 * then the JSON says where the block ends.
 */
const readBlock = (
  text: string,
  from: number,
  isGrowing: boolean
): Pick<StewardBlock, "end" | "isGrowing" | "json"> => {
  const fence = text.indexOf(FENCE, from)
  const isClosed = fence >= 0 && !isOpenerAt(text, fence)
  const limit = fence < 0 ? text.length : fence
  const closed = isClosed ? jsonOf(text.slice(from, limit)) : undefined
  if (closed !== undefined) return { json: closed, end: limit + FENCE.length, isGrowing: false }
  const rest = text.slice(from)
  const length = /^\s*[[{]/.test(rest) ? jsonSourceEnd(rest) : -1
  const json = length < 0 ? undefined : jsonOf(rest.slice(0, length))
  if (json !== undefined) return { json, end: behindFence(text, from + length), isGrowing: false }
  if (isClosed) return { json, end: limit + FENCE.length, isGrowing: false }
  if (isGrowing && fence < 0) return { json, end: text.length, isGrowing }
  const prose = text.slice(from, limit).search(PROSE)
  return { json, end: prose < 0 ? limit : from + prose, isGrowing: false }
}

/** The blocks of a text, in their order. While it grows, the last one may not be whole. */
export const stewardBlocks = (text: string, { isGrowing = false } = {}): ReadonlyArray<StewardBlock> => {
  if (!text.includes(OPENER)) return []
  const blocks: Array<StewardBlock> = []
  for (const { 0: opening, 1: kind, index } of text.matchAll(OPENING)) {
    // This fence is part of a text in the block before it.
    if (index < (blocks.at(-1)?.end ?? 0)) continue
    const block = readBlock(text, index + opening.length, isGrowing)
    blocks.push({ kind: kind!.toLowerCase(), start: index, ...block })
  }
  return blocks
}
