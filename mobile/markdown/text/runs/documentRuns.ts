import { childrenOf, type MarkdownNode } from "../parse/markdownNode"
import { blockSpacing } from "./chunks"
import { firstNumber, listMarker } from "./listMarkers"
import { appendRun, type NativeMarkdownRun, type RunStyle } from "./markdownRun"
import { decorateSkillRuns, type MentionableSkill } from "./skillMentions"
import { appendNode } from "./textRuns"

/** Lists are set in by a blank as wide as a Chinese letter, which does no harm in a copy. */
const INDENT = "\u3000"

const appendList = (runs: Array<NativeMarkdownRun>, list: MarkdownNode, depth: number): void => {
  const first = firstNumber(list)
  const lineBreak = (spacing: number): RunStyle => ({ role: "list-break", spacing })
  for (const [index, item] of childrenOf(list).entries()) {
    if (index > 0) appendRun(runs, lineBreak(depth === 0 ? 4 : 2), "\n")
    const marker = listMarker(item, first === null ? null : first + index, depth)
    appendRun(runs, { role: "list-marker" }, `${INDENT.repeat(depth)}${marker} `)
    for (const [position, child] of childrenOf(item).entries()) {
      if (position > 0) appendRun(runs, lineBreak(1), "\n")
      appendBlock(runs, child, depth + 1)
    }
  }
}

const appendBlock = (runs: Array<NativeMarkdownRun>, node: MarkdownNode, depth: number): void => {
  switch (node.type) {
    case "heading":
      return appendNode(runs, node, { role: "heading", headingLevel: node.level ?? 1 })
    case "list":
      return appendList(runs, node, depth)
    default:
      return appendNode(runs, node, {})
  }
}

/** Blocks as one text, with the room between them as lines of their own. */
export const nativeMarkdownDocumentRuns = (
  blocks: ReadonlyArray<MarkdownNode>,
  skills: ReadonlyArray<MentionableSkill> = []
): ReadonlyArray<NativeMarkdownRun> => {
  const runs: Array<NativeMarkdownRun> = []
  for (const [index, block] of blocks.entries()) {
    if (index > 0) {
      appendRun(runs, {}, "\n")
      appendRun(runs, { role: "spacer", spacing: blockSpacing(blocks[index - 1], block) }, "\n")
    }
    appendBlock(runs, block, 0)
  }
  return decorateSkillRuns(runs, skills)
}
