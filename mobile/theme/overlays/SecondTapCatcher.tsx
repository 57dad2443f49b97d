import { useAtomValue } from "@effect/atom-react/Hooks"
import { StyleSheet, View } from "react-native"
import { isCatchingTapsAtom } from "./secondTap"

/** Covers the whole app for a moment, and takes the tap that `catchSecondTap` expects. */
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
