import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { showAlert } from "../../platform/screen/alerts"
import { SymbolView } from "../../theme/icons/SymbolView"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../theme/steward/tokens"
import { GrowingRow } from "../../theme/views/GrowingRow"
import { StewardText } from "../look/StewardText"
import { StewardWorkMark } from "../look/StewardWorkMark"
import type { StewardInputAttachment } from "./inputAttachments"

const labelOf = ({ name, progress, status }: StewardInputAttachment): string => {
  switch (status) {
    case "uploading":
      return `${name} ${Math.round(progress * 100)}%`
    case "waiting":
      return `${name} 等待连接`
    case "error":
      return `失败：${name}`
    case "ready":
      return name
  }
}

interface FrameProps {
  readonly hasFailed?: boolean
  /** What the cross does. */
  readonly crossLabel: string
  readonly onCross: () => void
  readonly children: ReactNode
}

function ChipFrame({ children, crossLabel, hasFailed = false, onCross }: FrameProps) {
  const palette = useStewardPalette()
  return (
    <View
      className="flex-row items-center"
      style={{
        borderRadius: VESKORA_RADIUS["2xl"],
        borderWidth: 1,
        borderColor: hasFailed ? palette.danger : palette.composerBorder,
        backgroundColor: palette.composerBg
      }}
    >
      {children}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={crossLabel}
        onPress={onCross}
        className="h-11 w-10 items-center justify-center active:opacity-60"
      >
        <SymbolView name="xmark" size={11} tintColor={palette.fgMuted} />
      </Pressable>
    </View>
  )
}

interface ChipProps {
  readonly attachment: StewardInputAttachment
  readonly onRemove: () => void
}

function Chip({ attachment, onRemove }: ChipProps) {
  const palette = useStewardPalette()
  const { error, name, status } = attachment
  const hasFailed = status === "error"
  const icon = () => {
    if (status === "uploading") return <StewardWorkMark size={14} />
    return hasFailed ? (
      <SymbolView name="exclamationmark.triangle" size={14} tintColor={palette.danger} />
    ) : (
      <SymbolView name="paperclip" size={14} tintColor={palette.signal} />
    )
  }
  return (
    <ChipFrame hasFailed={hasFailed} crossLabel={`移除附件 ${name}`} onCross={onRemove}>
      <Pressable
        accessibilityRole={hasFailed ? "button" : "text"}
        disabled={!hasFailed}
        onPress={() => showAlert("附件上传失败", error ?? "请移除后重新选择上传。", [{ text: "好" }])}
        className="min-h-11 flex-row items-center gap-1.5 pl-3"
      >
        {icon()}
        <StewardText
          size={13}
          tabular
          color={hasFailed ? "danger" : "fgPrimary"}
          numberOfLines={1}
          style={{ maxWidth: 140 }}
        >
          {labelOf(attachment)}
        </StewardText>
      </Pressable>
    </ChipFrame>
  )
}

interface AttachmentChipsProps {
  readonly attachments: ReadonlyArray<StewardInputAttachment>
  /** True while a chosen file is being read. */
  readonly isPicking: boolean
  readonly onGiveUp: () => void
  readonly onRemove: (localId: string) => void
}

/** What goes along with the next message. */
export function AttachmentChips({ attachments, isPicking, onGiveUp, onRemove }: AttachmentChipsProps) {
  if (attachments.length === 0 && !isPicking) return null
  return (
    <GrowingRow last={isPicking ? "picking" : attachments.at(-1)?.localId} contentContainerClassName="gap-2">
      {attachments.map((attachment) => (
        <Chip
          key={attachment.localId}
          attachment={attachment}
          onRemove={() => onRemove(attachment.localId)}
        />
      ))}
      {isPicking && (
        <ChipFrame crossLabel="不再等待" onCross={onGiveUp}>
          <View className="min-h-11 flex-row items-center gap-1.5 pl-3">
            <StewardWorkMark size={14} />
            <StewardText size={13}>正在读取文件</StewardText>
          </View>
        </ChipFrame>
      )}
    </GrowingRow>
  )
}
