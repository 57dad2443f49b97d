import { type ComponentProps, useState } from "react"
import { View } from "react-native"
import { environmentProjects } from "../connection/environmentProjects"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { MainTabTopBar } from "../frame/MainTabTopBar"
import { useShellLayout, useTabBarContentInset } from "../frame/useShellLayout"
import { NewConversationInTab } from "../new-task/home/NewConversationInTab"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { useWhileSeen } from "../theme/navigation/useWhileSeen"
import { TOP_BAR, topBarSolidHeight } from "../theme/topBar"
import { useIsFlat } from "../theme/views/useIsFlat"
import { type ConversationsHalf, ConversationsPane } from "../thread-list/ConversationsPane"
import { ThreadBesideList } from "./ThreadBesideList"

function ListWithConversation(
  chosen: Omit<ComponentProps<typeof ConversationsPane>, "projects" | "threads">
) {
  return (
    <ThreadBesideList>
      <ConversationsPane
        {...chosen}
        threads={useWhileSeen(environmentThreadShells.threadShellsAtom)}
        projects={useWhileSeen(environmentProjects.projectsAtom)}
      />
    </ThreadBesideList>
  )
}

/** The tab 对话: a new conversation, and all others in a drawer, or beside it where there is room. */
export default function ChatsTab() {
  const { left, right, top } = useSafeAreaInsets()
  const bottomPadding = useTabBarContentInset()
  // The search is kept here, so that it is still there when a folded tablet is opened again.
  const [searchQuery, setSearchQuery] = useState("")
  const [half, setHalf] = useState<ConversationsHalf>("active")
  const isFlat = useIsFlat()
  if (useShellLayout().panes === "two") {
    return (
      <ListWithConversation
        searchQuery={searchQuery}
        onSearch={setSearchQuery}
        half={half}
        onChooseHalf={setHalf}
      />
    )
  }
  return (
    <View
      className="flex-1 bg-screen"
      style={{ paddingTop: isFlat ? top : topBarSolidHeight(top), paddingLeft: left, paddingRight: right }}
    >
      {!isFlat && <MainTabTopBar title="会话" isScrolled={false} variant="chats" />}
      <NewConversationInTab bottomPadding={bottomPadding - 14} maxWidth={TOP_BAR.maxContentWidth} />
    </View>
  )
}
