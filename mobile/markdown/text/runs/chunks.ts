import { childrenOf, type MarkdownNode } from "../parse/markdownNode"

/** Blocks of a text that are drawn together: as one text that can be selected as a whole, or one that needs views. */
export interface NativeMarkdownChunk {
  readonly kind: "selectable" | "rich"
  /** Says where it begins and not where it ends: the last one grows, and must stay the view that it is. */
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

/** A phone's text knows no lines that are set in, and an item of a list that goes on in the next line is set in. */
const isSelectable = (block: MarkdownNode) => block.type !== "list" && !containsRichBlock(block)

/** Each word that is added has a phone draw and measure its whole text anew, so that a text must not hold all before it. */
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
