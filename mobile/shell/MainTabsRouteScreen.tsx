import { useAtomValue } from "@effect/atom-react/Hooks"
import { useNavigation } from "@react-navigation/native"
import { useEffect } from "react"
import { View } from "react-native"
import { composeGreeting, displayGreetingName } from "../account/preferredName"
import { refreshPreferredName, usePreferredName } from "../account/preferredNameStore"
import { signOut } from "../account/signOut"
import { useProjects } from "../connection/environmentProjects"
import { environmentShellSummaryAtom } from "../connection/environmentShells"
import { useThreadShells } from "../connection/environmentThreadShells"
import { useWorkspaceState } from "../pairing/environments"
import { CONNECTIONS_NEW_SCAN_PARAMS } from "../pairing/pairingRoutes"
import { showConfirmDialog } from "../theme/overlays/confirmDialog"
import { AppText } from "../theme/text/AppText"
import { useNow } from "../theme/useNow"
import { AndroidScreenHeader } from "../theme/views/ScreenHeader"
import { freshnessText } from "../thread-list/freshnessText"
import { HomeEmptyState } from "../thread-list/HomeEmptyState"
import { HomeScreen } from "../thread-list/HomeScreen"
import { useWhileFocused } from "./useWhileFocused"

const askToSignOut = () =>
  showConfirmDialog({
    title: "退出登录？",
    message: "已配对的电脑会留在这台手机上。",
    confirmText: "退出登录",
    destructive: true,
    onConfirm: () => void signOut()
  })

function Freshness() {
  const text = freshnessText(useAtomValue(environmentShellSummaryAtom), useNow())
  return text && <AppText className="px-4 pt-3 text-sm text-foreground-muted">{text}</AppText>
}

/** The first screen: the cases and conversations of all computers. */
export default function MainTabsRouteScreen() {
  const navigation = useNavigation()
  const name = usePreferredName()
  const threads = useWhileFocused(useThreadShells())
  const projects = useWhileFocused(useProjects())
  const { environments, state } = useWorkspaceState()
  useEffect(() => void refreshPreferredName(), [])

  const computers = new Map(
    environments.map((computer) => [computer.environmentId, computer.environmentLabel])
  )
  return (
    <View className="flex-1 bg-screen">
      <AndroidScreenHeader
        title={composeGreeting("你好", displayGreetingName(name))}
        actions={[
          {
            accessibilityLabel: "计算器",
            icon: "function",
            onPress: () => navigation.navigate("Calculator")
          },
          {
            accessibilityLabel: "电脑",
            icon: "desktopcomputer",
            onPress: () => navigation.navigate("Connections")
          },
          { accessibilityLabel: "退出登录", icon: "person.crop.circle", onPress: askToSignOut }
        ]}
      />
      <View className="w-full max-w-[720px] flex-1 self-center">
        <HomeScreen
          threads={threads}
          projects={projects}
          computerLabel={computers.size > 1 ? (id) => computers.get(id) : undefined}
          listSectionHeader={<Freshness />}
          emptyState={
            <HomeEmptyState
              catalogState={state}
              projectCount={projects.length}
              onAddConnection={() => navigation.navigate("ConnectionsNew", CONNECTIONS_NEW_SCAN_PARAMS)}
            />
          }
          onSelectThread={({ environmentId, id }) =>
            navigation.navigate("Thread", { environmentId, threadId: id, from: "list" })
          }
        />
      </View>
    </View>
  )
}
