import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import { fieldsOf, isFilled } from "@quarnix/shared/jsonFields"
import { TASK_KINDS } from "./workLogEntryFrom"

type Activity = OrchestrationThreadActivity

/** Reports of these kinds say nothing that a later one of the same step does not say better. */
const SILENT_KINDS: ReadonlySet<string> = new Set([
  "tool.started",
  "tool.progress",
  "context-window.updated",
  "provider.approval.respond.failed",
  "provider.user-input.respond.failed"
])

const TERMINAL: ReadonlyArray<unknown> = [
  "completed",
  "failed",
  "declined",
  "stopped",
  "cancelled",
  "interrupted"
]

const isAgentTask = ({ payload }: Activity) => {
  const { agentKind, taskId } = fieldsOf(payload)
  return typeof taskId === "string" && agentKind === "agent"
}

const isTerminal = ({ payload }: Activity) => {
  const { status, timelineBypass } = fieldsOf(payload)
  return TERMINAL.includes(status) || (status === "idle" && timelineBypass === true)
}

/** Whether an activity only tells what a helper of the agent does within its own task. */
const isAgentInternal = (activity: Activity): boolean => {
  const { agentId, timelineBypass } = fieldsOf(activity.payload)
  const { kind } = activity
  if (!TASK_KINDS.has(kind)) return timelineBypass === true || isFilled(agentId)
  if (isAgentTask(activity)) return false
  if (isFilled(agentId)) return true
  const isEnd = kind === "task.completed" || (kind === "task.updated" && isTerminal(activity))
  return timelineBypass === true && !isEnd
}

export const isHiddenActivity = (activity: Activity): boolean => {
  const { kind, summary, tone } = activity
  const { detail } = fieldsOf(activity.payload)
  return (
    SILENT_KINDS.has(kind) ||
    ((kind === "setup-script.requested" || kind === "setup-script.started") && tone !== "error") ||
    (kind === "task.started" && !isAgentTask(activity)) ||
    (kind === "task.updated" && !isTerminal(activity)) ||
    summary === "Checkpoint captured" ||
    (kind === "runtime.warning" && summary.endsWith("(no displayable text content)")) ||
    // The plan itself stands in the conversation.
    ((kind === "tool.updated" || kind === "tool.completed") &&
      typeof detail === "string" &&
      detail.startsWith("ExitPlanMode:")) ||
    isAgentInternal(activity)
  )
}
