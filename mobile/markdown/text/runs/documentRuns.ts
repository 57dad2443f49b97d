import type { MarkdownNode } from "../parse/markdownNode"
import { blockSpacing } from "./chunks"
import { appendRun, type NativeMarkdownRun } from "./markdownRun"
import { decorateSkillRuns, type MentionableSkill } from "./skillMentions"
import { appendNode } from "./textRuns"

/** Paragraphs and headings as one text, with the room between them as lines of their own. */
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
    appendNode(
      runs,
      block,
      block.type === "heading" ? { role: "heading", headingLevel: block.level ?? 1 } : {}
    )
  }
  return decorateSkillRuns(runs, skills)
}
