import { ThreadMarkdownImageView } from "../../../markdown/media/ThreadMarkdownImageView"
import { useLocalUri } from "../../../markdown/media/useLocalUri"
import { ownedAttachmentPath } from "../../../outbox/attachments/attachmentFiles"
import type {
  DraftComposerAttachment,
  DraftComposerImageAttachment
} from "../../../outbox/attachments/draftAttachment"
import { attachmentLabel } from "./attachmentLabels"
import { FileCard } from "./FileCard"

function QueuedPicture({ attachment }: { readonly attachment: DraftComposerImageAttachment }) {
  const { dataUrl = null, fileUri } = attachment
  const copy = useLocalUri(ownedAttachmentPath(fileUri))
  return <ThreadMarkdownImageView isTile alt={null} label={attachment.name} uri={copy ?? dataUrl} />
}

/** The files of a message that waits to be sent. */
export function QueuedAttachments({
  attachments
}: {
  readonly attachments: ReadonlyArray<DraftComposerAttachment>
}) {
  return attachments.map((attachment) =>
    attachment.type === "image" ? (
      <QueuedPicture key={attachment.id} attachment={attachment} />
    ) : (
      <FileCard
        key={attachment.id}
        name={attachment.name}
        details={attachmentLabel(attachment)}
        onPress={undefined}
      />
    )
  )
}
