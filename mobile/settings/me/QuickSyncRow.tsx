import { useAtomValue } from "@effect/atom-react/Hooks"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { ActivityIndicator } from "react-native"
import { useIsUnderWay } from "../../connection/underWay"
import { quickSyncStateAtom } from "../../quick-chat/sync/quickSync"
import { MeFlatRow } from "./MeRows"
import { QUICK_SYNC, quickSyncStatusesAtom, syncQuickChats } from "./quickChatSync"
import { summarizeQuickSyncIssues } from "./quickSyncTexts"
import { formatQuickSyncStatusValue } from "./syncTime"

/** How far the quick questions have come to the computers. A press brings them there now. */
export function QuickSyncRow({ nowMs }: { readonly nowMs: number }) {
  const { lastCompletedAt, running } = useAtomValue(quickSyncStateAtom)
  const known = useAtomValue(quickSyncStatusesAtom)
  const isAsked = useIsUnderWay(QUICK_SYNC)
  const statuses = AsyncResult.getOrElse(known, () => [])
  const syncing = isAsked || running
  return (
    <MeFlatRow
      icon="arrow.triangle.2.circlepath"
      title="对话同步"
      subtitle={summarizeQuickSyncIssues(statuses)}
      value={formatQuickSyncStatusValue({ syncing, lastCompletedAt, nowMs })}
      right={syncing && <ActivityIndicator size="small" colorClassName="accent-icon-muted" />}
      disabled={syncing}
      onPress={() => void syncQuickChats()}
    />
  )
}
