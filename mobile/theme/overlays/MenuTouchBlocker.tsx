import { useAtomValue } from "@effect/atom-react/Hooks"
import { Pressable, StyleSheet } from "react-native"
import { clearMenuTouchBlock, menuTouchBlockedAtom } from "./menuTouchBlock"

const ABOVE_ALL = { ...StyleSheet.absoluteFill, zIndex: 9999, elevation: 9999 }

/** Takes the touches that are meant for a menu of the system. The first one of them lets all others through. */
export function MenuTouchBlocker() {
  return (
    useAtomValue(menuTouchBlockedAtom) && (
      <Pressable
        aria-hidden
        focusable={false}
        importantForAccessibility="no-hide-descendants"
        onPress={clearMenuTouchBlock}
        style={ABOVE_ALL}
      />
    )
  )
}
