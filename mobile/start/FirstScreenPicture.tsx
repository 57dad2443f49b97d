import { type ReactNode, useState } from "react"
import { useWindowDimensions, View } from "react-native"
import { SafeAreaInsetsContext } from "react-native-safe-area-context"
import { requestMainTab } from "../frame/mainTabs"
import { PaneTitleBar, TwoPaneActionButton } from "../frame/PaneTitleBar"
import { PillButton } from "../frame/PillButton"
import { type RailLayout, resolveRailLayout } from "../frame/shellLayout"
import { TopBar } from "../frame/TopBar"
import { insetsAtStart } from "../platform/screen/safeArea"
import { GlassTabBar } from "../shell/bars/GlassTabBar"
import { LeftRail, RailUser } from "../shell/bars/LeftRail"
import { Look } from "../theme/appearance/Look"
import { GlassSurface } from "../theme/glass/GlassSurface"
import { localDateKey } from "../theme/time/calendarDate"
import { TOP_BAR, topBarSolidHeight } from "../theme/topBar"
import { PicturedWorkbench } from "../workbench/drawnFirst/PicturedWorkbench"
import { paneTitleOf } from "../workbench/drawnFirst/WorkbenchPage"
import { type FirstPicture, pressOnPicture } from "./firstPicture"

const nothing = () => {}
/** A tab that is pressed now is the open one once the app has loaded. */
const BAR = { selected: "workbench", onSelect: requestMainTab, onOpenSteward: nothing } as const

/** An empty line, where the text is not known yet. */
const NOT_KNOWN = "\u00a0"

const useRail = (): RailLayout | null => {
  const { height, width } = useWindowDimensions()
  return resolveRailLayout(width, height, insetsAtStart)
}

/** The bars as the app will draw them around the first page, in a window of this size. */
function Frame({
  children,
  initial,
  name,
  paneTitle,
  rail
}: {
  readonly initial: string
  readonly name: string
  readonly paneTitle: { readonly title: string; readonly subtitle: string }
  readonly rail: RailLayout | null
  readonly children: ReactNode
}) {
  if (rail !== null) {
    return (
      <View className="flex-1 bg-screen" style={{ paddingLeft: rail.railWidth }}>
        <PaneTitleBar {...paneTitle} isAlone>
          <TwoPaneActionButton accessibilityLabel="搜索" icon="magnifyingglass" />
          <TwoPaneActionButton accessibilityLabel="新建" icon="plus" />
        </PaneTitleBar>
        <View className="min-h-0 flex-1 gap-4 overflow-hidden px-[22px] pt-2">{children}</View>
        <LeftRail {...BAR} rail={rail}>
          <RailUser
            compact={rail.compact}
            initial={initial}
            name={name}
            status={NOT_KNOWN}
            onPress={nothing}
          />
        </LeftRail>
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

/** The first screen as it was, made of the same views. It stands until the app itself has drawn. */
export function FirstScreenPicture({ picture }: { readonly picture: FirstPicture }) {
  const rail = useRail()
  const [now] = useState(Date.now)
  const today = localDateKey(new Date(now))
  return (
    <SafeAreaInsetsContext value={insetsAtStart}>
      <Look chosen={picture.look} save={nothing}>
        <Frame
          initial={picture.initial}
          name={picture.name ?? NOT_KNOWN}
          rail={rail}
          paneTitle={paneTitleOf(today, today)}
        >
          <PicturedWorkbench isWide={rail !== null} now={now} picture={picture} onOpenCase={pressOnPicture} />
        </Frame>
      </Look>
    </SafeAreaInsetsContext>
  )
}
