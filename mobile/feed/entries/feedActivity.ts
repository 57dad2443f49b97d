import {
  workEntryIndicatesToolFailure,
  workEntryIndicatesToolSuccess,
  workLogEntryIsToolLike
} from "../worklog/toolOutcome"
import type { ToolLifecycleStatus, WorkLogEntry } from "../worklog/workLogEntry"
import {
  workEntryCanExpand,
  workEntryCopyText,
  workEntryFullDetail,
  workEntryPreview,
  workEntrySummary
} from "./stepTexts"

export type WorkRowIcon =
  | "agent"
  | "message"
  | "warning"
  | "browser"
  | "computer"
  | "command"
  | "eye"
  | "edit"
  | "globe"
  | "wrench"
  | "hammer"
  | "alert"
  | "zap"
  | "check"

/** One step of the agent, as a feed shows it. */
export interface ThreadFeedActivity {
  readonly id: string
  readonly createdAt: string
  readonly turnId: string | null
  /** Names the step on one line. */
  readonly summary: string
  readonly detail: string | null
  readonly canExpand: boolean
  readonly getFullDetail: () => string | null
  readonly getCopyText: () => string
  readonly icon: WorkRowIcon
  readonly toolLike: boolean
  /** The outcome of the step. Null for a step that never has one. */
  readonly status: "success" | "failure" | "neutral" | null
  readonly lifecycleStatus?: ToolLifecycleStatus
  readonly workEntry: WorkLogEntry
}

const iconOfTool = (entry: WorkLogEntry): WorkRowIcon | null => {
  const { changedFiles, command, itemType, requestKind, toolSurface } = entry
  if (toolSurface) return toolSurface
  if (requestKind === "command") return "command"
  if (requestKind === "file-read") return "eye"
  if (requestKind === "file-change") return "edit"
  if (itemType === "command_execution" || command !== undefined) return "command"
  if (itemType === "file_change" || changedFiles !== undefined) return "edit"
  switch (itemType) {
    case "web_search":
      return "globe"
    case "image_view":
      return "eye"
    case "mcp_tool_call":
      return "wrench"
    case "dynamic_tool_call":
    case "collab_agent_tool_call":
      return "hammer"
    default:
      return null
  }
}

const ICON_OF_TONE = { error: "alert", thinking: "agent", tool: "zap", info: "check" } as const

const iconOf = (entry: WorkLogEntry): WorkRowIcon => {
  const { agentSpawn, questionAnswer, sourceActivityKind: kind, tone } = entry
  if (agentSpawn) return "agent"
  if (questionAnswer || kind.startsWith("user-input.")) return "message"
  if (kind === "runtime.warning") return "warning"
  return iconOfTool(entry) ?? ICON_OF_TONE[tone]
}

const statusOf = (entry: WorkLogEntry): ThreadFeedActivity["status"] => {
  const { agentSpawn, toolLifecycleStatus } = entry
  if (agentSpawn) {
    return toolLifecycleStatus === "failed" || toolLifecycleStatus === "declined"
      ? "failure"
      : toolLifecycleStatus === "completed"
        ? "success"
        : "neutral"
  }
  if (!workLogEntryIsToolLike(entry)) return null
  if (workEntryIndicatesToolFailure(entry)) return "failure"
  return workEntryIndicatesToolSuccess(entry) ? "success" : "neutral"
}

/** Makes a text when it is first needed: some show only once their step is opened. */
const onFirstUse = <Text>(make: () => Text): (() => Text) => {
  let made: { readonly text: Text } | undefined
  return () => (made ??= { text: make() }).text
}

export const toThreadFeedActivity = (entry: WorkLogEntry): ThreadFeedActivity => {
  const { createdAt, id, toolLifecycleStatus, turnId } = entry
  return {
    id,
    createdAt,
    turnId,
    summary: workEntrySummary(entry),
    detail: workEntryPreview(entry),
    canExpand: workEntryCanExpand(entry),
    getFullDetail: onFirstUse(() => workEntryFullDetail(entry)),
    getCopyText: onFirstUse(() => workEntryCopyText(entry)),
    icon: iconOf(entry),
    toolLike: workLogEntryIsToolLike(entry),
    status: statusOf(entry),
    ...(toolLifecycleStatus && { lifecycleStatus: toolLifecycleStatus }),
    workEntry: entry
  }
}
