import { useWindowDimensions, View } from "react-native"
import { useMainTabChrome } from "../../frame/mainTabChrome"
import { MAIN_TABS } from "../../frame/mainTabs"
import { PillButton } from "../../frame/PillButton"
import { PlusMenu } from "../../frame/PlusMenu"
import { resolveShellLayout } from "../../frame/shellLayout"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { StewardButton } from "../../steward/face/StewardButton"
import { GlassSurface } from "../../theme/glass/GlassSurface"
import { useWindowHeight } from "../../theme/views/useWindowHeight"
import { type TabBarProps, TabItems } from "./TabItems"

const TAB_HEIGHT = 54
/** The height of everything in the strip but its four tabs. */
const OTHERS_HEIGHT = 196

/** The main tabs in the broad margin that a phone on its side leaves beside its camera. */
export function SideStrip({ onOpenSteward, onSelect, selected, stewardNews }: TabBarProps) {
  const { width } = useWindowDimensions()
  const height = useWindowHeight()
  const insets = useSafeAreaInsets()
  const { CaseMoreMenu, onOpenSidebar, onSearch } = useMainTabChrome()
  const layout = resolveShellLayout(width, insets)
  if (layout.mode === "bottom-bar") return null
  const isChats = selected === "chats"
  const hasCaseBeside = selected === "cases" && layout.panes === "two"
  // A phone on its side is too low for tabs of full height.
  const tabHeight = Math.min(
    TAB_HEIGHT,
    Math.floor((height - insets.bottom - OTHERS_HEIGHT) / MAIN_TABS.length)
  )
  const free = height - insets.bottom - OTHERS_HEIGHT - MAIN_TABS.length * tabHeight
  return (
    <View
      pointerEvents="box-none"
      className="absolute inset-y-0 items-center justify-between"
      style={{
        [layout.edge]: 0,
        width: layout.stripWidth,
        paddingTop: 8 + Math.min(160, free),
        paddingBottom: insets.bottom + 12
      }}
    >
      {hasCaseBeside && CaseMoreMenu === null ? (
        // No case is chosen yet. An empty view keeps the tabs at the foot of the strip.
        <View />
      ) : (
        <GlassSurface style={{ borderRadius: 24 }}>
          {/* The list of cases then has the tools of the tab in its header. */}
          {hasCaseBeside && CaseMoreMenu && <CaseMoreMenu />}
          {!isChats && !hasCaseBeside && (
            <PillButton accessibilityLabel="搜索" icon="magnifyingglass" onPress={onSearch} />
          )}
          {/* Beside another pane, the conversations are a list with a search of its own. */}
          {isChats && layout.panes === "single" && (
            <PillButton accessibilityLabel="打开侧栏" icon="sidebar.right" onPress={onOpenSidebar} />
          )}
          {!hasCaseBeside && <PlusMenu />}
        </GlassSurface>
      )}
      <View className="items-center gap-3">
        <GlassSurface accessibilityRole="tablist" className="p-1" style={{ width: 60, borderRadius: 30 }}>
          <TabItems
            selected={selected}
            onSelect={onSelect}
            iconSize={22}
            labelSize={11}
            height={tabHeight}
            className="rounded-[26px]"
          />
        </GlassSurface>
        <StewardButton size={60} testID="main-tab-steward" news={stewardNews} onPress={onOpenSteward} />
      </View>
    </View>
  )
}
