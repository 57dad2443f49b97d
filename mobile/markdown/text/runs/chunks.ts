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

export const nativeMarkdownDocumentChunks = (
  blocks: ReadonlyArray<MarkdownNode>
): ReadonlyArray<NativeMarkdownChunk> => {
  const chunks: Array<NativeMarkdownChunk> = []
  for (const block of blocks) {
    const last = chunks.at(-1)
    if (!isSelectable(block)) chunks.push({ kind: "rich", key: `rich:${block.beg}`, blocks: [block] })
    else if (last?.kind === "selectable")
      chunks[chunks.length - 1] = { ...last, blocks: [...last.blocks, block] }
    else chunks.push({ kind: "selectable", key: `selectable:${block.beg}`, blocks: [block] })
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
