import { useState } from "react"
import { View } from "react-native"
import { TwoPaneSingle } from "../frame/TwoPane"
import { useTabBarContentInset } from "../frame/useShellLayout"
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
  const bottomInset = useTabBarContentInset()
  const { statusFilter } = useHomeListOptions()
  const rows = useListOnScreen()
  const [searchQuery, setSearchQuery] = useState("")
  return (
    <TwoPaneSingle header={{ title: "会话", showAvatar: true, chatsPlusMenu: true }}>
      <FreshnessLine />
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
        emptyState={<HomeEmptyState projectCount={projects.length} />}
      />
    </TwoPaneSingle>
  )
}
