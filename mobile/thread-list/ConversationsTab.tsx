import { useNavigation } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import { useWorkspaceState } from "../connection/computers/environments"
import { MainTabTopBar } from "../frame/MainTabTopBar"
import { TOP_BAR, topBarSolidHeight } from "../frame/shellLayout"
import { useIsScrolled } from "../frame/TabPage"
import { TwoPaneSingle } from "../frame/TwoPane"
import { useShellLayout, useTabBarContentInset } from "../frame/useShellLayout"
import { useSafeAreaInsets } from "../platform/screen/safeArea"
import { joinClasses } from "../theme/joinClasses"
import { AfterAMoment } from "../theme/views/AfterAMoment"
import { ControlPill } from "../theme/views/ControlPill"
import type { ConversationLists } from "./conversationLists"
import { FreshnessLine } from "./FreshnessLine"
import { HomeEmptyState } from "./HomeEmptyState"
import { ConversationList } from "./list/ConversationList"
import { SearchBar } from "./list/SearchBar"
import { StatusFilterMenu } from "./list/StatusFilterMenu"
import { useListOnScreen } from "./list/useListOnScreen"
import { useHomeListOptions } from "./list/threadListPreferences"

/** With the room around it. */
const NEW_TASK_HEIGHT = 68

/** The cases and conversations of all computers. */
export function ConversationsTab({ projects, threads }: ConversationLists) {
  const navigation = useNavigation()
  const { left, right, top } = useSafeAreaInsets()
  const bottomInset = useTabBarContentInset()
  const { isScrolled, report } = useIsScrolled()
  const isAlone = useShellLayout().panes === "single"
  const { setStatusFilter, statusFilter } = useHomeListOptions()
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
  const list = (
    <View
      className={joinClasses("w-full flex-1", isAlone && "self-center")}
      // Alone it is as wide as the bar over it; beside the rail it begins below the title.
      style={{ maxWidth: isAlone ? TOP_BAR.maxPageWidth : 720 }}
    >
      <FreshnessLine onOpenComputers={openComputers} />
      {threads.length > 0 && (
        <View className="flex-row items-center gap-2 px-4 pb-2 pt-1">
          <SearchBar value={searchQuery} onChange={setSearchQuery} />
          <StatusFilterMenu
            threads={threads.filter(({ archivedAt }) => archivedAt === null)}
            filter={statusFilter}
            onChange={setStatusFilter}
          />
        </View>
      )}
      <ConversationList
        {...rows}
        threads={threads}
        projects={projects}
        searchQuery={searchQuery}
        statusFilter={statusFilter}
        bottomInset={bottomInset + NEW_TASK_HEIGHT}
        onScroll={report}
        // What the phone remembers of its computers is there in a moment.
        emptyState={isNewcomer ? emptyState : <AfterAMoment>{emptyState}</AfterAMoment>}
      />
      {projects.length > 0 && (
        <View pointerEvents="box-none" className="absolute right-4" style={{ bottom: bottomInset + 12 }}>
          <ControlPill
            variant="primary"
            icon="plus"
            label="新会话"
            onPress={() => navigation.navigate("NewTaskSheet", { screen: "NewTask" })}
          />
        </View>
      )}
    </View>
  )
  return isAlone ? (
    <View
      className="flex-1 bg-screen"
      style={{ paddingTop: topBarSolidHeight(top), paddingLeft: left, paddingRight: right }}
    >
      {list}
      <MainTabTopBar title="会话" isScrolled={isScrolled} variant="chats" />
    </View>
  ) : (
    <TwoPaneSingle header={{ title: "会话", showAvatar: true, chatsPlusMenu: true }}>{list}</TwoPaneSingle>
  )
}
