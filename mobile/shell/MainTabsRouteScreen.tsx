import { useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { composeGreeting, displayGreetingName } from "../account/preferredName"
import { refreshPreferredName, usePreferredName } from "../account/preferredNameStore"
import { signOut } from "../account/signOut"
import { useProjects } from "../connection/environmentProjects"
import { useThreadShells } from "../connection/environmentThreadShells"
import { useWorkspaceState } from "../connection/computers/environments"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../pairing/pairingRoutes"
import { useTabEnvironments } from "../connection/computers/tabEnvironments"
import { takePress } from "../start/firstPicture"
import { HOME_ACTIONS } from "../start/homeActions"
import { useFirstPicture } from "../start/useFirstPicture"
import { showConfirmDialog } from "../theme/overlays/confirmDialog"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { ListScreen } from "../theme/views/Screen"
import { FreshnessLine } from "../thread-list/FreshnessLine"
import { HomeEmptyState } from "../thread-list/HomeEmptyState"
import { HomeScreen } from "../thread-list/HomeScreen"
import { useWhileFocused } from "./useWhileFocused"

const [calculators, computers, account] = HOME_ACTIONS

const askToSignOut = () =>
  showConfirmDialog({
    title: "退出登录？",
    message: "已配对的电脑会留在这台手机上，别的账号看不到。",
    confirmText: "退出登录",
    destructive: true,
    onConfirm: () => void signOut()
  })

/** The first screen: the cases and conversations of all computers. */
export default function MainTabsRouteScreen() {
  const navigation = useNavigation()
  const name = usePreferredName()
  const threads = useWhileFocused(useThreadShells())
  const projects = useWhileFocused(useProjects())
  const { environments } = useTabEnvironments()
  const { state } = useWorkspaceState()
  useEffect(() => void refreshPreferredName(), [])

  const openComputers = () => navigation.navigate("Connections")
  const emptyState = (
    <HomeEmptyState
      catalogState={state}
      projectCount={projects.length}
      onAddConnection={() => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)}
      onOpenComputers={openComputers}
    />
  )
  const title = composeGreeting("你好", displayGreetingName(name))
  useFirstPicture(title, threads, projects)
  // What was pressed before the app could open it; a moment later, so that the way back leads here.
  useEffect(() => {
    const timer = setTimeout(() => {
      const thread = takePress()
      if (thread === null) return
      navigation.navigate("Thread", {
        environmentId: thread.environmentId,
        threadId: thread.id,
        from: "list"
      })
    }, 50)
    return () => clearTimeout(timer)
  }, [navigation])
  const isNewcomer = !state.isLoadingConnections && !state.hasConnections
  return (
    <ListScreen
      isRoot
      title={title}
      actions={[
        { ...calculators, onPress: () => navigation.navigate("Calculator") },
        { ...computers, onPress: openComputers },
        { ...account, onPress: askToSignOut }
      ]}
    >
      <FreshnessLine onOpenComputers={openComputers} />
      <HomeScreen
        threads={threads}
        projects={projects}
        environments={environments}
        // What the phone remembers of its computers is there in a moment.
        emptyState={isNewcomer ? emptyState : <AfterAMoment>{emptyState}</AfterAMoment>}
        onSelectThread={({ environmentId, id }) =>
          navigation.navigate("Thread", { environmentId, threadId: id, from: "list" })
        }
      />
    </ListScreen>
  )
}
