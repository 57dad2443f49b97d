import { useAtomValue } from "@effect/atom-react/Hooks"
import { StyleSheet, View } from "react-native"
import { isCatchingTapsAtom } from "./secondTap"

/** Lies over the whole app for the blink of an eye. */
export function SecondTapCatcher() {
  if (!useAtomValue(isCatchingTapsAtom)) return null
  return (
    <View
      aria-hidden
      onStartShouldSetResponder={() => true}
      style={[StyleSheet.absoluteFill, { zIndex: 9999, elevation: 9999 }]}
    />
  )
}
