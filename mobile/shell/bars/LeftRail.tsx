import type { ReactNode } from "react"
import { Pressable, View } from "react-native"
import { MAIN_TABS, stewardButtonLabel } from "../../frame/mainTabs"
import type { RailLayout } from "../../frame/shellLayout"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { OrvelWordmark } from "../../theme/brand/OrvelWordmark"
import { VeskoraWordmark } from "../../theme/brand/VeskoraWordmark"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import type { TabBarProps } from "./TabItems"

const RAIL_ITEM = "items-center rounded-[11px] active:opacity-70"
const FULL_RAIL_ITEM = "flex-row gap-[11px] px-3"
const COMPACT_RAIL_ITEM = "w-[62px] justify-center gap-[3px]"

const RailLabel = ({
  children,
  compact,
  isBold = false
}: {
  children: string
  compact: boolean
  isBold?: boolean
}) => (
  <AppText
    allowFontScaling={false}
    numberOfLines={1}
    className={isBold ? "font-orvel-bold" : "font-orvel-medium"}
    style={{ fontSize: compact ? 11 : 15 }}
  >
    {children}
  </AppText>
)

/** The user's avatar and name, and the state of the computers, at the foot of the rail. */
export function RailUser({
  compact,
  initial,
  name,
  onPress,
  status
}: {
  readonly compact: boolean
  readonly initial: string
  readonly name: string
  readonly status: string
  readonly onPress: () => void
}) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${name}，${status}`}
      onPress={onPress}
      className={joinClasses(
        RAIL_ITEM,
        compact
          ? `${COMPACT_RAIL_ITEM} h-[52px]`
          : `${FULL_RAIL_ITEM} h-[60px] rounded-none border-t border-border-subtle pt-2`
      )}
    >
      <View className="h-[30px] w-[30px] items-center justify-center rounded-full bg-foreground">
        <AppText allowFontScaling={false} className="font-orvel-bold text-screen" style={{ fontSize: 13 }}>
          {initial}
        </AppText>
      </View>
      {!compact && (
        <View className="min-w-0 flex-1">
          <RailLabel compact={false}>{name}</RailLabel>
          <AppText
            allowFontScaling={false}
            numberOfLines={1}
            className="text-foreground-muted"
            style={{ fontSize: 11 }}
          >
            {status}
          </AppText>
        </View>
      )}
    </Pressable>
  )
}

/** The main tabs along the left edge of a tablet or a wide window. */
export function LeftRail({
  children,
  onOpenSteward,
  onSelect,
  rail: { compact, railWidth },
  selected,
  stewardNews
}: TabBarProps & {
  readonly rail: RailLayout
  /** Shown at the foot of the rail. */
  readonly children?: ReactNode
}) {
  const { bottom, left, top } = useSafeAreaInsets()
  const padding = compact ? 8 : 12
  return (
    <View
      className={joinClasses("absolute inset-y-0 left-0 gap-0.5 bg-subtle", compact && "items-center")}
      style={{
        width: railWidth + left,
        paddingTop: top + 22,
        paddingBottom: Math.max(bottom, 14),
        paddingLeft: left + padding,
        paddingRight: padding
      }}
    >
      {!compact && (
        <View
          accessible
          accessibilityRole="image"
          accessibilityLabel="梧岚"
          className="flex-row items-center gap-2 px-2.5 pb-4 pt-1.5"
        >
          <OrvelWordmark height={24} colorClassName="accent-foreground" />
          <VeskoraWordmark height={17} />
        </View>
      )}
      <View accessibilityRole="tablist" className="gap-0.5">
        {MAIN_TABS.map(({ key, symbol, title }) => (
          <Pressable
            key={key}
            accessibilityRole="tab"
            accessibilityLabel={title}
            aria-selected={key === selected}
            testID={`main-tab-${key}`}
            onPress={() => onSelect(key)}
            className={joinClasses(
              RAIL_ITEM,
              compact ? `${COMPACT_RAIL_ITEM} h-14` : `${FULL_RAIL_ITEM} h-11`,
              key === selected && "bg-screen shadow-sm"
            )}
          >
            <SymbolView name={symbol} size={20} tintColorClassName="accent-foreground" />
            <RailLabel compact={compact} isBold={key === selected}>
              {title}
            </RailLabel>
          </Pressable>
        ))}
      </View>
      <View className="flex-1" />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={stewardButtonLabel(stewardNews?.waiting)}
        testID="main-tab-steward"
        onPress={onOpenSteward}
        className={joinClasses(
          RAIL_ITEM,
          compact ? `${COMPACT_RAIL_ITEM} h-[60px]` : `${FULL_RAIL_ITEM} h-[52px]`
        )}
      >
        <View
          className="items-center justify-center rounded-full bg-foreground"
          style={{ width: compact ? 34 : 30, height: compact ? 34 : 30 }}
        >
          <OrvelWordmark height={compact ? 20 : 18} colorClassName="accent-screen" />
          {/* The badge is moved outwards, because it would cover the mark, which is smaller here than on a phone. */}
          <View className="pointer-events-none absolute -inset-x-1 -inset-y-2">{stewardNews?.badge}</View>
        </View>
        <RailLabel compact={compact}>{compact ? "助理" : "律师助理"}</RailLabel>
      </Pressable>
      {children}
    </View>
  )
}
