import { ActivityIndicator, Pressable } from "react-native"
import { useUniwindTheme } from "../../../theme/appearance/appearance"
import { LineIcon } from "../../../theme/icons/LineIcon"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import { useTouchTargetHitSlop } from "../../../theme/touchTarget"
import { BLOCK_ACTION_ICONS, BLOCK_ACTION_LABELS, type BlockActionKind } from "../../blocks/blockActions"

/** The button with which the computer does something with a block, such as "建任务". */
export function BlockActionPill({
  action,
  busy,
  onPress
}: {
  readonly action: BlockActionKind
  readonly busy: boolean
  readonly onPress: () => void
}) {
  const colours = useUniwindTheme()
  const touchTarget = useTouchTargetHitSlop({ minimumSlop: 6 })
  const label = BLOCK_ACTION_LABELS[action]
  return (
    <Pressable
      {...touchTarget}
      accessibilityRole="button"
      accessibilityLabel={busy ? `${label}处理中` : label}
      aria-busy={busy}
      disabled={busy}
      onPress={onPress}
      className={joinClasses(
        "flex-row items-center gap-1.5 rounded-full border border-border px-3 py-1.5 active:opacity-70",
        busy && "opacity-60"
      )}
    >
      {busy ? (
        <ActivityIndicator size="small" className="scale-70" colorClassName="accent-icon-muted" />
      ) : (
        <LineIcon name={BLOCK_ACTION_ICONS[action]} size={13} color={colours["--color-icon-muted"]} />
      )}
      <AppText className="font-orvel-medium text-xs text-foreground-secondary">{label}</AppText>
    </Pressable>
  )
}
