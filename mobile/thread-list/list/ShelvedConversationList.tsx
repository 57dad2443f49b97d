import { scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { resolveEnvironmentMachineKind } from "@quarnix/contracts/server/serverConfig"
import { type ComponentType, memo, use, useState } from "react"
import { View } from "react-native"
import { useProject } from "../../connection/environmentProjects"
import { useEnvironmentServerConfig } from "../../connection/environmentServers"
import { ThreadBesideListContext } from "../../frame/navigation/selectedThread"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { RowSurfaceContext } from "../../theme/views/swipe/swipeContext"
import type { ConversationListRowProps } from "../rows/ConversationListRow"
import { PendingTaskCard } from "../rows/PendingTaskCard"
import type { PendingTaskRowProps } from "../rows/pendingTaskParts"
import { ThreadListV2ShelfHeader } from "../rows/ShelfHeader"
import { ShowMoreSettled } from "../rows/ShowMoreSettled"
import { SlimThreadRow, ThreadCard, type ThreadCardProps } from "../rows/ThreadCard"
import { resolveThreadProviderInstance } from "../rows/threadProviderInstance"
import {
  foldShelves,
  THREAD_LIST_V2_SETTLED_INITIAL_COUNT,
  THREAD_LIST_V2_SETTLED_PAGE_COUNT
} from "../sections/foldShelves"
import { ConversationList, type ConversationListProps } from "./ConversationList"
import { useThreadListV2ShelfPreferences } from "./shelfPreferences"

/** Gives a row the case, the computer and the agent of its conversation. */
const withSurroundings = (Face: ComponentType<ThreadCardProps>) =>
  memo(function Surrounded(props: ConversationListRowProps) {
    const { thread } = props
    const config = useEnvironmentServerConfig(thread.environmentId)
    return (
      <Face
        {...props}
        project={useProject(thread)}
        machine={resolveEnvironmentMachineKind(config)}
        agent={resolveThreadProviderInstance(config?.providers ?? [], thread)}
      />
    )
  })

const FACES = { card: withSurroundings(ThreadCard), slim: withSurroundings(SlimThreadRow) }

function PendingRow(props: PendingTaskRowProps) {
  const { pendingTask } = props
  const config = useEnvironmentServerConfig(pendingTask.environmentId)
  return (
    <PendingTaskCard
      {...props}
      project={useProject(pendingTask)}
      machine={resolveEnvironmentMachineKind(config)}
    />
  )
}

/** The list of conversations beside a screen: as cards, and with shelves that fold. */
export function ShelvedConversationList(props: ConversationListProps) {
  const { narrowedTo, searchQuery } = props
  const beside = use(ThreadBesideListContext)
  const { materialYouStyleLayoutActive: isOnPanel } = useAppearancePreferences()
  const shelves = useThreadListV2ShelfPreferences()
  const scope = JSON.stringify([narrowedTo, searchQuery.trim()])
  const firstPage = { scope, settledLimit: THREAD_LIST_V2_SETTLED_INITIAL_COUNT }
  const [page, setPage] = useState(firstPage)
  // Another search or filter begins with the first page again.
  if (page.scope !== scope) setPage(firstPage)
  const showMore = () =>
    setPage((last) => ({ ...last, settledLimit: last.settledLimit + THREAD_LIST_V2_SETTLED_PAGE_COUNT }))
  const surface = isOnPanel ? "bg-screen" : "bg-drawer"
  return (
    <View className={`min-h-0 flex-1 px-1 ${surface} ${isOnPanel ? "overflow-hidden rounded-t-[28px]" : ""}`}>
      <RowSurfaceContext value={surface}>
        <ConversationList
          {...props}
          look={{
            fold: (all) => {
              const { entries, hiddenSettledCount } = foldShelves(all, {
                ...shelves,
                settledLimit: page.settledLimit,
                selectedThreadKey: beside && scopedThreadKey(beside.environmentId, beside.threadId)
              })
              const foot =
                hiddenSettledCount === 0 ? undefined : (
                  <ShowMoreSettled hiddenCount={hiddenSettledCount} onPress={showMore} />
                )
              return { entries, foot }
            },
            faces: FACES,
            PendingRow,
            renderShelf: ({ count, type }) => {
              const isSnoozed = type === "v2-snoozed-shelf"
              return (
                <ThreadListV2ShelfHeader
                  shelf={type}
                  count={count}
                  expanded={isSnoozed ? shelves.snoozedShelfExpanded : shelves.settledShelfExpanded}
                  disabled={!shelves.loaded}
                  onToggle={isSnoozed ? shelves.toggleSnoozedShelf : shelves.toggleSettledShelf}
                />
              )
            }
          }}
        />
      </RowSurfaceContext>
    </View>
  )
}
