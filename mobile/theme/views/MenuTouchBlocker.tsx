import { useAtomValue } from "@effect/atom-react/Hooks"
import { Pressable, StyleSheet } from "react-native"
import { clearMenuTouchBlock, menuTouchBlockedAtom } from "./menuTouchBlock"

/** Catches touches meant for a system menu. Touching it gives the app back. */
export function MenuTouchBlocker() {
  if (!useAtomValue(menuTouchBlockedAtom)) return null
  return (
    <Pressable
      accessible={false}
      focusable={false}
      accessibilityElementsHidden
      importantForAccessibility="no-hide-descendants"
      onPress={clearMenuTouchBlock}
      style={[StyleSheet.absoluteFill, { zIndex: 9999, elevation: 9999 }]}
    />
  )
}
