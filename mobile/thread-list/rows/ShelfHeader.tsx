import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"

const SHELVES = {
  "v2-snoozed-shelf": { name: "已暂停", text: "text-foreground-secondary", line: "bg-primary opacity-25" },
  "v2-settled-shelf": { name: "已收起", text: "text-foreground-muted", line: "bg-border-subtle" }
} as const

/** Says how many conversations lie on a shelf, and folds it. */
export function ThreadListV2ShelfHeader({
  count,
  disabled,
  expanded,
  onToggle,
  shelf
}: {
  readonly shelf: keyof typeof SHELVES
  readonly count: number
  readonly expanded: boolean
  readonly disabled: boolean
  readonly onToggle: () => void
}) {
  const { line, name, text } = SHELVES[shelf]
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${count} 个${name}会话`}
      accessibilityHint={`${expanded ? "收起" : "展开"}${name}的会话。`}
      aria-expanded={expanded}
      disabled={disabled}
      onPress={onToggle}
      className="min-h-11 flex-row items-center gap-3 px-3 pt-2 active:opacity-60"
    >
      <AppText className={joinClasses("text-xs", text)}>{expanded ? name : `${name}（${count}）`}</AppText>
      <View className={joinClasses("h-px flex-1", line)} />
      <View className={expanded ? "rotate-180" : ""}>
        <SymbolView name="chevron.down" size={10} tintColorClassName="accent-icon-muted" />
      </View>
    </Pressable>
  )
}
