import type { MarkdownNode } from "./markdownNode"

/**
 * Changes what stands in a text. `change` gives undefined for a node that is to be looked into. What is the same node gives
 * the same node again, so that nothing finished is drawn anew.
 */
export const changeNodes = (change: (node: MarkdownNode) => MarkdownNode | undefined) => {
  const known = new WeakMap<MarkdownNode, MarkdownNode>()
  const changed = (node: MarkdownNode): MarkdownNode => {
    const made = change(node)
    if (made !== undefined || node.children === undefined) return made ?? node
    const kept = known.get(node)
    if (kept !== undefined) return kept
    const children = node.children.map(changed)
    const isSame = children.every((child, index) => child === node.children![index])
    const next = isSame ? node : { ...node, children }
    known.set(node, next)
    return next
  }
  return changed
}
