import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { StackActions, useNavigation } from "@react-navigation/native"
import { type ReactNode, useEffect, useState } from "react"
import { useWindowDimensions, View } from "react-native"
import Animated, {
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
  withTiming
} from "react-native-reanimated"
import { dispatchToRoot } from "../../frame/navigation/rootNavigation"
import { ThreadBesideListContext } from "../../frame/navigation/selectedThread"
import { resolveThreadSelectionNavigationAction } from "../../frame/navigation/splitSelection"
import { PageWidthContext } from "../../frame/pageWidth"
import { AdaptiveWorkspaceContext } from "../../frame/workspace/adaptiveWorkspace"
import { WorkspaceContentWidthContext } from "../../frame/workspace/contentWidth"
import { type AuxiliaryPaneRole, deriveLayout } from "../../frame/workspace/paneGeometry"
import { useWorkspaceDrawer, WorkspaceDrawerContext } from "../../frame/workspace/workspaceDrawer"
import { outOfReach } from "../../platform/screen/outOfReach"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { openSettings } from "../../theme/views/openSettings"
import { useWindowHeight } from "../../theme/views/useWindowHeight"
import { useListOnScreen } from "../../thread-list/list/useListOnScreen"
import { AndroidHomeFabLayout } from "../../thread-list/sidebar/AndroidHomeFabLayout"
import {
  ThreadNavigationSidebar,
  type ThreadNavigationSidebarProps
} from "../../thread-list/sidebar/ThreadNavigationSidebar"
import { DuoPaneTransitionWorker } from "../DuoPaneTransitionWorker"
import { threadOfRoute } from "../navigation/duoPaneThread"
import { workspacePlace } from "../navigation/workspacePlace"
import type { WorkspaceProps } from "./AdaptiveWorkspaceLayout"
import { SidebarButton } from "./SidebarButton"
import { WorkspaceInspectorPane } from "./WorkspaceInspectorPane"
import { WORKSPACE_PANE_TIMING } from "./workspaceMotion"
import {
  arrangePanes,
  claimAuxiliary,
  closeInspector,
  FIRST_WISHES,
  hideSidebar,
  releaseAuxiliary,
  resizeAuxiliary,
  showAuxiliary,
  showSidebar,
  toggleAuxiliary,
  toggleSidebar
} from "./workspacePanes"

/** While the list is narrower than this, it fades in. */
const SIDEBAR_FADE_WIDTH = 80

const COMPUTERS = { screen: "SettingsContent", params: { screen: "SettingsEnvironments" } } as const

/** The conversations of all computers, and the way to a new task. */
function Sidebar(
  props: Pick<
    ThreadNavigationSidebarProps,
    "onSearchQueryChange" | "onSelectThread" | "searchQuery" | "width"
  >
) {
  const navigation = useNavigation()
  const { onSelectPendingTask } = useListOnScreen()
  return (
    <AndroidHomeFabLayout
      onStartNewTask={() => navigation.navigate("NewTaskSheet", { screen: "NewTask", params: undefined })}
    >
      <ThreadNavigationSidebar
        {...props}
        onSelectPendingTask={onSelectPendingTask}
        onOpenSettings={() => openSettings(navigation)}
        onOpenEnvironmentSettings={() => openSettings(navigation, COMPUTERS)}
      />
    </AndroidHomeFabLayout>
  )
}

interface Inspector {
  readonly claim: symbol
  readonly render: () => ReactNode
  /** False once the screen that filled the pane has let go of it, until the pane has closed. */
  readonly active: boolean
}

/** Functions that screens call from effects. They never change, or those effects would run again without need. */
const useClaims = () => {
  const [wishes, change] = useState(FIRST_WISHES)
  const [inspector, setInspector] = useState<Inspector | null>(null)
  const [claims] = useState(() => ({
    activateAuxiliaryPaneRole: (role: AuxiliaryPaneRole) => {
      const claim = Symbol(role)
      change(claimAuxiliary(role, claim))
      return () => change(releaseAuxiliary(claim))
    },
    registerWorkspaceInspector: (render: () => ReactNode) => {
      const claim = Symbol("inspector")
      setInspector({ claim, render, active: true })
      return () => setInspector((last) => (last?.claim === claim ? { ...last, active: false } : last))
    },
    // Another screen may have filled the pane while it closed.
    dropClosedInspector: () => setInspector((last) => (last?.active ? last : null))
  }))
  return { wishes, change, inspector, ...claims }
}

/**
 * A list on the left, the screens in the middle, and on the right what the screen in the middle shows beside itself. In a
 * window without room for that the screens are alone, and stay as they are when it changes.
 */
