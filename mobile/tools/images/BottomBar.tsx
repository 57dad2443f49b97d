import type { ReactNode } from "react"
import { View } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { READING_WIDTH } from "../../theme/views/Screen"

/** What the screen is there for, always in reach. */
export function BottomBar({ children }: { readonly children: ReactNode }) {
  const { bottom } = useSafeAreaInsets()
  return (
    <View
      className="border-t border-border-subtle bg-screen px-4 pt-3"
      style={{ paddingBottom: Math.max(bottom, 12) }}
    >
      <View className={`${READING_WIDTH} gap-2`}>{children}</View>
    </View>
  )
}
