import { useNavigation } from "@react-navigation/native"
import { Pressable, View } from "react-native"
import { displayGreetingName } from "../../account/preferredName"
import { usePreferredName } from "../../account/preferredNameStore"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { MAIN_TABS, STEWARD_BUTTON } from "../../frame/mainTabs"
import { useInitial } from "../../frame/MainTabTopBar"
import { railComputerStatus } from "../../frame/railComputerStatus"
import type { RailLayout } from "../../frame/shellLayout"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { OrvelWordmark } from "../../theme/brand/OrvelWordmark"
import { VeskoraWordmark } from "../../theme/brand/VeskoraWordmark"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { openSettings } from "../../theme/views/openSettings"
import type { TabBarProps } from "./TabItem"

const ITEM = "items-center rounded-[11px] active:opacity-70"
const FULL = "flex-row gap-[11px] px-3"
const COMPACT = "w-[62px] justify-center gap-[3px]"

const Label = ({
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

/** Who is signed in and whether the office answers; leads to the settings. */
function PersonalRow({ compact }: { readonly compact: boolean }) {
  const navigation = useNavigation()
  const name = displayGreetingName(usePreferredName()) ?? "我的"
  const initial = useInitial()
  const status = railComputerStatus(useTabEnvironments())
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`${name}，${status}`}
      onPress={() => openSettings(navigation)}
      className={joinClasses(
        ITEM,
        compact ? `${COMPACT} h-[52px]` : `${FULL} h-[60px] rounded-none border-t border-border-subtle pt-2`
      )}
    >
      <View className="h-[30px] w-[30px] items-center justify-center rounded-full bg-foreground">
        <AppText allowFontScaling={false} className="font-orvel-bold text-screen" style={{ fontSize: 13 }}>
          {initial}
        </AppText>
      </View>
      {!compact && (
        <View className="min-w-0 flex-1">
          <Label compact={false}>{name}</Label>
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

/** Along the left edge of a tablet or a wide window. */
export function LeftRail({
  onOpenSteward,
  onSelect,
  rail: { compact, railWidth },
  selected
}: TabBarProps & { readonly rail: RailLayout }) {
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
        <View accessible accessibilityLabel="梧岚" className="flex-row items-center gap-2 px-2.5 pb-4 pt-1.5">
          <OrvelWordmark height={24} colorClassName="accent-foreground" />
          <VeskoraWordmark height={17} />
        </View>
      )}
      <View accessibilityRole="tablist" className="gap-0.5">
        {MAIN_TABS.map(({ accessibilityLabel, key, symbol, title }) => (
          <Pressable
            key={key}
            accessibilityRole="tab"
            accessibilityLabel={accessibilityLabel}
            aria-selected={key === selected}
            testID={`main-tab-${key}`}
            onPress={() => onSelect(key)}
            className={joinClasses(
              ITEM,
              compact ? `${COMPACT} h-14` : `${FULL} h-11`,
              key === selected && "bg-screen shadow-sm"
            )}
          >
            <SymbolView name={symbol} size={20} tintColorClassName="accent-foreground" />
            <Label compact={compact} isBold={key === selected}>
              {title}
            </Label>
          </Pressable>
        ))}
      </View>
      <View className="flex-1" />
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={STEWARD_BUTTON.accessibilityLabel}
        testID="main-tab-steward"
        onPress={onOpenSteward}
        className={joinClasses(ITEM, compact ? `${COMPACT} h-[60px]` : `${FULL} h-[52px]`)}
      >
        <View
          className="items-center justify-center rounded-full bg-foreground"
          style={{ width: compact ? 34 : 30, height: compact ? 34 : 30 }}
        >
          <OrvelWordmark height={compact ? 20 : 18} colorClassName="accent-screen" />
        </View>
        <Label compact={compact}>{compact ? "助理" : "律师助理"}</Label>
      </Pressable>
      <PersonalRow compact={compact} />
    </View>
  )
}
