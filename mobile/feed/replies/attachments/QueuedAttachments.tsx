import { useEffect, useState } from "react"
import { ThreadMarkdownImageView } from "../../../markdown/media/ThreadMarkdownImageView"
import { ownedAttachmentPath } from "../../../outbox/attachments/attachmentFiles"
import type {
  DraftComposerAttachment,
  DraftComposerImageAttachment
} from "../../../outbox/attachments/draftAttachment"
import { files } from "../../../platform/storage/files"
import { attachmentTypeLabel, formatAttachmentSize } from "./attachmentLabels"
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

function QueuedPicture({ attachment }: { readonly attachment: DraftComposerImageAttachment }) {
  const copy = useOwnCopy(attachment.fileUri)
  return <ThreadMarkdownImageView isTile alt={null} uri={copy ?? attachment.dataUrl ?? null} />
}

/** What goes out with a message that waits. */
export function QueuedAttachments({
  attachments
}: {
  readonly attachments: ReadonlyArray<DraftComposerAttachment>
}) {
  return attachments.map((attachment) => {
    const { id, name, sizeBytes, type } = attachment
    return type === "image" ? (
      <QueuedPicture key={id} attachment={attachment} />
    ) : (
      <FileCard
        key={id}
        name={name}
        title={name}
        details={`${attachmentTypeLabel(name)} · ${formatAttachmentSize(sizeBytes)}`}
        onPress={undefined}
      />
    )
  })
}
