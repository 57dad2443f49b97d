import { parseMarkdown } from "../parse/growingMarkdown"
import { childrenOf, type MarkdownNode } from "../parse/markdownNode"

const isWide = (node: MarkdownNode): boolean =>
  node.type === "code_block" ||
  node.type === "table" ||
  (node.type === "list" && node.ordered === true) ||
  childrenOf(node).some(isWide)

/** Whether a text has code, a table or a numbered list, which read better in all the width there is. */
export const hasWideMarkdownBlock = (markdown: string): boolean => parseMarkdown(markdown).some(isWide)
