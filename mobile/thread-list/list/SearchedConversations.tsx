import type { ComponentProps } from "react"
import { View } from "react-native"
import { ConversationList } from "./ConversationList"
import { SearchBar } from "./SearchBar"
import { HomeStatusFilter } from "./StatusFilterMenu"
import { useHomeListOptions } from "./threadListPreferences"
import { useListOnScreen } from "./useListOnScreen"

interface SearchedConversationsProps extends Pick<
  ComponentProps<typeof ConversationList>,
  "bottomInset" | "emptyState" | "projectFilter" | "projects" | "searchQuery" | "threads"
> {
  readonly onSearch: (query: string) => void
}

/** Conversations below the field and the filter that find one of them. */
export function SearchedConversations({ onSearch, ...props }: SearchedConversationsProps) {
  const { statusFilter } = useHomeListOptions()
  const rows = useListOnScreen()
  return (
    <>
      {props.threads.length > 0 && (
        <View className="flex-row items-center gap-2 px-4 pb-2 pt-1">
          <SearchBar value={props.searchQuery} onChange={onSearch} />
          <HomeStatusFilter threads={props.threads} />
        </View>
      )}
      <ConversationList {...props} {...rows} statusFilter={statusFilter} />
    </>
  )
}
