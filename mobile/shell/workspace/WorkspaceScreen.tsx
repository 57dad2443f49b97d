import {
  StackActions,
  useFocusEffect,
  useNavigation,
  useNavigationState,
  useRoute
} from "@react-navigation/native"
import { type ComponentType, type ReactNode, useCallback, useEffect, useEffectEvent } from "react"
import { View } from "react-native"
import { useFilesPlace } from "../../case-files/filesPlace"
import { ThreadFileNavigatorPane } from "../../case-files/folders/ThreadFileNavigatorPane"
import CaseThreadsRouteScreen from "../../cases/CaseThreadsRouteScreen"
import { recallSelectedMainTab } from "../../frame/mainTabs"
import { useAdaptiveWorkspaceLayout } from "../../frame/workspace/adaptiveWorkspace"
import {
  useAdaptiveWorkspacePaneRole,
  useRegisterWorkspaceInspector
} from "../../frame/workspace/useWorkspaceInspector"
import { WorkspaceEmptyDetail } from "../../frame/workspace/WorkspaceEmptyDetail"
import { WorkspaceSidebarToolbar } from "../../frame/workspace/WorkspaceSidebarToolbar"
import { useConnectFirst } from "../../pairing/connectFirst/useConnectFirst"
import { firstPicture } from "../../start/firstPicture"
import ThreadRouteScreen from "../../thread/ThreadRouteScreen"
import { consumeTabsReplacedBySplit, markTabsReplacedBySplit } from "../navigation/tabsReplacedBySplit"

interface ScreenProps {
  readonly children: ReactNode
}

const useIsSplit = () => useAdaptiveWorkspaceLayout().layout.usesSplitView

/** Replaces a screen that only lists conversations by the page of a new one, because the workspace has the list already. */
function GivesWay({ onGone }: { readonly onGone?: () => void }) {
  const navigation = useNavigation()
  useFocusEffect(
    useCallback(() => {
      onGone?.()
      navigation.dispatch(StackActions.popTo("Home"))
    }, [navigation, onGone])
  )
  return null
}

const leaveTabs = () => {
  markTabsReplacedBySplit()
  // The picture for the next start shows the tabs, which will not be there.
  firstPicture.forget()
}

/** The tabs stay while the user has no computer, because they ask her to pair one. */
function MainTabs({ children }: ScreenProps) {
  const isSplit = useIsSplit()
  const asksForComputer = useConnectFirst().visible
  return isSplit && !asksForComputer ? <GivesWay onGone={leaveTabs} /> : children
}

const ListOfItsOwn = ({ children }: ScreenProps) => (useIsSplit() ? <GivesWay /> : children)

/**
 * The page of a new conversation. As the lowest screen, it is empty until something is chosen in the list. Over another screen,
 * it is for a new question.
 */
function Home({ children }: ScreenProps) {
  const navigation = useNavigation()
  const { key } = useRoute()
  const isFirst = useNavigationState(({ routes }) => routes[0]?.key === key)
  const isSplit = useIsSplit()
  useFocusEffect(
    useCallback(() => {
      if (isSplit || !isFirst || !consumeTabsReplacedBySplit()) return
      navigation.dispatch(StackActions.replace("MainTabs", { tab: recallSelectedMainTab() ?? undefined }))
    }, [isFirst, isSplit, navigation])
  )
  const startTask = () => navigation.navigate("NewTaskSheet", { screen: "NewTask", params: undefined })
  if (!isSplit || !isFirst) return children
  return (
    <View className="flex-1">
      <WorkspaceSidebarToolbar pageTitle="会话" />
      <WorkspaceEmptyDetail onStartNewTask={startTask} />
    </View>
  )
}

/** Puts the folder of the case into the third pane, and tells whether it is there. */
const useFolderBeside = (): boolean => {
  const { fileInspector, layout } = useAdaptiveWorkspaceLayout()
  const { openFile, project } = useFilesPlace()
  const cwd = layout.usesSplitView && fileInspector.supported ? project?.workspaceRoot : undefined
  useAdaptiveWorkspacePaneRole("inspector")
  useRegisterWorkspaceInspector(
    project && cwd
      ? () => (
          <ThreadFileNavigatorPane
            environmentId={project.environmentId}
            cwd={cwd}
            projectName={project.title}
            onSelectFile={openFile}
          />
        )
      : null
  )
  return Boolean(cwd)
}

/** Shows the folder in the third pane, and the case or conversation to which it belongs in the middle. */
const folderOf = (Owner: ComponentType) =>
  function Folder({ children }: ScreenProps) {
    const isBeside = useFolderBeside()
    const { showAuxiliaryPane } = useAdaptiveWorkspaceLayout()
    const show = useEffectEvent(() => showAuxiliaryPane("inspector"))
    useEffect(() => {
      if (isBeside) show()
    }, [isBeside])
    return isBeside ? <Owner /> : children
  }

function File({ children }: ScreenProps) {
  useFolderBeside()
  return children
}

const SCREENS: Readonly<Record<string, ComponentType<ScreenProps>>> = {
  MainTabs,
  Home,
  Computer: ListOfItsOwn,
  Threads: ListOfItsOwn,
  ThreadFiles: folderOf(ThreadRouteScreen),
  CaseFiles: folderOf(CaseThreadsRouteScreen),
  ThreadFile: File,
  CaseFile: File
}

/** Draws a screen within the split workspace, where some screens show something else than on their own. */
export default function WorkspaceScreen({ children, name }: ScreenProps & { readonly name: string }) {
  const Screen = SCREENS[name]
  return Screen === undefined ? children : <Screen>{children}</Screen>
}
