import { useEffect, useState } from "react"
import { View } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { AppText } from "../text/AppText"
import { hostTopToasts } from "./topToast"

/** Draws the toasts. It comes last in the app's root, so that a toast lies over everything. */
export function TopToastHost() {
  const [message, setMessage] = useState<string | null>(null)
  const { top } = useSafeAreaInsets()
  useEffect(() => hostTopToasts(setMessage), [])
  return (
    <View
      pointerEvents="none"
      accessibilityLiveRegion="polite"
      className="absolute right-4 left-4 z-50 items-center"
      style={{ top: top + 8 }}
    >
      {message === null ? null : (
        <View className="rounded-full border border-border bg-card px-4 py-2 shadow-md shadow-black/10">
          <AppText className="font-orvel-medium text-sm">{message}</AppText>
        </View>
      )}
    </View>
  )
}
