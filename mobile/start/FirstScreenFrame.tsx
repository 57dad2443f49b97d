import type { ReactNode } from "react"
import { useWindowDimensions, View } from "react-native"
import { PaneTitleBar } from "../frame/PaneTitleBar"
import { PillButton } from "../frame/PillButton"
import { resolveRailLayout, TOP_BAR, topBarSolidHeight, twoPaneLeftWidth } from "../frame/shellLayout"
import { TopBar } from "../frame/TopBar"
import { GlassTabBar } from "../shell/bars/GlassTabBar"
import { LeftRail } from "../shell/bars/LeftRail"
import { GlassSurface } from "../theme/glass/GlassSurface"

const nothing = () => {}
const BAR = { selected: "chats", onSelect: nothing, onOpenSteward: nothing } as const

/** The bars as the app will draw them around the first rows, in a window of this size. */
export function FirstScreenFrame({
  children,
  initial
}: {
  readonly initial: string
  readonly children: ReactNode
}) {
  const { height, width } = useWindowDimensions()
  const rail = resolveRailLayout(width, height, { left: 0, right: 0 })
  if (rail !== null) {
    return (
      <View className="flex-1 bg-screen" style={{ paddingLeft: rail.railWidth }}>
        <View
          className="flex-1 overflow-hidden border-r border-border-subtle"
          style={{ maxWidth: twoPaneLeftWidth(rail) }}
        >
          <PaneTitleBar title="会话" />
          <View className="min-h-0 flex-1 overflow-hidden">{children}</View>
        </View>
        <LeftRail {...BAR} rail={rail} />
      </View>
    )
  }
  return (
    <View className="flex-1 bg-screen" style={{ paddingTop: topBarSolidHeight(0) }}>
      <View className="w-full flex-1 self-center overflow-hidden" style={{ maxWidth: TOP_BAR.maxPageWidth }}>
        {children}
      </View>
      <TopBar initial={initial} title="会话" onOpenSettings={nothing}>
        <GlassSurface className="flex-row" style={{ borderRadius: 22 }}>
          <PillButton accessibilityLabel="打开侧栏" icon="sidebar.right" />
          <PillButton accessibilityLabel="新建" icon="plus" />
        </GlassSurface>
      </TopBar>
      <GlassTabBar {...BAR} />
    </View>
  )
}
