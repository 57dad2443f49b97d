/** How far the quick questions of this phone have come to one computer. */
export type QuickSyncComputerStatus =
  /** The computer was not paired by its QR code, so nothing can be encrypted for it. */
  | { readonly kind: "unpaired" }
  | { readonly kind: "abandoned"; readonly count: number }
  /** A conversation has waited for the computer for more than a day. */
  | { readonly kind: "overdue" }
  | { readonly kind: "pending"; readonly count: number }
  /** The computer sleeps, and finds this many conversations in its mailbox once it wakes. */
  | { readonly kind: "posted"; readonly count: number }
  | { readonly kind: "synced" }

type Statuses = ReadonlyArray<QuickSyncComputerStatus>

export const QUICK_SYNC_UNPAIRED_COPY = "手动添加的电脑不能同步对话，扫码配对后可以"
export const QUICK_SYNC_ALERT_TITLE = "对话同步"

const OVERDUE = "电脑还没收到，可能没开机或版本太旧"

const countOf = (statuses: Statuses, kind: "abandoned" | "pending"): number =>
  statuses.reduce((sum, status) => (status.kind === kind ? sum + status.count : sum), 0)

const has = (statuses: Statuses, kind: QuickSyncComputerStatus["kind"]) =>
  statuses.some((status) => status.kind === kind)

/** What a user who asked for a sync is told. `statuses` is null if they could not be read. */
export const quickSyncFeedback = (statuses: Statuses | null): string => {
  if (statuses === null) return "暂时无法读取同步状态，请稍后再看"
  if (statuses.every(({ kind }) => kind === "unpaired")) return "没有可同步的电脑"
  const abandoned = statuses.find((status) => status.kind === "abandoned")
  if (abandoned) return `有 ${abandoned.count} 条无法同步`
  if (has(statuses, "overdue")) return OVERDUE
  const pending = countOf(statuses, "pending")
  if (pending > 0) return `还有 ${pending} 条待送达`
  // Several computers mostly lack the same conversations, so these are not added up.
  const posted = Math.max(0, ...statuses.map((status) => (status.kind === "posted" ? status.count : 0)))
  return posted > 0 ? `已投递加密信箱，还有 ${posted} 条新对话待唤醒落盘。` : "已同步"
}

/** Null where all is well. */
export const summarizeQuickSyncIssues = (statuses: Statuses): string | null => {
  if (statuses.length === 0) return null
  const abandoned = countOf(statuses, "abandoned")
  if (abandoned > 0) return `有 ${abandoned} 条无法同步`
  if (has(statuses, "overdue")) return OVERDUE
  const pending = countOf(statuses, "pending")
  if (pending > 0) return `${pending} 条待送达`
  return statuses.every(({ kind }) => kind === "unpaired") ? QUICK_SYNC_UNPAIRED_COPY : null
}
