import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import { useWorkspaceState } from "../connection/computers/environments"
import { TwoPaneSingle } from "../frame/TwoPane"
import { useTabBarContentInset } from "../frame/useShellLayout"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import type { ConversationLists } from "./conversationLists"
import { FreshnessLine } from "./FreshnessLine"
import { HomeEmptyState } from "./HomeEmptyState"
import { ConversationList } from "./list/ConversationList"
import { SearchBar } from "./list/SearchBar"
import { HomeStatusFilter } from "./list/StatusFilterMenu"
import { useListOnScreen } from "./list/useListOnScreen"
import { useHomeListOptions } from "./list/threadListPreferences"

/** The conversations of all computers, beside the one that is open. */
export function ConversationsPane({ projects, threads }: ConversationLists) {
  const navigation = useNavigation()
  const bottomInset = useTabBarContentInset()
  const { statusFilter } = useHomeListOptions()
  const rows = useListOnScreen()
  const [searchQuery, setSearchQuery] = useState("")
  const { state } = useWorkspaceState()

  const openComputers = () => navigation.navigate("Connections")
  const emptyState = (
    <HomeEmptyState
      catalogState={state}
      projectCount={projects.length}
      onAddConnection={() => navigation.navigate("ConnectionsNew", { mode: "scan_qr" })}
      onOpenComputers={openComputers}
    />
  )
  const isNewcomer = !state.isLoadingConnections && !state.hasConnections
  return (
    <TwoPaneSingle header={{ title: "会话", showAvatar: true, chatsPlusMenu: true }}>
      <FreshnessLine onOpenComputers={openComputers} />
      {threads.length > 0 && (
        <View className="flex-row items-center gap-2 px-4 pb-2 pt-1">
          <SearchBar value={searchQuery} onChange={setSearchQuery} />
          <HomeStatusFilter threads={threads} />
        </View>
      )}
      <ConversationList
        {...rows}
        threads={threads}
        projects={projects}
        searchQuery={searchQuery}
        statusFilter={statusFilter}
        bottomInset={bottomInset}
        // What the phone remembers of its computers is there in a moment.
        emptyState={isNewcomer ? emptyState : <AfterAMoment>{emptyState}</AfterAMoment>}
      />
    </TwoPaneSingle>
  )
}
