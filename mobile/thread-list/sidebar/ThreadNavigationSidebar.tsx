import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { compareNames } from "@quarnix/shared/compareNames"
import { useState } from "react"
import { View } from "react-native"
import { useWorkspaceState } from "../../connection/computers/environments"
import { useTabEnvironments } from "../../connection/computers/tabEnvironments"
import { whyNothing } from "../../connection/computers/whyNothing"
import { useProjects } from "../../connection/environmentProjects"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { VeskoraWordmark } from "../../theme/brand/VeskoraWordmark"
import { AfterAMoment } from "../../theme/views/AfterAMoment"
import { ListNote } from "../../theme/views/ListNote"
import { ControlPillMenu } from "../../theme/views/menu/ControlPillMenu"
import { homeEmptyText } from "../homeEmptyText"
import { SearchBar } from "../list/SearchBar"
import { ShelvedConversationList } from "../list/ShelvedConversationList"
import { useHomeListOptions } from "../list/threadListPreferences"
import { buildHomeProjectScopes } from "../projects/projectGroups"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import { ALL_CONVERSATIONS, filterAfterPress, narrowingOf, sidebarFilterActions } from "./sidebarFilter"
import { SidebarFilterButton, SidebarHeaderActions } from "./SidebarHeader"
import { WorkspaceConnectionTitle } from "./WorkspaceConnectionTitle"

export interface ThreadNavigationSidebarProps {
  readonly width: number
  readonly searchQuery: string
  readonly onSearchQueryChange: (text: string) => void
  readonly onSelectThread: (thread: ScopedThreadShell) => void
  readonly onSelectPendingTask: (task: PendingNewTask) => void
  readonly onOpenSettings: () => void
  readonly onOpenEnvironmentSettings: () => void
}

/** Keeps the last row clear of the button that begins a task. */
const FOOT = 88

/** The conversations of all computers beside the screen that shows one of them. */
export function ThreadNavigationSidebar(props: ThreadNavigationSidebarProps) {
  const { onSearchQueryChange, searchQuery, width } = props
  const { bottom, top } = useSafeAreaInsets()
  const { environments } = useTabEnvironments()
  const projects = useProjects()
  const threads = useThreadShells()
  const { projectGroupingMode } = useHomeListOptions()
  const [filter, setFilter] = useState(ALL_CONVERSATIONS)
  const scopes = buildHomeProjectScopes({
    projects,
    environmentId: filter.environmentId,
    projectGroupingMode
  })
  const choices = {
    environments: environments.toSorted((a, b) => compareNames(a.label, b.label)),
    scopes
  }
  const narrowedTo = narrowingOf(filter, choices)
  const isNarrowed = narrowedTo.environmentId !== null || narrowedTo.projectRefs !== null
  const chosenCase = scopes.find(({ key }) => key === filter.scopeKey)
  // The chosen computer does not have the chosen case. Going back to all computers does not bring that choice back.
  if (filter.scopeKey !== null && chosenCase === undefined) setFilter({ ...filter, scopeKey: null })
  const { state } = useWorkspaceState()
  const isOfCase = chosenCase !== undefined && whyNothing(state) === "none there"
  return (
    <View className="flex-1 border-r border-border-subtle bg-drawer" style={{ width, paddingTop: top }}>
      <View className="min-h-[50px] flex-row items-center gap-2 px-4 pt-2">
        <WorkspaceConnectionTitle
          size="pageTitle"
          grow
          brand={<VeskoraWordmark height={22} />}
          onPress={props.onOpenEnvironmentSettings}
        />
        <ControlPillMenu
          accessibilityLabel="筛选和排序会话"
          actions={sidebarFilterActions(filter, choices)}
          onPressAction={({ nativeEvent }) =>
            setFilter((before) => filterAfterPress(before, nativeEvent.event, choices))
          }
        >
          <SidebarFilterButton
            icon={isNarrowed ? "line.3.horizontal.decrease.circle.fill" : "line.3.horizontal.decrease.circle"}
          />
        </ControlPillMenu>
        <SidebarHeaderActions onOpenSettings={props.onOpenSettings} />
      </View>
      <View className="flex-row px-4 pb-2 pt-2">
        <SearchBar value={searchQuery} onChange={onSearchQueryChange} />
      </View>
      <ShelvedConversationList
        threads={threads}
        projects={projects}
        narrowedTo={narrowedTo}
        searchQuery={searchQuery}
        statusFilter="all"
        onSelectThread={props.onSelectThread}
        onSelectPendingTask={props.onSelectPendingTask}
        emptyState={
          <AfterAMoment>
            <ListNote
              text={isOfCase ? `案件 ${chosenCase.title} 中没有会话` : homeEmptyText(state, 1).title}
            />
          </AfterAMoment>
        }
        bottomInset={Math.max(bottom, 16) + FOOT}
      />
    </View>
  )
}
