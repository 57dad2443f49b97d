import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ServerProvider } from "@quarnix/contracts/server/providerStatus"
import { useState } from "react"
import { View } from "react-native"
import { resolveSettledThreadTimestamp } from "../../docket/threadOrder"
import { ThreadBesideListContext } from "../../frame/navigation/selectedThread"
import { RowSurfaceContext } from "../../theme/views/swipe/swipeContext"
import { rowId } from "../order/threadMoves"
import { foldShelves, THREAD_LIST_V2_SETTLED_PAGE_COUNT } from "../sections/foldShelves"
import { createThreadListBuilder, type ThreadListV2ListItem } from "../sections/threadListEntries"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import { PendingTaskCard } from "./PendingTaskCard"
import { ThreadListV2SectionDivider } from "./SectionDivider"
import { ThreadListV2ShelfHeader } from "./ShelfHeader"
import { ShowMoreSettled } from "./ShowMoreSettled"
import { SlimThreadRow, ThreadCard } from "./ThreadCard"
import { resolveThreadProviderInstance } from "./threadProviderInstance"
import { ThreadSearchMatchExcerpt } from "./ThreadSearchMatchExcerpt"

const HOUR_MS = 3_600_000
const NOW = Date.now()
const at = (hours: number) => new Date(NOW + hours * HOUR_MS).toISOString()

const provider = (driver: string, instanceId: string, given: object = {}) =>
  ({ driver, instanceId, ...given }) as ServerProvider

const PROVIDERS = [
  provider("codex", "codex"),
  provider("codex", "codex_office"),
  provider("claudeAgent", "claudeAgent", { displayName: "起草助手", accentColor: "#b45309" }),
  provider("cursor", "cursor")
]

const thread = (title: string, instanceId: string, given: object = {}) =>
  ({
    id: title,
    environmentId: "office",
    projectId: "case",
    title,
    archivedAt: null,
    createdAt: at(-30),
    updatedAt: at(-2),
    modelSelection: { instanceId, model: "" },
    ...given
  }) as unknown as ScopedThreadShell

const OPEN = thread("起草答辩状", "codex_office", { session: { status: "running" } })

const THREADS = [
  thread("证据目录和开庭准备", "codex", { pinnedAt: at(-9) }),
  thread("李某某诉北京某某科技有限公司劳动争议：加班工资怎么算，要不要把年终奖一起算进去", "claudeAgent", {
    hasPendingApprovals: true
  }),
  OPEN,
  thread("合同第八条的违约金是否过高", "cursor", {
    session: { status: "error", lastError: "电脑上的文件打不开" }
  }),
  thread("等对方寄来鉴定意见", "codex", { snoozedAt: at(-1), snoozedUntil: at(20) }),
  ...Array.from({ length: 5 }, (_, place) =>
    thread(`第 ${place + 1} 次会见记录`, "codex", {
      settledOverride: "settled",
      settledAt: at(-50 * (place + 1))
    })
  )
]

const TASKS = [
  { kind: "draft", key: "draft", environmentId: "office", title: "核对借条上的日期" },
  {
    kind: "pending",
    key: "pending",
    environmentId: "office",
    title: "整理银行流水",
    message: { messageId: "m" }
  }
] as unknown as ReadonlyArray<PendingNewTask>

const { entries: ALL } = createThreadListBuilder()(THREADS, { now: at(0), pendingTasks: TASKS })

/** For the gallery: one row of each kind, as conversations look in a list beside a screen. */
export function ThreadRowsSection() {
  const [open, setOpen] = useState(OPEN)
  const [settledLimit, setSettledLimit] = useState(2)
  const [expanded, setExpanded] = useState({ "v2-snoozed-shelf": true, "v2-settled-shelf": true })
  const { entries, hiddenSettledCount } = foldShelves(ALL, {
    snoozedShelfExpanded: expanded["v2-snoozed-shelf"],
    settledShelfExpanded: expanded["v2-settled-shelf"],
    settledLimit,
    selectedThreadKey: rowId(open)
  })
  const surroundings = {
    project: null,
    machine: "laptop",
    environmentLabel: "办公室的笔记本",
    projectTitle: "李某某劳动争议"
  } as const
  const draw = (entry: ThreadListV2ListItem) => {
    if (entry.type === "v2-pending") {
      return (
        <View key={entry.key}>
          {entry.showPendingDivider && <ThreadListV2SectionDivider label="未发送" isNarrow />}
          <PendingTaskCard {...surroundings} pendingTask={entry.pendingTask} onSelectPendingTask={() => {}} />
        </View>
      )
    }
    if (entry.type !== "v2-thread") {
      const { count, type } = entry
      return (
        <ThreadListV2ShelfHeader
          key={entry.key}
          shelf={type}
          count={count}
          expanded={expanded[type]}
          disabled={false}
          onToggle={() => setExpanded((last) => ({ ...last, [type]: !last[type] }))}
        />
      )
    }
    const { item, key, snoozeWakeLabelText } = entry
    const Row = item.variant === "card" ? ThreadCard : SlimThreadRow
    return (
      <Row
        key={key}
        {...surroundings}
        thread={item.thread}
        title={item.thread.title}
        now={NOW}
        agent={resolveThreadProviderInstance(PROVIDERS, item.thread)}
        isPinned={item.pinned}
        hasQueuedMessages={item.pinned}
        wakeLabel={snoozeWakeLabelText}
        settledAt={item.variant === "slim" ? resolveSettledThreadTimestamp(item.thread) : null}
        onSelectThread={setOpen}
      >
        {item.pinned && (
          <ThreadSearchMatchExcerpt
            match={{ source: "assistant", snippet: "原件在开庭前交给法庭核对" } as never}
            query="开庭"
          />
        )}
      </Row>
    )
  }
  return (
    <ThreadBesideListContext value={{ environmentId: open.environmentId, threadId: open.id }}>
      <RowSurfaceContext value="bg-drawer">
        <View className="w-80 max-w-full self-center rounded-2xl bg-drawer p-1">
          {entries.map(draw)}
          {hiddenSettledCount > 0 && (
            <ShowMoreSettled
              hiddenCount={hiddenSettledCount}
              onPress={() => setSettledLimit((last) => last + THREAD_LIST_V2_SETTLED_PAGE_COUNT)}
            />
          )}
        </View>
      </RowSurfaceContext>
    </ThreadBesideListContext>
  )
}