export default function SplitWorkspace({ children, ...stack }: WorkspaceProps) {
  const navigation = useNavigation()
  const { width: viewportWidth } = useWindowDimensions()
  const height = useWindowHeight()
  const layout = deriveLayout({ width: viewportWidth, height, insets: useSafeAreaInsets() })
  const { usesSplitView } = layout
  const { materialYouStyleLayoutActive } = useAppearancePreferences()
  const noDrawer = useWorkspaceDrawer()
  const { change, dropClosedInspector, inspector, wishes, ...claims } = useClaims()
  const [searchQuery, setSearchQuery] = useState("")
  const { overlayActive, params, pathname } = workspacePlace(stack.state)
  const { fileInspector, panes, role } = arrangePanes(wishes, { layout, pathname, viewportWidth })

  const isSuppressed = panes.primarySidebarSuppressedByAuxiliary
  const show = () => change(showSidebar(isSuppressed))
  const hide = () => change(hideSidebar)
  const toggle = () => change(toggleSidebar(isSuppressed))

  const listWidth = layout.listPaneWidth ?? 0
  const sidebarTarget = panes.primarySidebarVisible ? listWidth : 0
  const inspectorTarget =
    inspector?.active === true && panes.auxiliaryPaneVisible ? (panes.auxiliaryPaneWidth ?? 0) : 0
  const renderedSidebarWidth = useSharedValue(sidebarTarget)
  const renderedInspectorWidth = useSharedValue(inspectorTarget)
  useEffect(() => {
    renderedSidebarWidth.set(withTiming(sidebarTarget, WORKSPACE_PANE_TIMING))
  }, [renderedSidebarWidth, sidebarTarget])
  const sidebarFrame = useAnimatedStyle(() => ({
    width: renderedSidebarWidth.get(),
    opacity: Math.min(1, renderedSidebarWidth.get() / SIDEBAR_FADE_WIDTH)
  }))
  const pageWidth = usesSplitView ? Math.max(0, panes.contentPaneWidth - inspectorTarget) : null
  const contentWidth = useDerivedValue(() =>
    Math.max(0, viewportWidth - renderedSidebarWidth.get() - renderedInspectorWidth.get())
  )

  const shownThread = threadOfRoute(params)
  const selectThread = ({ environmentId, id }: ScopedThreadShell) => {
    const thread = { environmentId, threadId: id }
    const action = resolveThreadSelectionNavigationAction({ usesSplitView, pathname })
    const isShown = shownThread?.environmentId === environmentId && shownThread.threadId === id
    if (action === "set-params" && isShown && !overlayActive) return
    if (action !== "push") change(closeInspector)
    // Screens that lay over the last conversation are closed with it.
    if (action === "set-params") navigation.navigate("Thread", thread, { pop: true })
    else if (action === "replace" || overlayActive)
      dispatchToRoot(navigation, StackActions.replace("Thread", thread))
    else navigation.navigate("Thread", thread)
  }

  return (
    <AdaptiveWorkspaceContext
      value={{
        layout,
        panes,
        fileInspector,
        primarySidebarSearchQuery: searchQuery,
        ...claims,
        setPrimarySidebarSearchQuery: setSearchQuery,
        showAuxiliaryPane: (wanted) => change(showAuxiliary(wanted)),
        toggleAuxiliaryPane: () => change(toggleAuxiliary(role)),
        togglePrimarySidebar: toggle,
        setAuxiliaryPaneWidth: (width) => change(resizeAuxiliary(role, width))
      }}
    >
      <WorkspaceDrawerContext
        value={
          usesSplitView
            ? {
                ...noDrawer,
                available: true,
                isOpen: panes.primarySidebarVisible,
                open: show,
                close: hide,
                toggle
              }
            : noDrawer
        }
      >
        {!usesSplitView && <DuoPaneTransitionWorker {...stack} />}
        <View className="flex-1 flex-row">
          {usesSplitView && (
            <Animated.View className="overflow-hidden" style={sidebarFrame}>
              <View
                className="flex-1"
                style={{ width: listWidth }}
                {...outOfReach(!panes.primarySidebarVisible)}
              >
                <ThreadBesideListContext value={shownThread}>
                  <Sidebar
                    width={listWidth}
                    searchQuery={searchQuery}
                    onSearchQueryChange={setSearchQuery}
                    onSelectThread={selectThread}
                  />
                </ThreadBesideListContext>
              </View>
            </Animated.View>
          )}
          <View
            className={`min-w-0 flex-1 overflow-hidden ${materialYouStyleLayoutActive ? "bg-header" : "bg-screen"}`}
          >
            {/* The page is as wide as it will be in the end, so that the screens are laid out only once while the panes move. */}
            <View className="flex-1" style={pageWidth !== null && { width: pageWidth }}>
              <PageWidthContext value={pageWidth}>
                <WorkspaceContentWidthContext value={usesSplitView ? contentWidth : null}>
                  <SidebarButton routes={stack.state.routes}>{children}</SidebarButton>
                </WorkspaceContentWidthContext>
              </PageWidthContext>
            </View>
          </View>
          <WorkspaceInspectorPane
            panes={panes}
            active={inspector?.active ?? false}
            renderInspector={inspector?.render}
            renderedInspectorWidth={renderedInspectorWidth}
            setAuxiliaryPaneWidth={(width) => change(resizeAuxiliary(role, width))}
            onClosed={dropClosedInspector}
          />
        </View>
      </WorkspaceDrawerContext>
    </AdaptiveWorkspaceContext>
  )
}
