import type { ChatAttachment } from "@quarnix/contracts/orchestration/turnInputs"
import { use } from "react"
import { isPdfFile } from "../../../markdown/links/isPdfFile"
import { videoMimeType } from "../../../markdown/links/mediaTypes"
import type { ComputerFile } from "../../../markdown/media/computerFile"
import { MarkdownFilesContext } from "../../../markdown/media/markdownFiles"
import { MediaActionsMenu } from "../../../markdown/media/MediaActionsMenu"
import { ThreadMarkdownImage } from "../../../markdown/media/ThreadMarkdownImage"
import { type MediaActionsSource, useFileShare } from "../../../markdown/media/useFileShare"
import { VideoTile } from "../../../markdown/media/VideoTile"
import { attachmentLabel } from "./attachmentLabels"
import { FileCard } from "./FileCard"

interface AttachmentProps {
  readonly attachment: ChatAttachment
  readonly source: MediaActionsSource & ComputerFile
}

function MessageAttachmentFile({ attachment, source }: AttachmentProps) {
  const { isSharing, share } = useFileShare(source, "无法打开附件", isPdfFile(attachment))
  return (
    <MediaActionsMenu source={source}>
      <FileCard
        name={attachment.name}
        details={attachmentLabel(attachment)}
        busy={isSharing}
        onPress={share}
      />
    </MediaActionsMenu>
  )
}

function MessageAttachment({ attachment, source }: AttachmentProps) {
  switch (attachment.type) {
    case "image":
      return <ThreadMarkdownImage source={source} isTile />
    case "file":
      return videoMimeType(source) === null ? (
        <MessageAttachmentFile attachment={attachment} source={source} />
      ) : (
        <VideoTile source={source} />
      )
    default:
      return <FileCard name={attachment.name} details={attachmentLabel(attachment)} onPress={undefined} />
  }
}

/** What was sent along with a message. It lies on the computer of the conversation. */
export function MessageAttachments({ attachments }: { readonly attachments: ReadonlyArray<ChatAttachment> }) {
  const files = use(MarkdownFilesContext)
  if (files === null) return null
  return attachments.map((attachment) => {
    const { id: attachmentId, mimeType, name } = attachment
    return (
      <MessageAttachment
        key={attachmentId}
        attachment={attachment}
        source={{
          name,
          mimeType,
          environmentId: files.environmentId,
          resource: { _tag: "attachment", attachmentId, fileName: name, mimeType }
        }}
      />
    )
  })
}
