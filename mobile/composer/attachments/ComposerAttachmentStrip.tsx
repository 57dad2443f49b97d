import { useAtomValue } from "@effect/atom-react/Hooks"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { useEffect, useState } from "react"
import { ActivityIndicator, Image, Pressable, View } from "react-native"
import { CaseFileTypeIcon } from "../../docket/files/CaseFileTypeIcon"
import { retainComposerAttachmentFile, ownedAttachmentPath } from "../../outbox/attachments/attachmentFiles"
import {
  composerAttachmentUploadsAtom,
  retryComposerAttachmentUpload
} from "../../outbox/attachments/attachmentUploadCells"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { type AttachmentUploadState, composerAttachmentUploadKey } from "../../outbox/attachments/uploadQueue"
import { files } from "../../platform/storage/files/files"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { GrowingRow } from "../../theme/views/GrowingRow"
import { useIsLow } from "../toolbar/useIsLow"

const SIZE = 72

/** The height in a low window, where the text needs the room more. */
const LOW_HEIGHT = 48

/** An address under which a picture of ours can be shown, for as long as a view shows it. */
const usePictureAddress = (attachment: DraftComposerAttachment): string | null => {
  const path = ownedAttachmentPath(attachment.fileUri)
  const [address, setAddress] = useState<string | null>(null)
  useEffect(() => {
    if (path === null) return
    let made: string | null = null
    let isGone = false
    const letGo = retainComposerAttachmentFile(path)
    files.uri(path).then(
      (uri) => {
        if (isGone) files.releaseUri(uri)
        else setAddress((made = uri))
      },
      () => undefined
    )
    return () => {
      isGone = true
      if (made !== null) files.releaseUri(made)
      letGo()
    }
  }, [path])
  return path === null && attachment.type === "image" ? (attachment.dataUrl ?? null) : address
}

interface Badge {
  readonly symbol: SymbolName
  readonly text: string
  readonly label: string
  readonly reason?: string
}

const badgeOf = (
  { name, remoteStatus, remoteStatusMessage }: DraftComposerAttachment,
  state: AttachmentUploadState | undefined,
  isConnected: boolean
): Badge | null => {
  if (!isConnected) return { symbol: "desktopcomputer", text: "等待连接", label: `等待连接 ${name}` }
  switch (state?.status ?? remoteStatus) {
    case "failed": {
      const reason = state?.status === "failed" ? state.reason : remoteStatusMessage
      return {
        symbol: "arrow.clockwise",
        text: "重试",
        label: `重试上传 ${name}`,
        reason: reason ?? "附件解析失败，请重试。"
      }
    }
    case "processing":
      return { symbol: "ellipsis.circle", text: "解析中", label: `正在解析 ${name}` }
    case "uploading": {
      const percent = `${Math.floor((state?.status === "uploading" ? state.progress : 0) * 100)}%`
      return { symbol: "arrow.up", text: percent, label: `正在上传 ${name}，${percent}` }
    }
    default:
      return null
  }
}

interface ComposerAttachmentThumbnailProps {
  readonly height: number
  readonly attachment: DraftComposerAttachment
  readonly environmentId: EnvironmentId
  readonly isConnected: boolean
}

function ComposerAttachmentThumbnail({
  attachment,
  environmentId,
  height,
  isConnected
}: ComposerAttachmentThumbnailProps) {
  const { id, name, type } = attachment
  const address = usePictureAddress(attachment)
  const state = useAtomValue(composerAttachmentUploadsAtom, (states) =>
    states.get(composerAttachmentUploadKey(environmentId, id))
  )
  const badge = badgeOf(attachment, state, isConnected)
  return (
    <View className="overflow-hidden rounded-2xl bg-subtle" style={{ width: SIZE, height }}>
      {type === "image" && address !== null ? (
        <Image
          accessibilityLabel={name}
          source={{ uri: address }}
          resizeMethod="resize"
          resizeMode="cover"
          style={{ width: SIZE, height }}
        />
      ) : (
        <View
          accessible
          accessibilityRole="text"
          accessibilityLabel={name}
          // The badge lies over the foot, and the button that removes over the top, not over the name.
          className={joinClasses(
            "flex-1 items-center justify-center gap-1 px-2",
            height === LOW_HEIGHT && "justify-end pb-1",
            badge !== null && "pb-4"
          )}
        >
          {height === SIZE && <CaseFileTypeIcon name={name} size={22} />}
          <AppText numberOfLines={1} className="text-3xs">
            {name}
          </AppText>
        </View>
      )}
      {badge !== null && (
        <Pressable
          disabled={badge.reason === undefined}
          // Not "text": the name says more than the few letters that find room here.
          accessibilityRole={badge.reason === undefined ? undefined : "button"}
          accessibilityLabel={badge.label}
          accessibilityHint={badge.reason}
          hitSlop={12}
          onPress={() => retryComposerAttachmentUpload(environmentId, id)}
          className="absolute bottom-0.5 left-0.5 flex-row items-center gap-1 rounded-full bg-black/70 px-1.5 py-0.5"
        >
          <SymbolView name={badge.symbol} size={10} tintColor="#ffffff" />
          <AppText className="text-3xs" style={{ color: "#ffffff" }}>
            {badge.text}
          </AppText>
        </Pressable>
      )}
    </View>
  )
}

function RemoveButton({ label, onPress }: { readonly label: string; readonly onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      hitSlop={10}
      onPress={onPress}
      className="absolute top-1 right-1 h-[22px] w-[22px] items-center justify-center rounded-full bg-black/55"
    >
      <SymbolView name="xmark" size={9} tintColor="#ffffff" />
    </Pressable>
  )
}

interface ComposerAttachmentStripProps {
  readonly attachments: ReadonlyArray<DraftComposerAttachment>
  /** True while a file that was chosen is being read. */
  readonly isPicking: boolean
  readonly onGiveUp: () => void
  readonly environmentId: EnvironmentId
  readonly isConnected: boolean
  readonly onRemove: (attachmentId: string) => void
}

/** The attachments of a message, and how far each of them has got. */
export function ComposerAttachmentStrip({
  attachments,
  isPicking,
  onGiveUp,
  onRemove,
  ...computer
}: ComposerAttachmentStripProps) {
  const height = useIsLow() ? LOW_HEIGHT : SIZE
  if (attachments.length === 0 && !isPicking) return null
  return (
    <GrowingRow
      last={isPicking ? "picking" : attachments.at(-1)?.id}
      contentContainerClassName="gap-2.5 px-3.5 pt-3"
    >
      {attachments.map((attachment) => (
        <View key={attachment.id}>
          <ComposerAttachmentThumbnail attachment={attachment} height={height} {...computer} />
          <RemoveButton label={`移除 ${attachment.name}`} onPress={() => onRemove(attachment.id)} />
        </View>
      ))}
      {isPicking && (
        <View>
          <View
            accessible
            accessibilityLabel="正在读取图片"
            className="items-center justify-center rounded-2xl bg-subtle"
            style={{ width: SIZE, height }}
          >
            <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
          </View>
          <RemoveButton label="不再等待" onPress={onGiveUp} />
        </View>
      )}
    </GrowingRow>
  )
}
