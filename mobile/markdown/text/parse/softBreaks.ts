import type { MarkdownNode } from "./markdownNode"

/** What is the same node gives the same node again, so that nothing finished is drawn anew. */
const known = new WeakMap<MarkdownNode, MarkdownNode>()

/** Each line of the source is a line, as people write to one another. */
export const nativeMarkdownWithPreservedSoftBreaks = (node: MarkdownNode): MarkdownNode => {
  if (node.type === "soft_break") return { ...node, type: "line_break" }
  if (node.children === undefined) return node
  const kept = known.get(node)
  if (kept !== undefined) return kept
  const children = node.children.map(nativeMarkdownWithPreservedSoftBreaks)
  const isSame = children.every((child, index) => child === node.children![index])
  const changed = isSame ? node : { ...node, children }
  known.set(node, changed)
  return changed
}
