import { useAtomValue } from "@effect/atom-react/Hooks"
import { type NavigationProp, useIsFocused, useNavigation } from "@react-navigation/native"
import { type ComponentType, Suspense, useCallback, useEffect, useState } from "react"
import { Keyboard, View } from "react-native"
import { SafeAreaInsetsContext } from "react-native-safe-area-context"
import { refreshPreferredName } from "../account/preferredNameStore"
import { TabsCaptureAccessory } from "../frame/capture/CaptureSlots"
import { MainTabChromeContext, ShellRailContext } from "../frame/mainTabChrome"
import {
  INITIAL_MAIN_TAB,
  isMainTabKey,
  MAIN_TABS,
  recallSelectedMainTab,
  rememberSelectedMainTab,
  subscribeMainTabRequest
} from "../frame/mainTabs"
import { contentInsets } from "../frame/shellLayout"
import { useWindowPanes, useWindowRail } from "../frame/useShellLayout"
import { useConnectFirst } from "../pairing/connectFirst/useConnectFirst"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { firstPicture, takePress } from "../start/firstPicture"
import { useFirstPicture } from "../start/useFirstPicture"
import { useStewardNews } from "../steward/face/useStewardNews"
import type { MainTabKey } from "../theme/navigation/feature"
import { SelectedTabContext } from "../theme/navigation/useIsSeen"
import { useRouteText } from "../theme/navigation/useRouteText"
import { whyNotAllDatesAtom, workbenchSourcesAtom } from "../workbench/data/workbenchAtom"
import WorkbenchTab from "../workbench/screens/WorkbenchTab"
import { GlassTabBar } from "./bars/GlassTabBar"
import { LeftRail } from "./bars/LeftRail"
import { PersonalRow } from "./bars/PersonalRow"
import { SideStrip } from "./bars/SideStrip"
import { FEATURES } from "./features"
import { loadedScreen } from "./loadedScreen"
import { ScreenErrorBoundary } from "./ScreenErrorBoundary"

/** The tab on which the app opens. Its code is therefore part of the first bundle. */
function FirstTab() {
  const isAllKnown = useAtomValue(whyNotAllDatesAtom) === null
  useFirstPicture(useAtomValue(workbenchSourcesAtom), isAllKnown)
  return <WorkbenchTab />
}

const ChatsDrawer = loadedScreen(() => import("./ChatsDrawer"), { draw: () => null })
const ConnectFirstScreen = loadedScreen(() => import("../pairing/connectFirst/ConnectFirstScreen"))

const loadedTab = (key: MainTabKey): ComponentType =>
  loadedScreen(FEATURES.flatMap(({ tabs }) => tabs?.[key] ?? [])[0]!)

const CONTENT: Readonly<Record<MainTabKey, ComponentType>> = {
  workbench: FirstTab,
  cases: loadedTab("cases"),
  chats: loadedScreen(() => import("./ChatsTab")),
  tools: loadedTab("tools")
}

/**
 * Opens the case that was pressed on the first picture, before the app could open it. It waits a moment for the tabs,
 * to which the way back leads.
 */
const useEarlyPress = () => {
  const navigation = useNavigation()
  useEffect(() => {
    const timer = setTimeout(() => {
      const pressed = takePress()
      if (pressed !== null) navigation.navigate("CaseThreads", pressed)
    }, 50)
    return () => clearTimeout(timer)
  }, [navigation])
}

/**
 * The open tab stands in the address, so that it is still open after a reload. An address that names none, or one that is
 * unknown, leaves the tab that is open.
 */
const useSelectedTab = () => {
  const navigation = useNavigation<NavigationProp<ReactNavigation.RootParamList, "MainTabs">>()
  const asked = useRouteText("MainTabs")("tab")
  const [selected, setSelected] = useState(() => recallSelectedMainTab() ?? INITIAL_MAIN_TAB)
  if (isMainTabKey(asked) && asked !== selected) setSelected(asked)
  const select = useCallback(
    (tab: MainTabKey) => {
      // Below another screen, the tab changes without leaving that screen.
      if (!navigation.isFocused()) return navigation.setParams({ tab })
      // Android leaves the keyboard open when its field is hidden, and the next tap would only close it.
      Keyboard.dismiss()
      navigation.navigate("MainTabs", { tab }, { merge: true })
    },
    [navigation]
  )
  useEffect(() => subscribeMainTabRequest(select), [select])
  useEffect(() => {
    rememberSelectedMainTab(selected)
    if (selected !== INITIAL_MAIN_TAB) firstPicture.lift()
  }, [selected])
  return [selected, select] as const
}

