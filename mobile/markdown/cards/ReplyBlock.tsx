import type { RichBlockSegment } from "../blocks/replySegments"
import { OmittedRichBlockNote } from "./OmittedRichBlockNote"
import { PendingRichBlock } from "./PendingRichBlock"
import { RichBlockView } from "./RichBlockView"

export interface ReplyBlockProps {
  readonly segment: Exclude<RichBlockSegment, { readonly kind: "markdown" }>
  readonly messageId: string
  readonly streaming: boolean
}

/** A block of a reply: its card, a placeholder while it is being written, or a note if it is broken. */
export function ReplyBlock({ messageId, segment, streaming }: ReplyBlockProps) {
  switch (segment.kind) {
    case "block":
      return (
        <RichBlockView
          block={segment.block}
          messageId={messageId}
          ordinal={segment.ordinal}
          streaming={streaming}
        />
      )
    case "pending":
      return <PendingRichBlock kind={segment.blockKind} />
    case "invalid":
      return <OmittedRichBlockNote kind={segment.blockKind} source={segment.source} />
  }
}
