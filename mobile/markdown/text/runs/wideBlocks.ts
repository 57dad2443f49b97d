import { parseMarkdown } from "../parse/growingMarkdown"
import { childrenOf, type MarkdownNode } from "../parse/markdownNode"

const isWide = (node: MarkdownNode): boolean =>
  node.type === "code_block" ||
  node.type === "table" ||
  (node.type === "list" && node.ordered === true) ||
  childrenOf(node).some(isWide)

/** Whether a text reads better in all the room there is than in as much as it takes. */
export const hasWideMarkdownBlock = (markdown: string): boolean => parseMarkdown(markdown).some(isWide)
