import { mayBecomeSum } from "../../../theme/text/sums"
import { lexMarkdown } from "./chineseMarkdown"
import { childrenOf, type MarkdownNode } from "./markdownNode"
import { blockNodes } from "./markdownNodes"
import { withoutHalves } from "./withoutHalves"

/** A text that may still grow, and its blocks. */
export interface GrowingMarkdown {
  readonly text: string
  readonly isWhole: boolean
  readonly blocks: ReadonlyArray<MarkdownNode>
  readonly finished: Finished
}

/** The part of a growing text that no further letter can change. */
interface Finished {
  readonly blocks: ReadonlyArray<MarkdownNode>
  /** The list or table at the end, without its last item or row. */
  readonly begun: MarkdownNode | null
  /** Where the rest of the text begins, which is parsed again. */
  readonly end: number
  /** Put before the rest to parse it: the head and the first row of the table that the rest continues. */
  readonly head: string
}

const NOTHING: Finished = { blocks: [], begun: null, end: 0, head: "" }

export const EMPTY_MARKDOWN: GrowingMarkdown = { text: "", isWhole: true, blocks: [], finished: NOTHING }

const parseBlocks = (text: string, start: number) => {
  try {
    const tokens = lexMarkdown(text)
    return {
      blocks: blockNodes(tokens, (offset) => start + offset),
      definesLinks: Object.keys(tokens.links).length > 0
    }
  } catch {
    // Thousands of quotes or lists inside one another are too much for the parser, and no reason to show nothing.
    const at = { beg: start, end: start + text.length }
    const children = [{ type: "text", ...at, content: text }] as const
    return { blocks: [{ type: "paragraph", ...at, children }] as const, definesLinks: false }
  }
}

/** Adds what was parsed to a list or table that had begun before. */
const goOn = (
  begun: MarkdownNode,
  [next, ...others]: ReadonlyArray<MarkdownNode>
): ReadonlyArray<MarkdownNode> => {
  if (next?.type !== begun.type || next.ordered !== begun.ordered)
    return [begun, ...(next ? [next, ...others] : [])]
  // A table was parsed with its head and its first row before it.
  const added = childrenOf(next).slice(begun.type === "table" ? 2 : 0)
  return [{ ...begun, end: next.end, children: [...childrenOf(begun), ...added] }, ...others]
}

/** Whether a block has to be parsed together with the text right above it, as both may still become one. */
const isOneWith = (above: MarkdownNode, last: MarkdownNode, text: string): boolean => {
  const isText = ({ type }: MarkdownNode) => type === "paragraph" || type === "html_block"
  if (!isText(above) || /\n[ \t]*\n/.test(text.slice(above.end - 1, last.beg))) return false
  return isText(last) || (last.type === "list" && mayBecomeSum(text.slice(last.beg)))
}

const finishedOf = (text: string, blocks: ReadonlyArray<MarkdownNode>): Finished => {
  const last = blocks.at(-1)
  if (last === undefined) return NOTHING
  // Between "本金 9" and "= 10", "- 已付 2" is a list until the end of the sum is there, and "+ 利息 3" a text.
  const place = blocks.length - (blocks.at(-2)?.type === "list" ? 3 : 2)
  const above = blocks[place]
  if (above !== undefined && isOneWith(above, blocks[place + 1]!, text))
    return { blocks: blocks.slice(0, place), begun: null, end: above.beg, head: "" }
  const parts = last.type === "list" || last.type === "table" ? childrenOf(last) : []
  const growing = parts.at(-1)
  const before = blocks.slice(0, -1)
  // The head of a table is no row that could be left out. Whether its first column has a name shows in all its rows. And
  // by itself, the next item of "+ 借条" could be a sum, and that of "    - 借条" code.
  const isOne = last.lacksFirstName || /^(?: *\+| {4}|\t)/.test(text.slice(last.beg, last.beg + 4))
  if (growing === undefined || parts.length < (last.type === "table" ? 3 : 2) || isOne) {
    return { blocks: before, begun: null, end: last.beg, head: "" }
  }
  return {
    blocks: before,
    begun: { ...last, children: parts.slice(0, -1) },
    end: growing.beg,
    head: last.type === "table" ? text.slice(last.beg, parts[2]!.beg) : ""
  }
}

const parse = (
  text: string,
  isWhole: boolean,
  { begun, blocks: before, end, head }: Finished
): GrowingMarkdown => {
  const rest = head + text.slice(end)
  const { blocks: parsed, definesLinks } = parseBlocks(
    isWhole ? rest : withoutHalves(rest),
    end - head.length
  )
  const blocks = [...before, ...(begun === null ? parsed : goOn(begun, parsed))]
  // A link may be defined behind the text that uses it, and then changes what stands before.
  return { text, isWhole, blocks, finished: definesLinks ? NOTHING : finishedOf(text, blocks) }
}

/**
 * Parses a text that may still grow. If it continues `before`, only the last block is parsed, or the last item or row of it:
 * everything else is the same object as before. Until the text is whole, half-written markup waits, or shows as what it will
 * become.
 */
export const growMarkdown = (before: GrowingMarkdown, text: string, isWhole: boolean): GrowingMarkdown => {
  if (text === before.text && isWhole === before.isWhole) return before
  return parse(text, isWhole, text.startsWith(before.text) ? before.finished : NOTHING)
}

/** The letters that are parsed at a time, about a page. */
const PART = 1500

/**
 * Parses one more page of a text that is complete. A phone would answer no touch while it parsed sixty of them, and most are
 * read later.
 */
export const growByPart = (before: GrowingMarkdown, whole: string): GrowingMarkdown => {
  const end = whole.indexOf("\n\n", before.text.length + PART)
  const text = end < 0 ? whole : whole.slice(0, end)
  const grown = growMarkdown(before, text, true)
  const mayHaveLinksBefore = text === whole && before.text !== "" && grown.finished === NOTHING
  return mayHaveLinksBefore ? parse(whole, true, NOTHING) : grown
}

export const parseMarkdown = (text: string): ReadonlyArray<MarkdownNode> => parse(text, true, NOTHING).blocks
