import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useAssetUrlState } from "../../../connection/assets/assetUrls"
import { ThreadMarkdownImageView } from "../../../markdown/media/ThreadMarkdownImageView"
import { useLocalUri } from "../../../markdown/media/useLocalUri"
import { ownedAttachmentPath } from "../../../outbox/attachments/attachmentFiles"
import type {
  DraftComposerAttachment,
  DraftComposerImageAttachment
} from "../../../outbox/attachments/draftAttachment"
import { attachmentLabel } from "./attachmentLabels"
import { FileCard } from "./FileCard"

interface Uploaded {
  readonly environmentId: EnvironmentId
  readonly attachmentId: string
}

/** Has the picture ready as the conversation will show it in a moment: it would blink when it takes its place. */
function PictureToCome({ attachmentId, environmentId }: Uploaded) {
  useAssetUrlState(environmentId, { _tag: "attachment", attachmentId })
  return null
}

function QueuedPicture({ attachment }: { readonly attachment: DraftComposerImageAttachment }) {
  const { dataUrl = null, fileUri, uploadedAttachmentId, uploadEnvironmentId } = attachment
  const copy = useLocalUri(ownedAttachmentPath(fileUri))
  return (
    <>
      <ThreadMarkdownImageView isTile alt={null} uri={copy ?? dataUrl} />
      {uploadEnvironmentId !== undefined && uploadedAttachmentId !== undefined && (
        <PictureToCome environmentId={uploadEnvironmentId} attachmentId={uploadedAttachmentId} />
      )}
    </>
  )
}

/** What goes out with a message that waits. */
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
