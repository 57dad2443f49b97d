import { ActivityIndicator, Pressable, View } from "react-native"
import { CaseFileTypeIcon } from "../../docket/files/CaseFileTypeIcon"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { GrowingRow } from "../../theme/views/GrowingRow"
import { type QuickAttachment, quickAttachmentStatusText } from "../attachments/quickAttachment"
import { RECOGNITION_FAILED } from "../attachments/recognizeQuickAttachment"

function RemoveButton({ label, onPress }: { readonly label: string; readonly onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={onPress}
      className="h-11 w-9 items-center justify-center active:opacity-60"
    >
      <SymbolView name="xmark" size={12} tintColorClassName="accent-icon-muted" />
    </Pressable>
  )
}

function Item({
  attachment,
  onRemove,
  onRetry
}: {
  readonly attachment: QuickAttachment
  readonly onRemove: () => void
  readonly onRetry: () => void
}) {
  const { error, name, status } = attachment
  const hasFailed = status === "failed"
  const text = quickAttachmentStatusText(attachment)
  const reason = error === RECOGNITION_FAILED ? undefined : error
  return (
    <View className="min-h-14 w-52 flex-row items-center gap-2 rounded-2xl bg-subtle py-1.5 pl-3">
      <Pressable
        accessibilityRole={hasFailed ? "button" : "text"}
        accessibilityLabel={hasFailed ? `重试识别 ${name}` : `${name}，${text}`}
        accessibilityHint={reason}
        disabled={!hasFailed}
        onPress={onRetry}
        className="min-h-11 min-w-0 flex-1 flex-row items-center gap-2 active:opacity-60"
      >
        {status === "recognizing" ? (
          <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
        ) : (
          <CaseFileTypeIcon name={name} size={20} />
        )}
        <View className="min-w-0 flex-1">
          <AppText numberOfLines={1} ellipsizeMode="middle" className="text-sm">
            {name}
          </AppText>
          <AppText
            numberOfLines={2}
            className={joinClasses("text-2xs text-foreground-muted", hasFailed && "text-danger-foreground")}
          >
            {text}
          </AppText>
          {reason !== undefined && (
            <AppText numberOfLines={2} className="text-2xs text-danger-foreground">
              {reason}
            </AppText>
          )}
        </View>
      </Pressable>
      <RemoveButton label={`移除 ${name}`} onPress={onRemove} />
    </View>
  )
}

/** What goes along with a question, and what has been read in it. */
export function QuickAttachmentStrip({
  attachments,
  isPicking,
  onGiveUp,
  onRemove,
  onRetry
}: {
  readonly attachments: ReadonlyArray<QuickAttachment>
  readonly isPicking: boolean
  readonly onGiveUp: () => void
  readonly onRemove: (id: string) => void
  readonly onRetry: (id: string) => void
}) {
  if (attachments.length === 0 && !isPicking) return null
  return (
    <GrowingRow
      last={isPicking ? "picking" : attachments.at(-1)?.id}
      contentContainerClassName="gap-2 px-3 pt-3"
    >
      {attachments.map((attachment) => (
        <Item
          key={attachment.id}
          attachment={attachment}
          onRemove={() => onRemove(attachment.id)}
          onRetry={() => onRetry(attachment.id)}
        />
      ))}
      {isPicking && (
        <View className="min-h-14 flex-row items-center gap-2 rounded-2xl bg-subtle pl-3">
          <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
          <AppText className="text-sm text-foreground-muted">正在读取图片</AppText>
          <RemoveButton label="不再等待" onPress={onGiveUp} />
        </View>
      )}
    </GrowingRow>
  )
}
