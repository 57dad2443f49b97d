import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import type { SymbolName } from "../theme/icons/symbolIcons"
import { SymbolView } from "../theme/icons/SymbolView"
import { AppText } from "../theme/text/AppText"
import { barTitleGrowth } from "../theme/topBar"

const TITLE_SIZE = 22

const TOOL = "h-9 w-9 items-center justify-center rounded-full bg-subtle active:opacity-65"

/** A round button at the right end of the header. */
export function TwoPaneActionButton({
  accessibilityLabel,
  icon,
  onPress
}: {
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  /** Left out where the button opens a menu: then the menu's trigger around it takes the press. */
  readonly onPress?: () => void
}) {
  const symbol = <SymbolView name={icon} size={18} tintColorClassName="accent-foreground" />
  return onPress === undefined ? (
    <View className={TOOL}>{symbol}</View>
  ) : (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={accessibilityLabel}
      hitSlop={4}
      onPress={onPress}
      className={TOOL}
    >
      {symbol}
    </Pressable>
  )
}

/** The header of a pane in a main tab. */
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
  /** True if nothing stands beside the pane. */
  readonly isAlone?: boolean | undefined
  /** Shown at the right end. */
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
