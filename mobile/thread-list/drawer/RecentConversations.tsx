import { useAtomValue } from "@effect/atom-react/Hooks"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { useThreadShells } from "../../connection/environmentThreadShells"
import { caseEntriesAtom } from "../../docket/caseEntriesAtom"
import { caseEntryKey } from "../../docket/caseListEntries"
import {
  activityTime,
  caseConversationSummary,
  resolveConversationStatus
} from "../../docket/conversationStatus"
import { timeOf } from "../../docket/threadOrder"
import { queuedThreadKeysAtom } from "../../outbox/queue/threadOutboxManager"
import { quickConversationsAtom } from "../../quick-chat/cells/quickChatAtoms"
import { askToDelete } from "../../quick-chat/conversation/changeConversation"
import { quickConversationDisplayTitle } from "../../quick-chat/conversations/conversationTexts"
import { useSyncsToComputer } from "../../quick-chat/conversations/useSyncsToComputer"
import { useNow } from "../../theme/time/useNow"
import { confirmDeleteThread } from "../actions/threadListActions"
import { rowId } from "../order/threadMoves"
import { groupRecentByDay } from "./chatsDrawer"
import { DrawerList } from "./DrawerList"
import type { DrawerRowItem } from "./DrawerRow"
import type { DrawerSearch } from "./drawerSearch"

export const useDrawerThreads = (): ReadonlyArray<ScopedThreadShell> =>
  useThreadShells().filter(({ archivedAt }) => archivedAt === null)

/** Makes the row of a conversation. Its summary says what the agent is doing or waiting for, and is null once that is done. */
export const useConversationItem = (onSelect: (thread: ScopedThreadShell) => void) => {
  const queued = useAtomValue(queuedThreadKeysAtom)
  return (thread: ScopedThreadShell) => {
    const status = resolveConversationStatus(thread)
    const isQueued = queued.has(rowId(thread))
    return {
      summary: status === "ready" && !isQueued ? null : caseConversationSummary(thread, isQueued),
      hasFailed: status === "failed",
      key: `${thread.environmentId} ${thread.id}`,
      title: thread.title,
      at: activityTime(thread),
      onPress: () => onSelect(thread)
    }
  }
}

export interface RecentConversationsProps {
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly search: DrawerSearch
  readonly onSelectThread: (thread: ScopedThreadShell) => void
  readonly onSelectQuickConversation: (conversationId: string) => void
  /** The conversation that the drawer lies beside. One that the phone has answered has no computer. */
  readonly selected?: { readonly environmentId?: string | undefined; readonly id: string | undefined }
  readonly bottomInset?: number | undefined
}

/** Conversations with agents and those that the phone answers itself, grouped by the day of their last message. */
export function RecentConversations({
  bottomInset,
  onSelectQuickConversation,
  onSelectThread,
  search,
  selected,
  threads
}: RecentConversationsProps) {
  const now = useNow()
  const entries = useAtomValue(caseEntriesAtom)
  const { value: quickConversations } = useAtomValue(quickConversationsAtom)
  const syncs = useSyncsToComputer()
  const conversation = useConversationItem(onSelectThread)
  const cases = new Map(entries.map((entry) => [caseEntryKey(entry), entry]))
  const recent = [
    ...threads.filter(search.isFound).map((thread) => {
      const item = conversation(thread)
      const ofCase = cases.get(caseEntryKey(thread)) ?? null
      return {
        kind: "recent" as const,
        ...item,
        isSelected: thread.id === selected?.id && thread.environmentId === selected.environmentId,
        ofCase,
        // In this list, each title has a line below it.
        summary: item.summary ?? (ofCase === null ? caseConversationSummary(thread, false) : null),
        livesOn: "computer" as const,
        onDelete: () => confirmDeleteThread(thread)
      }
    }),
    ...(quickConversations ?? [])
      .filter(({ title }) => search.finds(quickConversationDisplayTitle(title)))
      .map((quick) => ({
        kind: "recent" as const,
        key: quick.id,
        title: quickConversationDisplayTitle(quick.title),
        at: quick.lastActivityAt,
        isSelected: quick.id === selected?.id,
        ofCase: null,
        summary: quick.isRunning ? "正在回答" : (quick.lastAnswerSnippet ?? "手机对话"),
        hasFailed: false,
        livesOn: "phone" as const,
        onPress: () => onSelectQuickConversation(quick.id),
        onDelete: () => askToDelete(quick, syncs)
      }))
  ]
  const found = recent.toSorted((a, b) => timeOf(b.at) - timeOf(a.at))
  const items = groupRecentByDay(found, ({ at }) => at, now).flatMap(
    ({ items: ofDay, key, label }): ReadonlyArray<DrawerRowItem> => [
      { kind: "day", key, title: label },
      ...ofDay
    ]
  )
  return <DrawerList items={items} search={search} bottomInset={bottomInset} />
}
