import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { AppText } from "../theme/text/AppText"
import { barTitleGrowth, TOP_BAR, topBarSolidHeight, topBarTopInset } from "../theme/topBar"

/** The user's initial, which leads to the settings. */
export function Avatar({
  initial,
  size,
  onPress
}: {
  readonly initial: string
  readonly size: number
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="我的"
      hitSlop={6}
      onPress={onPress}
      className="items-center justify-center rounded-full bg-foreground active:opacity-70"
      style={{ width: size, height: size }}
    >
      <AppText
        allowFontScaling={false}
        className="font-orvel-semibold text-screen"
        style={{ fontSize: size * 0.42 }}
      >
        {initial}
      </AppText>
    </Pressable>
  )
}

/** A bar that lies over the top of a page. Touches beside its buttons reach the page. */
export function FloatingBar({
  children,
  tail
}: {
  /** Shown below the bar's edge. */
  readonly tail?: ReactNode
  readonly children: ReactNode
}) {
  const { left, right, top } = useSafeAreaInsets()
  return (
    <View pointerEvents="box-none" className="absolute inset-x-0 top-0 z-10">
      <View className="absolute inset-x-0 top-0 bg-screen" style={{ height: topBarSolidHeight(top) }} />
      {tail}
      <View
        pointerEvents="box-none"
        style={{
          paddingTop: topBarTopInset(top),
          paddingLeft: TOP_BAR.sidePadding + left,
          paddingRight: TOP_BAR.sidePadding + right
        }}
      >
        <View
          className="h-11 w-full flex-row items-center gap-2 self-center"
          style={{ maxWidth: TOP_BAR.maxContentWidth }}
        >
          {children}
        </View>
      </View>
    </View>
  )
}

const TITLE_SIZE = 28

/** The bar over the page of a main tab. */
export function TopBar({
  children,
  initial,
  onOpenSettings,
  tail,
  title
}: {
  readonly initial: string
  readonly title: string
  readonly onOpenSettings: () => void
  readonly tail?: ReactNode
  /** Shown at the right end. */
  readonly children?: ReactNode
}) {
  return (
    <FloatingBar tail={tail}>
      <Avatar initial={initial} size={38} onPress={onOpenSettings} />
      <AppText
        accessibilityRole="header"
        aria-level={1}
        numberOfLines={1}
        className="min-w-0 flex-1 font-orvel-semibold tracking-[-0.4px]"
        style={{ fontSize: TITLE_SIZE }}
        maxFontSizeMultiplier={barTitleGrowth(TITLE_SIZE)}
      >
        {title}
      </AppText>
      {children}
    </FloatingBar>
  )
}
