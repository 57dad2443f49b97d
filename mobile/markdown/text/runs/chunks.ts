import { childrenOf, type MarkdownNode } from "../parse/markdownNode"

/**
 * Blocks that are drawn together: "selectable" ones as one text, across which the user can select, and a "rich" one, such as a
 * table, with views.
 */
export interface NativeMarkdownChunk {
  readonly kind: "selectable" | "rich"
  /** Names the place where the chunk begins, and not its end: the last chunk grows, and must keep its view. */
  readonly key: string
  readonly blocks: ReadonlyArray<MarkdownNode>
}

const RICH = new Set<MarkdownNode["type"]>([
  "code_block",
  "blockquote",
  "table",
  "image",
  "horizontal_rule",
  "html_block"
])

const containsRichBlock = (node: MarkdownNode): boolean =>
  RICH.has(node.type) || childrenOf(node).some(containsRichBlock)

/** A phone can't indent lines within a text, and a list item of several lines needs that. */
const isSelectable = (block: MarkdownNode) => block.type !== "list" && !containsRichBlock(block)

/**
 * The most blocks in one text while a reply grows: with each word that is added, a phone measures and draws that whole text
 * again.
 */
const MOST_WHILE_GROWING = 6

export const nativeMarkdownDocumentChunks = (
  blocks: ReadonlyArray<MarkdownNode>,
  isGrowing = false
): ReadonlyArray<NativeMarkdownChunk> => {
  const most = isGrowing ? MOST_WHILE_GROWING : Infinity
  const chunks: Array<NativeMarkdownChunk> = []
  let text: Array<MarkdownNode> | undefined
  for (const block of blocks) {
    if (!isSelectable(block)) {
      text = undefined
      chunks.push({ kind: "rich", key: `rich:${block.beg}`, blocks: [block] })
    } else if (text !== undefined && text.length < most) text.push(block)
    else chunks.push({ kind: "selectable", key: `selectable:${block.beg}`, blocks: (text = [block]) })
  }
  return chunks
}

/** The room between two blocks, in units. */
export const blockSpacing = (before: MarkdownNode | undefined, block: MarkdownNode): number => {
  if (before === undefined) return 0
  if (block.type === "heading") return 20
  if (before.type === "heading") return 10
  return containsRichBlock(before) || containsRichBlock(block) ? 14 : 12
}
