import type { ReactNode } from "react"
import { View } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { AppText } from "../../theme/text/AppText"
import { READING_WIDTH } from "../../theme/views/Screen"

interface BottomBarProps {
  /** The buttons, side by side. */
  readonly children?: ReactNode
  readonly above?: ReactNode
  readonly note?: string | undefined
}

/** The screen's main buttons, always within reach. Give it to a `Screen` as its `foot`. */
export function BottomBar({ above, children, note }: BottomBarProps) {
  const { bottom } = useSafeAreaInsets()
  return (
    <View
      className="border-t border-border-subtle bg-screen px-4 pt-3"
      style={{ paddingBottom: Math.max(bottom, 12) }}
    >
      <View className={`${READING_WIDTH} gap-2.5`}>
        {above}
        {children !== undefined && <View className="flex-row gap-2.5">{children}</View>}
        {note !== undefined && (
          <AppText className="text-center text-xs text-foreground-muted">{note}</AppText>
        )}
      </View>
    </View>
  )
}
