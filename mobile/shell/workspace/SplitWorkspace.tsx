import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { StackActions, useNavigation } from "@react-navigation/native"
import { type ReactNode, useEffect, useState } from "react"
import { useWindowDimensions, View } from "react-native"
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from "react-native-reanimated"
import { dispatchToRoot } from "../../frame/navigation/rootNavigation"
import { ThreadBesideListContext } from "../../frame/navigation/selectedThread"
import { resolveThreadSelectionNavigationAction } from "../../frame/navigation/splitSelection"
import { AdaptiveWorkspaceContext } from "../../frame/workspace/adaptiveWorkspace"
import type { AuxiliaryPaneRole, WorkspaceLayout } from "../../frame/workspace/paneGeometry"
import { NO_WORKSPACE_DRAWER, WorkspaceDrawerContext } from "../../frame/workspace/workspaceDrawer"
import { outOfReach } from "../../platform/screen/outOfReach"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { openSettings } from "../../theme/views/openSettings"
import { useListOnScreen } from "../../thread-list/list/useListOnScreen"
import {
  ThreadNavigationSidebar,
  type ThreadNavigationSidebarProps
} from "../../thread-list/sidebar/ThreadNavigationSidebar"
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

/** The list fades in while it is as narrow as this. */
const SIDEBAR_FADE_WIDTH = 80

type ThreadName = Pick<ScopedThreadShell, "environmentId" | "id">

interface WorkspaceSidebarProps extends Pick<
  ThreadNavigationSidebarProps,
  "onSearchQueryChange" | "searchQuery" | "width"
> {
  readonly selectedThread: { readonly environmentId: string; readonly threadId: string } | null
  readonly onSelectThread: (thread: ThreadName) => void
}

export interface SplitWorkspaceProps {
  readonly layout: WorkspaceLayout
  /** Of the screen in the middle. */
  readonly pathname: string
  /** In place of the conversations. */
  readonly renderSidebar?: ((props: WorkspaceSidebarProps) => ReactNode) | undefined
  readonly children: ReactNode
}

/** The conversations; the one in the middle is marked. */
function Conversations({ onSelectThread, selectedThread, ...sidebar }: WorkspaceSidebarProps) {
  const navigation = useNavigation()
  const selected = selectedThread && {
    environmentId: EnvironmentId.make(selectedThread.environmentId),
    threadId: ThreadId.make(selectedThread.threadId)
  }
  return (
    <ThreadBesideListContext value={selected}>
      <ThreadNavigationSidebar
        {...sidebar}
        onSelectThread={onSelectThread}
        onSelectPendingTask={useListOnScreen().onSelectPendingTask}
        onOpenSettings={() => openSettings(navigation)}
        onOpenEnvironmentSettings={() =>
          openSettings(navigation, {
            screen: "SettingsContent",
            params: { screen: "SettingsEnvironments" }
          })
        }
      />
    </ThreadBesideListContext>
  )
}

const conversations = (props: WorkspaceSidebarProps) => <Conversations {...props} />

interface Inspector {
  readonly claim: symbol
  readonly render: () => ReactNode
  /** False once its screen has let go of it, until the pane has closed. */
  readonly active: boolean
}

/** What screens call from effects, which must not run again because something else here has changed. */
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
    // Another screen may have filled it while it closed.
    dropClosedInspector: () => setInspector((last) => (last?.active ? last : null))
  }))
  return { wishes, change, inspector, ...claims }
}

const shownThread = (pathname: string) => {
  const [, environmentId, threadId] = /^\/threads\/([^/]+)\/([^/]+)/.exec(pathname) ?? []
  return environmentId === undefined || threadId === undefined ? null : { environmentId, threadId }
}

/** A list on the left, the screens in the middle, and on the right what the screen in the middle shows beside itself. */
export default function SplitWorkspace({
  children,
  layout,
  pathname,
  renderSidebar = conversations
}: SplitWorkspaceProps) {
  const navigation = useNavigation()
  const { width: viewportWidth } = useWindowDimensions()
  const { materialYouStyleLayoutActive } = useAppearancePreferences()
  const { change, dropClosedInspector, inspector, wishes, ...claims } = useClaims()
  const [searchQuery, setSearchQuery] = useState("")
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

  const selectedThread = shownThread(pathname)
  const selectThread = ({ environmentId, id }: ThreadName) => {
    const isShown = selectedThread?.environmentId === environmentId && selectedThread.threadId === id
    const params = { environmentId, threadId: id }
    const action = resolveThreadSelectionNavigationAction({ usesSplitView: true, pathname })
    if (action === "set-params" && isShown) return
    if (action !== "push") change(closeInspector)
    if (action === "replace") dispatchToRoot(navigation, StackActions.replace("Thread", params))
    else navigation.navigate("Thread", params)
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
        value={{
          ...NO_WORKSPACE_DRAWER,
          available: true,
          isOpen: panes.primarySidebarVisible,
          open: show,
          close: hide,
          toggle
        }}
      >
        <View className="flex-1 flex-row">
          <Animated.View className="overflow-hidden" style={sidebarFrame}>
            <View
              className="flex-1"
              style={{ width: listWidth }}
              {...outOfReach(!panes.primarySidebarVisible)}
            >
              {renderSidebar({
                width: listWidth,
                selectedThread,
                searchQuery,
                onSearchQueryChange: setSearchQuery,
                onSelectThread: selectThread
              })}
            </View>
          </Animated.View>
          <View
            className={`min-w-0 flex-1 overflow-hidden ${materialYouStyleLayoutActive ? "bg-header" : "bg-screen"}`}
          >
            {/* As wide as it will be in the end: the screens are laid out once while the panes move. */}
            <View className="flex-1" style={{ width: Math.max(0, panes.contentPaneWidth - inspectorTarget) }}>
              {children}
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
