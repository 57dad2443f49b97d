import type { ReactNode } from "react"
import { View } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { AppText } from "../theme/text/AppText"
import { barTitleGrowth } from "./shellLayout"

const TITLE_SIZE = 22

/** Over a pane of a main tab. */
export function PaneTitleBar({
  children,
  isAlone = false,
  leading,
  subtitle,
  title
}: {
  readonly title: string
  readonly subtitle?: string | undefined
  readonly leading?: ReactNode
  /** Nothing stands beside the pane. */
  readonly isAlone?: boolean | undefined
  /** What stands at the right end. */
  readonly children?: ReactNode
}) {
  const { top } = useSafeAreaInsets()
  return (
    <View
      className={`bg-screen pb-3 pr-4 ${isAlone ? "pl-[22px]" : "pl-5"}`}
      style={{ paddingTop: top + 18 }}
    >
      <View className="h-11 flex-row items-center gap-2">
        {leading}
        <View className="min-w-0 flex-1 flex-row items-baseline gap-2">
          <AppText
            accessibilityRole="header"
            aria-level={1}
            numberOfLines={1}
            className="shrink font-orvel-semibold tracking-[-0.4px]"
            style={{ fontSize: TITLE_SIZE }}
            maxFontSizeMultiplier={barTitleGrowth(TITLE_SIZE)}
          >
            {title}
          </AppText>
          {subtitle !== undefined && (
            <AppText
              numberOfLines={1}
              className="font-orvel-medium text-foreground-muted"
              style={{ fontSize: TITLE_SIZE }}
              maxFontSizeMultiplier={barTitleGrowth(TITLE_SIZE)}
            >
              {subtitle}
            </AppText>
          )}
        </View>
        {children}
      </View>
    </View>
  )
}
