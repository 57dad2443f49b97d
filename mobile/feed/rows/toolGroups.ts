import { type PullRequestAction, resolveWorkEntryToolPresentation } from "../worklog/productTools"
import { normalizeCompactToolLabel } from "../worklog/stepLabels"
import { workEntryIndicatesToolFailure, workLogEntryIsToolLike } from "../worklog/toolOutcome"
import type { WorkLogEntry } from "../worklog/workLogEntry"

// Steps of the same kind are counted together: "读了 3 个文件和运行了 2 条命令".

/** The kind of work that a step counts as. */
type ToolGroupActionKind =
  | PullRequestAction
  | "read"
  | "edit"
  | "command"
  | "device"
  | "browser"
  | "search"
  | "code-search"
  | "other"
  | "update"

/** The kind of all steps of a group, from which its icon follows. */
export type ToolGroupSummaryKind =
  | ToolGroupActionKind
  | "pull-request"
  | "mixed"
  | "dynamic-tool"
  | "agent-tool"
  | "tone-tool"

type Entries = ReadonlyArray<WorkLogEntry>

const compactLabel = ({ label, toolTitle }: WorkLogEntry) => normalizeCompactToolLabel(toolTitle ?? label)

/** Leaves out a bare report that a step has begun once the same step has ended. */
export const omitSupersededLifecycleMarkers = <Item>(
  items: ReadonlyArray<Item>,
  entryOf: (item: Item) => WorkLogEntry
): ReadonlyArray<Item> => {
  const finished = new Set<string>()
  const kept: Array<Item> = []
  for (const item of items.toReversed()) {
    const entry = entryOf(item)
    const { itemType, sourceActivityKind: kind, toolCallId, toolLifecycleStatus: status, turnId } = entry
    const key = JSON.stringify([turnId, itemType, compactLabel(entry)])
    const isMarker = toolCallId === undefined && status === undefined && kind === "tool.updated"
    if (isMarker && finished.has(key)) continue
    kept.push(item)
    if (kind === "tool.completed" || (status !== undefined && status !== "inProgress")) finished.add(key)
  }
  return kept.toReversed()
}

export const toolGroupAction = (entry: WorkLogEntry): ToolGroupActionKind => {
  const { changedFiles, command, itemType, requestKind, toolTitle, viewedImagePath } = entry
  if (entry.sourceActivityKind.startsWith("approval.")) return "update"
  const presentation = resolveWorkEntryToolPresentation(entry)
  if (presentation?.action) return presentation.action
  if (presentation?.icon === "browser" || presentation?.icon === "device") return presentation.icon
  const isReadTool = itemType === "dynamic_tool_call" && toolTitle?.toLowerCase() === "read file"
  if (requestKind === "file-read" || itemType === "image_view" || viewedImagePath || isReadTool) return "read"
  if (requestKind === "file-change" || itemType === "file_change" || changedFiles) return "edit"
  if (requestKind === "command" || itemType === "command_execution" || command) return "command"
  if (itemType === "web_search") return /\bgrep\b/i.test(compactLabel(entry)) ? "code-search" : "search"
  return workLogEntryIsToolLike(entry) ? "other" : "update"
}

/** Kinds that count failed steps, too: "运行了 2 条命令" is true even if one of them failed. */
const ATTEMPTS: ReadonlySet<ToolGroupActionKind> = new Set([
  "command",
  "device",
  "browser",
  "search",
  "code-search",
  "update"
])

const PHRASE: Readonly<Record<ToolGroupActionKind, (count: number) => string>> = {
  "link-pr": (count) => `关联了 ${count} 个拉取请求`,
  "unlink-pr": (count) => `取消关联了 ${count} 个拉取请求`,
  "list-prs": (count) => (count === 1 ? "查看了关联的拉取请求" : `查看关联的拉取请求 ${count} 次`),
  read: (count) => `读了 ${count} 个文件`,
  edit: (count) => `改了 ${count} 个文件`,
  command: (count) => `运行了 ${count} 条命令`,
  device: (count) => `操作设备 ${count} 次`,
  browser: (count) => `使用浏览器 ${count} 次`,
  search: (count) => `搜索网页 ${count} 次`,
  "code-search": (count) => `搜索代码 ${count} 次`,
  other: (count) => `用了 ${count} 个工具`,
  update: (count) => `收到 ${count} 条更新`
}

/** A file that was changed twice is one file. */
const toolGroupActionCount = (action: ToolGroupActionKind, entries: Entries): number =>
  action === "edit"
    ? new Set(entries.flatMap((entry): ReadonlyArray<unknown> => entry.changedFiles ?? [entry])).size
    : entries.length

/** "A、B和C", with blanks around "和" where Latin letters or digits stand beside it. */
const joinChineseList = (parts: ReadonlyArray<string>): string => {
  const last = parts.at(-1) ?? ""
  if (parts.length < 2) return last
  const before = parts.slice(0, -1).join("、")
  return `${before}${/[a-z\d]$/i.test(before) ? " " : ""}和${/^[a-z\d]/i.test(last) ? " " : ""}${last}`
}

const sourcesPhrase = (entries: Entries): ReadonlyArray<string> => {
  const sources = [...new Map(entries.map(({ toolSource }) => [toolSource!.key, toolSource!])).values()]
  if (sources.length === 0) return []
  const names = joinChineseList(sources.map(({ name }) => name))
  return [`用了 ${names}${sources.every(({ kind }) => kind === "integration") ? " 集成" : ""}`]
}

/** A file that could not be read or changed is not counted among those that were. */
const claimedAction = (entry: WorkLogEntry): ToolGroupActionKind => {
  const action = toolGroupAction(entry)
  return workEntryIndicatesToolFailure(entry) && !ATTEMPTS.has(action) ? "other" : action
}

export const summarizeToolGroup = (entries: Entries): string => {
  const steps = omitSupersededLifecycleMarkers(entries, (item) => item)
  const namesSource = (entry: WorkLogEntry) =>
    entry.toolSource !== undefined && resolveWorkEntryToolPresentation(entry)?.icon !== "pull-request"
  const actions = Map.groupBy(
    steps.filter((entry) => !namesSource(entry)),
    claimedAction
  )
  return joinChineseList([
    ...sourcesPhrase(steps.filter(namesSource)),
    ...[...actions].map(([action, same]) => PHRASE[action](toolGroupActionCount(action, same)))
  ])
}

const kindOfOther = ({ itemType, taskId, tone }: WorkLogEntry): ToolGroupSummaryKind => {
  if (itemType === "mcp_tool_call") return "other"
  if (itemType === "dynamic_tool_call") return "dynamic-tool"
  if (itemType === "collab_agent_tool_call" || taskId !== undefined || tone === "thinking")
    return "agent-tool"
  return tone === "tool" ? "tone-tool" : "other"
}

export const toolGroupSummaryKind = (entries: Entries): ToolGroupSummaryKind => {
  const isPullRequest = (entry: WorkLogEntry) =>
    resolveWorkEntryToolPresentation(entry)?.icon === "pull-request"
  if (entries.length > 0 && entries.every(isPullRequest)) return "pull-request"
  const only = (kinds: ReadonlyArray<ToolGroupSummaryKind>) =>
    new Set(kinds).size === 1 ? kinds[0]! : "mixed"
  const action = only(entries.map(toolGroupAction))
  return action === "other" ? only(entries.map(kindOfOther)) : action
}
