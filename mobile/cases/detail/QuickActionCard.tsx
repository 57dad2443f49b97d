import { Pressable } from "react-native"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"

/** A button as a small card, one of a few beside each other. */
export function QuickActionCard({
  icon,
  label,
  onPress
}: {
  readonly icon: SymbolName
  readonly label: string
  /** Undefined if this case does not allow the action. */
  readonly onPress: (() => void) | undefined
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={onPress === undefined}
      onPress={onPress}
      className={joinClasses(
        "min-h-16 min-w-0 flex-1 items-center justify-center gap-1.5 rounded-2xl bg-card px-1 py-2.5 active:opacity-70",
        onPress === undefined && "opacity-40"
      )}
    >
      <SymbolView name={icon} size={20} tintColorClassName="accent-icon" />
      <AppText numberOfLines={3} className="text-center font-orvel-medium text-sm">
        {label}
      </AppText>
    </Pressable>
  )
}
