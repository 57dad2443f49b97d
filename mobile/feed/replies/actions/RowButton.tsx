import { ActivityIndicator, Pressable } from "react-native"
import type { SymbolName } from "../../../theme/icons/symbolIcons"
import { SymbolView } from "../../../theme/icons/SymbolView"
import { joinClasses } from "../../../theme/joinClasses"

interface RowButtonProps {
  readonly icon: SymbolName
  readonly label: string
  readonly busy?: boolean
  readonly disabled?: boolean
  readonly onPress: () => void
}

/** A quiet button below an answer. */
export function RowButton({ busy = false, disabled = busy, icon, label, onPress }: RowButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-busy={busy}
      disabled={disabled}
      onPress={onPress}
      className={joinClasses(
        "h-11 w-11 items-center justify-center rounded-lg active:opacity-50",
        disabled && !busy && "opacity-40"
      )}
    >
      {busy ? (
        <ActivityIndicator size="small" className="scale-75" colorClassName="accent-icon-subtle" />
      ) : (
        <SymbolView name={icon} size={17} tintColorClassName="accent-icon-subtle" />
      )}
    </Pressable>
  )
}
