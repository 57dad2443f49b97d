import { Pressable, View } from "react-native"
import { SymbolView } from "../../theme/icons/SymbolView"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { joinClasses } from "../../theme/joinClasses"
import { ComposerBottomSheet } from "../../theme/overlays/ComposerBottomSheet"
import { AppText } from "../../theme/text/AppText"

export interface MenuEntry {
  readonly label: string
  readonly hint?: string
  readonly icon?: SymbolName
  readonly disabled?: boolean
  /** Says something, and offers nothing. */
  readonly isNote?: boolean
  readonly destructive?: boolean
  readonly chosen?: boolean
  readonly onPress: () => void
  /** For a choice after which another follows. */
  readonly staysOpen?: boolean
}

interface ActionMenuSheetProps {
  readonly title: string
  readonly entries: ReadonlyArray<MenuEntry>
  readonly visible: boolean
  readonly onClose: () => void
}

function MenuRow({ entry, onClose }: { readonly entry: MenuEntry; readonly onClose: () => void }) {
  const {
    chosen = false,
    destructive = false,
    disabled = false,
    hint,
    icon,
    isNote = false,
    label,
    onPress
  } = entry
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={disabled || isNote}
      onPress={() => {
        if (entry.staysOpen !== true) onClose()
        onPress()
      }}
      className={joinClasses(
        "min-h-13 flex-row items-center gap-3 rounded-2xl px-3 py-2.5 active:bg-subtle",
        disabled && "opacity-40"
      )}
    >
      {icon && <SymbolView name={icon} size={22} tintColorClassName="accent-icon" />}
      <AppText className={joinClasses("flex-1 text-lg", destructive && "text-danger-foreground")}>
        {label}
      </AppText>
      {hint && <AppText className="text-sm text-foreground-muted">{hint}</AppText>}
      {chosen && <SymbolView name="checkmark" size={18} tintColorClassName="accent-icon" />}
    </Pressable>
  )
}

export function ActionMenuSheet({ entries, onClose, title, visible }: ActionMenuSheetProps) {
  return (
    <ComposerBottomSheet visible={visible} title={title} onClose={onClose} instantDismiss>
      <View className="pt-2 pb-1">
        {entries.map((entry) => (
          <MenuRow key={entry.label} entry={entry} onClose={onClose} />
        ))}
      </View>
    </ComposerBottomSheet>
  )
}
