import { type ComponentProps, useState } from "react"
import { View } from "react-native"
import { ConversationList } from "./ConversationList"
import { SearchBar } from "./SearchBar"
import { HomeStatusFilter } from "./StatusFilterMenu"
import { useHomeListOptions } from "./threadListPreferences"
import { useListOnScreen } from "./useListOnScreen"

type SearchedConversationsProps = Pick<
  ComponentProps<typeof ConversationList>,
  "bottomInset" | "emptyState" | "projectFilter" | "projects" | "threads"
>

/** Conversations below the field and the filter that find one of them. */
export function SearchedConversations(props: SearchedConversationsProps) {
  const { statusFilter } = useHomeListOptions()
  const rows = useListOnScreen()
  const [searchQuery, setSearchQuery] = useState("")
  return (
    <>
      {props.threads.length > 0 && (
        <View className="flex-row items-center gap-2 px-4 pb-2 pt-1">
          <SearchBar value={searchQuery} onChange={setSearchQuery} />
          <HomeStatusFilter threads={props.threads} />
        </View>
      )}
      <ConversationList {...props} {...rows} searchQuery={searchQuery} statusFilter={statusFilter} />
    </>
  )
}
