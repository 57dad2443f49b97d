import type { MarkdownNode } from "./markdownNode"

/**
 * Makes a function that changes the nodes of a text. `change` returns undefined to go on with a node's children. The same node
 * always gives the same result, so that nothing finished is redrawn.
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
