import { useNavigation } from "@react-navigation/native"
import { use } from "react"
import { View } from "react-native"
import { useCell } from "../connection/useCell"
import { ShellRailContext } from "../frame/mainTabChrome"
import { ThreadBesideListContext } from "../frame/navigation/selectedThread"
import { TwoPaneSingle } from "../frame/TwoPane"
import { useTabBarContentInset } from "../frame/useShellLayout"
import { quickConversationsAtom } from "../quick-chat/cells/quickChatAtoms"
import { quickConversationDisplayTitle } from "../quick-chat/conversations/conversationTexts"
import { useIsSeen } from "../theme/navigation/useIsSeen"
import { SegmentedChoice } from "../theme/views/SegmentedChoice"
import { useIsFlat } from "../theme/views/useIsFlat"
import type { ConversationLists } from "./conversationLists"
import { ArchiveLink } from "./drawer/ArchiveLink"
import { type DrawerSearch, useDrawerSearch } from "./drawer/drawerSearch"
import { RecentConversations } from "./drawer/RecentConversations"
import { FreshnessLine } from "./FreshnessLine"
import { HomeEmptyState } from "./HomeEmptyState"
import { SearchBar } from "./list/SearchBar"
import { SearchedConversations } from "./list/SearchedConversations"

export type ConversationsHalf = "active" | "recent"

interface ConversationsPaneProps extends ConversationLists {
  readonly searchQuery: string
  readonly onSearch: (query: string) => void
  readonly half: ConversationsHalf
  readonly onChooseHalf: (half: ConversationsHalf) => void
}

/** The latest conversations, also those that the phone has answered itself. */
function Recent({
  bottomInset,
  search,
  threads
}: Pick<ConversationLists, "threads"> & { readonly search: DrawerSearch; readonly bottomInset: number }) {
  const navigation = useNavigation()
  const beside = use(ThreadBesideListContext)
  return (
    <RecentConversations
      threads={threads}
      search={search}
      selected={{ environmentId: beside?.environmentId, id: beside?.threadId }}
      onSelectThread={({ environmentId, id: threadId }) =>
        navigation.navigate("Thread", { environmentId, threadId, from: "list" })
      }
      onSelectQuickConversation={(conversationId) =>
        navigation.navigate("QuickChat", { conversationId, fromList: true })
      }
      bottomInset={bottomInset}
    />
  )
}

/** All conversations, beside the one that is open. */
export function ConversationsPane({
  half,
  onChooseHalf,
  onSearch,
  projects,
  searchQuery,
  threads
}: ConversationsPaneProps) {
  const bottomInset = useTabBarContentInset()
  // A phone on its side is too low for more than the list.
  const hasFoot = use(ShellRailContext) !== null
  const belowList = hasFoot ? 16 : bottomInset
  const isSeen = useIsSeen()
  const isFlat = useIsFlat()
  const search = useDrawerSearch(searchQuery)
  const unarchived = threads.filter(({ archivedAt }) => archivedAt === null)
  const quick = useCell(search.isSearched ? quickConversationsAtom : null)?.value ?? []
  // Conversations that the phone has answered are in 最近 alone. This number also counts them, for a user who searches 在办.
  const found = search.isSearched && {
    count:
      unarchived.filter(search.isFound).length +
      quick.filter(({ title }) => search.finds(quickConversationDisplayTitle(title))).length
  }
  return (
    <TwoPaneSingle header={{ title: "会话", showAvatar: true, chatsPlusMenu: true }}>
      <FreshnessLine />
      {!isFlat && (
        <SegmentedChoice
          className="mx-4 mb-2"
          options={[
            { value: "active", label: "在办" },
            { value: "recent", label: "最近", ...found }
          ]}
          value={half}
          onChange={onChooseHalf}
        />
      )}
      {half === "recent" ? (
        <>
          <View className="flex-row px-4 pb-2 pt-1">
            <SearchBar value={searchQuery} onChange={onSearch} />
          </View>
          <Recent threads={unarchived} search={search} bottomInset={belowList} />
        </>
      ) : (
        <SearchedConversations
          // Without conversations of a computer, there is no field in which a search could be emptied.
          searchQuery={threads.length > 0 ? searchQuery : ""}
          onSearch={onSearch}
          threads={threads}
          projects={projects}
          bottomInset={belowList}
          emptyState={<HomeEmptyState projectCount={projects.length} />}
        />
      )}
      {hasFoot && (
        <View style={{ minHeight: 48 + bottomInset, paddingBottom: bottomInset }}>
          {/* Built anew whenever the list is seen again, to ask how many there are now. */}
          {isSeen && <ArchiveLink />}
        </View>
      )}
    </TwoPaneSingle>
  )
}