function TabContent({ isSelected, tab }: { readonly tab: MainTabKey; readonly isSelected: boolean }) {
  const Content = CONTENT[tab]
  return (
    <View className="flex-1" style={{ display: isSelected ? "flex" : "none" }}>
      <SelectedTabContext value={isSelected}>
        <ScreenErrorBoundary>
          <Suspense fallback={<View className="flex-1 bg-screen" />}>
            <Content />
          </Suspense>
        </ScreenErrorBoundary>
      </SelectedTabContext>
    </View>
  )
}

/** Each tab is drawn when it is first opened, and stays as it was left. */
function Tabs({ selected }: { readonly selected: MainTabKey }) {
  const [opened, setOpened] = useState<ReadonlyArray<MainTabKey>>([selected])
  if (!opened.includes(selected)) setOpened([...opened, selected])
  return MAIN_TABS.filter(({ key }) => opened.includes(key)).map(({ key }) => (
    <TabContent key={key} tab={key} isSelected={key === selected} />
  ))
}

/** The app's home: four tabs in the frame that the window has room for. */
function MainTabs() {
  const navigation = useNavigation()
  const insets = useSafeAreaInsets()
  const [selected, select] = useSelectedTab()
  useEarlyPress()
  useEffect(() => void refreshPreferredName(), [])

  const rail = useWindowRail()
  // The drawer was opened for one tab and one number of panes. With any other it is closed.
  const frame = `${selected} ${useWindowPanes()}`
  const [drawer, setDrawer] = useState({ frame, isOpen: false })
  if (drawer.frame !== frame) setDrawer({ frame, isOpen: false })
  const [searchVersion, setSearchVersion] = useState(0)
  const [CaseMoreMenu, setMenu] = useState<ComponentType | null>(null)
  const setCaseMoreMenu = useCallback((menu: ComponentType | null) => setMenu(() => menu), [])
  const bar = {
    selected,
    onSelect: select,
    onOpenSteward: () => navigation.navigate("Steward"),
    stewardNews: useStewardNews({ active: useIsFocused() })
  }
  const chrome = {
    onSearch: () => {
      select("cases")
      setSearchVersion((version) => version + 1)
    },
    searchVersion,
    onOpenSidebar: () => setDrawer((now) => ({ ...now, isOpen: true })),
    CaseMoreMenu,
    setCaseMoreMenu
  }
  return (
    <View className="flex-1 bg-screen">
      <MainTabChromeContext value={chrome}>
        <ShellRailContext value={rail}>
          {/* While the drawer is open, screen readers read nothing else. */}
          <View aria-hidden={drawer.isOpen} className="flex-1">
            <SafeAreaInsetsContext value={contentInsets(insets, rail)}>
              <Tabs selected={selected} />
              <GlassTabBar {...bar} />
              <TabsCaptureAccessory isOnChats={selected === "chats"} />
            </SafeAreaInsetsContext>
            {rail ? (
              <LeftRail {...bar} rail={rail}>
                <PersonalRow compact={rail.compact} />
              </LeftRail>
            ) : (
              <SideStrip {...bar} />
            )}
          </View>
          {drawer.isOpen && (
            <Suspense>
              <ChatsDrawer onClose={() => setDrawer((now) => ({ ...now, isOpen: false }))} />
            </Suspense>
          )}
        </ShellRailContext>
      </MainTabChromeContext>
    </View>
  )
}

/** All work lies on a computer, so a user without one is asked to pair it first. */
export default function MainTabsRouteScreen() {
  const { phoneLabel, skip, visible } = useConnectFirst()
  if (!visible) return <MainTabs />
  return (
    <Suspense>
      <ConnectFirstScreen phoneLabel={phoneLabel} onSkip={skip} />
    </Suspense>
  )
}
