import { TwoPaneSingle } from "../frame/TwoPane"
import { useTabBarContentInset } from "../frame/useShellLayout"
import type { ConversationLists } from "./conversationLists"
import { FreshnessLine } from "./FreshnessLine"
import { HomeEmptyState } from "./HomeEmptyState"
import { SearchedConversations } from "./list/SearchedConversations"

interface ConversationsPaneProps extends ConversationLists {
  readonly searchQuery: string
  readonly onSearch: (query: string) => void
}

/** The conversations of all computers, beside the one that is open. */
export function ConversationsPane({ projects, threads, ...search }: ConversationsPaneProps) {
  const bottomInset = useTabBarContentInset()
  return (
    <TwoPaneSingle header={{ title: "会话", showAvatar: true, chatsPlusMenu: true }}>
      <FreshnessLine />
      <SearchedConversations
        {...search}
        threads={threads}
        projects={projects}
        bottomInset={bottomInset}
        emptyState={<HomeEmptyState projectCount={projects.length} />}
      />
    </TwoPaneSingle>
  )
}
