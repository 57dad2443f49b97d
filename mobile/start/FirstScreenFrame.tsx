import type { ReactNode } from "react"
import { useWindowDimensions, View } from "react-native"
import { requestMainTab } from "../frame/mainTabs"
import { PaneTitleBar } from "../frame/PaneTitleBar"
import { PillButton } from "../frame/PillButton"
import { type RailLayout, resolveRailLayout, TOP_BAR, topBarSolidHeight } from "../frame/shellLayout"
import { TopBar } from "../frame/TopBar"
import { insetsAtStart } from "../platform/screen/safeArea"
import { GlassTabBar } from "../shell/bars/GlassTabBar"
import { LeftRail } from "../shell/bars/LeftRail"
import { GlassSurface } from "../theme/glass/GlassSurface"

const nothing = () => {}
/** A tab that is pressed now is the open one once the app has loaded. */
const BAR = { selected: "workbench", onSelect: requestMainTab, onOpenSteward: nothing } as const

export const useFirstRail = (): RailLayout | null => {
  const { height, width } = useWindowDimensions()
  return resolveRailLayout(width, height, insetsAtStart)
}

/** The bars as the app will draw them around the first page, in a window of this size. */
export function FirstScreenFrame({
  children,
  initial,
  paneTitle,
  rail
}: {
  readonly initial: string
  readonly paneTitle: { readonly title: string; readonly subtitle: string }
  readonly rail: RailLayout | null
  readonly children: ReactNode
}) {
  if (rail !== null) {
    return (
      <View className="flex-1 bg-screen" style={{ paddingLeft: rail.railWidth }}>
        <PaneTitleBar {...paneTitle} isAlone />
        <View className="min-h-0 flex-1 gap-4 overflow-hidden px-[22px] pt-2">{children}</View>
        <LeftRail {...BAR} rail={rail} />
      </View>
    )
  }
  return (
    <View className="flex-1 bg-screen" style={{ paddingTop: topBarSolidHeight(insetsAtStart.top) }}>
      <View
        className="w-full flex-1 gap-4 self-center overflow-hidden px-4 pt-2"
        style={{ maxWidth: TOP_BAR.maxPageWidth }}
      >
        {children}
      </View>
      <TopBar initial={initial} title="工作台" onOpenSettings={nothing}>
        <GlassSurface className="flex-row" style={{ borderRadius: 22 }}>
          <PillButton accessibilityLabel="搜索" icon="magnifyingglass" />
          <PillButton accessibilityLabel="新建" icon="plus" />
        </GlassSurface>
      </TopBar>
      <GlassTabBar {...BAR} />
    </View>
  )
}
