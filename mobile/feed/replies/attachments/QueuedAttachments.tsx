import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEffect, useState } from "react"
import { useAssetUrlState } from "../../../connection/assets/assetUrls"
import { ThreadMarkdownImageView } from "../../../markdown/media/ThreadMarkdownImageView"
import { ownedAttachmentPath } from "../../../outbox/attachments/attachmentFiles"
import type {
  DraftComposerAttachment,
  DraftComposerImageAttachment
} from "../../../outbox/attachments/draftAttachment"
import { files } from "../../../platform/storage/files/files"
import { attachmentLabel } from "./attachmentLabels"
import { FileCard } from "./FileCard"

/** An address of the phone's own copy, for as long as it is shown. */
const useOwnCopy = (fileUri: string | undefined): string | null => {
  const path = ownedAttachmentPath(fileUri)
  const [uri, setUri] = useState<string | null>(null)
  useEffect(() => {
    if (path === null) return
    let isShown = true
    const made = files.uri(path)
    made.then(
      (address) => isShown && setUri(address),
      () => undefined
    )
    return () => {
      isShown = false
      made.then(files.releaseUri, () => undefined)
    }
  }, [path])
  return uri
}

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
  const copy = useOwnCopy(fileUri)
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
