import { fieldsOf, isFilled } from "@quarnix/shared/jsonFields"
import type { ToolLifecycleStatus, WorkLogEntry } from "./workLogEntry"

const STATUS: ReadonlyMap<unknown, ToolLifecycleStatus> = new Map<unknown, ToolLifecycleStatus>([
  ["pending", "inProgress"],
  ["running", "inProgress"],
  ["waiting", "inProgress"],
  ["inProgress", "inProgress"],
  ["completed", "completed"],
  ["failed", "failed"],
  ["declined", "declined"],
  ["stopped", "stopped"],
  ["cancelled", "stopped"],
  ["interrupted", "stopped"]
])

export const extractWorkLogToolLifecycleStatus = (payload: unknown): ToolLifecycleStatus | undefined => {
  const { status, taskType } = fieldsOf(payload)
  return status === "idle" && taskType === "subagent_batch" ? "stopped" : STATUS.get(status)
}

/** The status of a step in the row that shows what the agent is doing now. */
export const liveActivityToolStatus = (
  status: ToolLifecycleStatus | undefined,
  isLive: boolean
): ToolLifecycleStatus => {
  if (status === "failed" || status === "declined" || status === "stopped") return status
  return isLive || status === "inProgress" ? "inProgress" : "completed"
}

export const workLogEntryIsToolLike = ({ command, itemType, requestKind, tone }: WorkLogEntry): boolean =>
  tone !== "info" || isFilled(command) || requestKind !== undefined || itemType !== undefined

/**
 * A step has failed when the agent says so, or the exit code of its command. What a command wrote says nothing: a search
 * that finds no files has done its work.
 */
export const workEntryIndicatesToolFailure = ({
  exitCode = 0,
  tone,
  toolLifecycleStatus
}: WorkLogEntry): boolean =>
  tone === "error" || toolLifecycleStatus === "failed" || toolLifecycleStatus === "declined" || exitCode !== 0

export const workEntryIndicatesToolSuccess = (entry: WorkLogEntry): boolean =>
  workLogEntryIsToolLike(entry) &&
  !workEntryIndicatesToolFailure(entry) &&
  entry.tone !== "thinking" &&
  entry.toolLifecycleStatus !== "inProgress" &&
  entry.toolLifecycleStatus !== "stopped"
