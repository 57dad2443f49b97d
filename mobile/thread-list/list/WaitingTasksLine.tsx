import { Pressable } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { AppText } from "../../theme/text/AppText"

/** Tasks that were sent without a network stand below hundreds of conversations. This line leads there. */
export function WaitingTasksLine({
  count,
  onPress
}: {
  readonly count: number
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityHint="在列表中显示"
      onPress={onPress}
      className="min-h-11 flex-row items-center gap-2 px-4 py-1 active:opacity-70"
    >
      <SymbolView name="tray.and.arrow.up" size={14} tintColorClassName="accent-icon-muted" />
      <AppText className="shrink text-sm text-foreground-muted">{`${count} 个待发送任务`}</AppText>
      <SymbolView name="chevron.down" size={12} tintColorClassName="accent-icon-muted" />
    </Pressable>
  )
}
