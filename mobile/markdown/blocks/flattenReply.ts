import { omittedRichBlockNoteText } from "./blockKinds"
import { type RichBlockSegment, splitVeskoraMarkdown } from "./replySegments"
import { flattenRichBlock } from "./richBlock"

export interface FlattenOptions {
  /** Says that a broken block was left out, where its source would stand otherwise. */
  readonly omitInvalid?: boolean
}

interface Part {
  readonly isBlock: boolean
  readonly text: string
}

const partOf = (segment: RichBlockSegment, isLast: boolean, omitInvalid: boolean): Part => {
  switch (segment.kind) {
    case "markdown":
      return { isBlock: false, text: segment.markdown }
    case "block":
      return { isBlock: true, text: flattenRichBlock(segment.block) }
    case "invalid":
      if (!omitInvalid) {
        const fence = `\`\`\`${segment.language}\n${segment.source}\n\`\`\``
        return { isBlock: false, text: isLast ? fence : `${fence}\n` }
      }
      return { isBlock: true, text: `（${omittedRichBlockNoteText(segment.blockKind).replace(/。$/, "")}）` }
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

/** A reply as markdown that reads well without cards. One without blocks stays exactly as it is. */
export const flattenVeskoraMarkdown = (
  markdown: string,
  { omitInvalid = false }: FlattenOptions = {}
): string => {
  const segments = splitVeskoraMarkdown(markdown, { streaming: false })
  if (!segments.some(({ kind }) => kind === "block" || (omitInvalid && kind === "invalid"))) return markdown
  return assembleParts(
    segments.map((segment, index) => partOf(segment, index === segments.length - 1, omitInvalid))
  )
}
