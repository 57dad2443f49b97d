import { Pressable, View } from "react-native"
import type { SymbolName } from "../../theme/icons/symbolIcons"
import { SymbolView } from "../../theme/icons/SymbolView"

const ROUND = "h-11 w-11 items-center justify-center rounded-full bg-subtle"

/** Leads to the settings. */
export const SidebarHeaderActions = ({ onOpenSettings }: { readonly onOpenSettings: () => void }) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel="打开设置"
    hitSlop={4}
    onPress={onOpenSettings}
    className={`${ROUND} active:bg-subtle-strong`}
  >
    <SymbolView name="gearshape" size={18} tintColorClassName="accent-icon" />
  </Pressable>
)

/** The face of a menu's button. */
export const SidebarFilterButton = ({ icon }: { readonly icon: SymbolName }) => (
  <View className={ROUND}>
    <SymbolView name={icon} size={16} tintColorClassName="accent-icon" />
  </View>
)
