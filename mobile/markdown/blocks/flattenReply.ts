import { escapeInline } from "./blockRules"
import { readBrokenBlock } from "./brokenBlock"
import { type RichBlockSegment, splitVeskoraMarkdown } from "./replySegments"
import { flattenRichBlock } from "./richBlock"

interface Part {
  readonly isBlock: boolean
  readonly text: string
}

const partOf = (segment: RichBlockSegment): Part => {
  switch (segment.kind) {
    case "markdown":
      return { isBlock: false, text: segment.markdown }
    case "block":
      return { isBlock: true, text: flattenRichBlock(segment.block) }
    case "invalid": {
      const { lines, note } = readBrokenBlock(segment.blockKind, segment.source)
      const text = [`（${note.replace(/[。：]$/, "")}）`, ...lines.map((line) => `- ${escapeInline(line)}`)]
      return { isBlock: true, text: text.join("\n") }
    }
    case "pending":
      return { isBlock: true, text: "" }
  }
}

/** Sets blocks apart by a blank line from what stands around them. */
const assembleParts = (parts: ReadonlyArray<Part>): string => {
  let whole = ""
  let isAfterBlock = false
  for (const { isBlock, text } of parts) {
    const added = isAfterBlock && !isBlock ? text.replace(/^\n+/, "") : text
    if (added === "") continue
    if (whole !== "" && (isBlock || isAfterBlock)) whole = `${whole.replace(/\n{1,2}$/, "")}\n\n`
    whole += added
    isAfterBlock = isBlock
  }
  return whole.replace(/\n{3,}/g, "\n\n")
}

/**
 * A reply as markdown that reads well without cards, and says where a broken one was left out. One without blocks stays
 * exactly as it is.
 */
export const flattenVeskoraMarkdown = (markdown: string): string => {
  const segments = splitVeskoraMarkdown(markdown, { streaming: false })
  return segments.every(({ kind }) => kind === "markdown") ? markdown : assembleParts(segments.map(partOf))
}
