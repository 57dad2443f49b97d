import { Pressable } from "react-native"
import { MAIN_TABS } from "../../frame/mainTabs"
import type { StewardNews } from "../../steward/face/StewardButton"
import { SymbolView } from "../../theme/icons/SymbolView"
import { joinClasses } from "../../theme/joinClasses"
import type { MainTabKey } from "../../theme/navigation/feature"
import { AppText } from "../../theme/text/AppText"

/** What each bar of the main tabs is given. */
export interface TabBarProps {
  readonly selected: MainTabKey
  readonly onSelect: (key: MainTabKey) => void
  readonly onOpenSteward: () => void
  readonly stewardNews?: StewardNews | undefined
}

interface TabLook {
  readonly iconSize: number
  readonly labelSize: number
  readonly height: number
  readonly className: string
}

/** A tab with its name below its icon. */
function TabItem({
  className,
  height,
  iconSize,
  isSelected,
  labelSize,
  onSelect,
  tab
}: TabLook & {
  readonly tab: (typeof MAIN_TABS)[number]
  readonly isSelected: boolean
  readonly onSelect: (key: MainTabKey) => void
}) {
  return (
    <Pressable
      accessibilityRole="tab"
      accessibilityLabel={tab.title}
      aria-selected={isSelected}
      testID={`main-tab-${tab.key}`}
      onPress={() => onSelect(tab.key)}
      style={{ height }}
      className={joinClasses(
        "items-center justify-center gap-0.5 active:opacity-70",
        isSelected && "bg-subtle-strong",
        className
      )}
    >
      <SymbolView
        name={tab.symbol}
        size={iconSize}
        tintColorClassName={isSelected ? "accent-foreground" : "accent-foreground-muted"}
      />
      <AppText
        allowFontScaling={false}
        className={joinClasses(
          "font-orvel-medium text-foreground-muted",
          isSelected && "font-orvel-semibold text-foreground"
        )}
        style={{ fontSize: labelSize, lineHeight: labelSize * 1.3 }}
      >
        {tab.title}
      </AppText>
    </Pressable>
  )
}

export const TabItems = ({
  onSelect,
  selected,
  ...look
}: TabLook & Pick<TabBarProps, "onSelect" | "selected">) =>
  MAIN_TABS.map((tab) => (
    <TabItem key={tab.key} {...look} tab={tab} isSelected={tab.key === selected} onSelect={onSelect} />
  ))
