import { Pressable, View } from "react-native"
import { joinClasses } from "../../../theme/joinClasses"
import { AppText } from "../../../theme/text/AppText"
import type { CaseDetailTab } from "../../rules/caseTabs"

interface CaseSubTab {
  readonly tab: CaseDetailTab
  readonly label: string
  /** Left out while it is not known. */
  readonly count?: number | undefined
}

/** The parts of a case, of which one is shown. */
export function CaseSubTabs({
  activeTab,
  onSelectTab,
  tabs
}: {
  readonly tabs: ReadonlyArray<CaseSubTab>
  readonly activeTab: CaseDetailTab
  readonly onSelectTab: (tab: CaseDetailTab) => void
}) {
  return (
    <View accessibilityRole="tablist" className="mx-4 my-3 flex-row rounded-full bg-subtle p-1">
      {tabs.map(({ count, label, tab }) => {
        const isActive = tab === activeTab
        return (
          <Pressable
            key={tab}
            accessibilityRole="tab"
            accessibilityLabel={count === undefined ? label : `${label} ${count}`}
            aria-selected={isActive}
            onPress={() => onSelectTab(tab)}
            className={joinClasses(
              "min-h-11 min-w-0 flex-1 flex-row items-center justify-center gap-1.5 rounded-full px-1",
              isActive && "bg-card"
            )}
          >
            <AppText
              numberOfLines={1}
              className={joinClasses(
                "shrink text-sm",
                isActive ? "font-orvel-bold" : "font-orvel-medium text-foreground-muted"
              )}
            >
              {label}
            </AppText>
            {count !== undefined && (
              <AppText className="text-sm tabular-nums text-foreground-muted">{count}</AppText>
            )}
          </Pressable>
        )
      })}
    </View>
  )
}
