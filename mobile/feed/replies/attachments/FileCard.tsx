import { ActivityIndicator, Pressable, View } from "react-native"
import { CaseFileTypeIcon } from "../../../docket/files/CaseFileTypeIcon"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { AppText } from "../../../theme/text/AppText"

interface FileCardProps {
  /** The file's name with its ending, which decides the icon. */
  readonly name: string
  /** Shown in place of the name. */
  readonly title?: string
  readonly details: string
  /** True while the file is being brought from the computer. */
  readonly busy?: boolean
  /** Opens the file. Undefined if that is not possible. */
  readonly onPress: (() => void) | undefined
  /** What screen readers say, if a press does something else than open the file. */
  readonly spoken?: string
  /** Set by a menu around the card. */
  readonly onLongPress?: () => void
}

/** A file that belongs to a message. */
export function FileCard(props: FileCardProps) {
  const { busy = false, details, name, onLongPress, onPress, spoken, title = name } = props
  return (
    <Pressable
      accessibilityRole={onPress === undefined ? "text" : "button"}
      accessibilityLabel={spoken ?? `${onPress === undefined ? "" : "打开"}${title}，${details}`}
      accessibilityHint={onLongPress && "长按可保存或分享"}
      aria-busy={busy}
      disabled={busy || onPress === undefined}
      onPress={onPress}
      onLongPress={onLongPress}
      className="w-70 max-w-full flex-row items-center gap-3 rounded-2xl border border-border-subtle bg-card p-3 active:bg-subtle"
    >
      <View className="h-9 w-9 items-center justify-center rounded-lg bg-subtle">
        {busy ? (
          <ActivityIndicator size="small" colorClassName="accent-icon-muted" />
        ) : (
          <CaseFileTypeIcon name={name} size={24} />
        )}
      </View>
      <View className="min-w-0 flex-1">
        <AppText numberOfLines={2} className="text-sm">
          {title}
        </AppText>
        <AppText numberOfLines={1} className="text-xs text-foreground-muted">
          {details}
        </AppText>
      </View>
      {onPress !== undefined && (
        <SymbolView name="chevron.right" size={12} tintColorClassName="accent-icon-subtle" />
      )}
    </Pressable>
  )
}
