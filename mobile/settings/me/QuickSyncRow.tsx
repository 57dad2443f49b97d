import { useAtomValue } from "@effect/atom-react/Hooks"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { ActivityIndicator } from "react-native"
import { useIsUnderWay } from "../../connection/underWay"
import { MeFlatRow } from "./MeRows"
import { QUICK_SYNC, type QuickChatSync, quickSyncStatusesAtom, syncQuickChats } from "./quickChatSync"
import { summarizeQuickSyncIssues } from "./quickSyncTexts"
import { formatQuickSyncStatusValue } from "./syncTime"

/** How far the quick questions have come to the computers. A press brings them there now. */
export function QuickSyncRow({
  first,
  nowMs,
  sync
}: {
  readonly first: boolean
  readonly nowMs: number
  readonly sync: QuickChatSync
}) {
  const statuses = AsyncResult.getOrElse(useAtomValue(quickSyncStatusesAtom), () => [])
  const syncing = useIsUnderWay(QUICK_SYNC) || sync.running
  return (
    <MeFlatRow
      first={first}
      icon="arrow.triangle.2.circlepath"
      title="对话同步"
      subtitle={summarizeQuickSyncIssues(statuses)}
      value={formatQuickSyncStatusValue({ syncing, lastCompletedAt: sync.lastCompletedAt, nowMs })}
      right={syncing && <ActivityIndicator size="small" />}
      disabled={syncing}
      onPress={() => void syncQuickChats()}
    />
  )
}
