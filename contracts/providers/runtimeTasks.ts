import * as Schema from "effect/Schema"
import { RuntimeTaskId } from "../identifiers.ts"
import { IsoDateTime, NonNegativeInt, TrimmedNonEmptyString } from "../schema.ts"
import { RuntimeTaskUsage } from "./tokenUsage.ts"

const text = Schema.optionalKey(TrimmedNonEmptyString)
const count = Schema.optionalKey(NonNegativeInt)

export const TaskWorkflowPhase = Schema.Struct({ index: NonNegativeInt, title: TrimmedNonEmptyString })
export type TaskWorkflowPhase = typeof TaskWorkflowPhase.Type

/** Where more about a task's run is to be found. */
export const TaskRunHandles = Schema.Struct({
  runId: text,
  scriptPath: text,
  transcriptDir: text,
  sessionUrl: text
})
export type TaskRunHandles = typeof TaskRunHandles.Type

/** Which agent runs a task, and the task's place in a workflow. */
export const TaskAgentLinkage = Schema.Struct({
  taskType: text,
  agentKind: Schema.optionalKey(Schema.Literals(["agent", "background"])),
  agentId: text,
  title: text,
  role: text,
  model: text,
  effort: text,
  toolUseId: text,
  parentAgentId: text,
  workflowName: text,
  agentIndex: count,
  phaseIndex: count,
  phaseTitle: text,
  phases: Schema.optionalKey(Schema.Array(TaskWorkflowPhase)),
  attempt: count,
  runHandles: Schema.optionalKey(TaskRunHandles),
  outputFile: text,
  agentPath: text,
  timelineBypass: Schema.optionalKey(Schema.Boolean)
})
export type TaskAgentLinkage = typeof TaskAgentLinkage.Type

export const RuntimeTaskStatus = Schema.Literals([
  "pending",
  "running",
  "waiting",
  "idle",
  "completed",
  "failed",
  "cancelled",
  "interrupted"
])
export type RuntimeTaskStatus = typeof RuntimeTaskStatus.Type

/** Tasks that only watch something or run a command. */
export const MONITOR_TASK_TYPES: ReadonlySet<string> = new Set([
  "monitor",
  "monitor_mcp",
  "local_bash",
  "shell"
])

export const INERT_TASK_TYPES: ReadonlySet<string> = new Set(["plan", "dream"])

/** Whether a task is an agent's own work, or goes on in the background. */
export const classifyTaskAgentKind = (task: {
  readonly taskType?: string | undefined
  readonly agentId?: string | undefined
}): "agent" | "background" => {
  if (task.taskType === undefined) return task.agentId?.trim() ? "background" : "agent"
  return MONITOR_TASK_TYPES.has(task.taskType) || INERT_TASK_TYPES.has(task.taskType) ? "background" : "agent"
}

export const TaskStartedPayload = Schema.Struct({
  taskId: RuntimeTaskId,
  description: text,
  ...TaskAgentLinkage.fields
})

export const TaskProgressPayload = Schema.Struct({
  taskId: RuntimeTaskId,
  description: TrimmedNonEmptyString,
  summary: text,
  usage: Schema.optionalKey(Schema.Unknown),
  typedUsage: Schema.optionalKey(RuntimeTaskUsage),
  lastToolName: text,
  status: Schema.optionalKey(RuntimeTaskStatus),
  error: text,
  ...TaskAgentLinkage.fields
})

export const TaskUpdatedPayload = Schema.Struct({
  taskId: RuntimeTaskId,
  status: Schema.optionalKey(RuntimeTaskStatus),
  description: text,
  error: text,
  endedAt: Schema.optionalKey(IsoDateTime),
  isBackgrounded: Schema.optionalKey(Schema.Boolean),
  ...TaskAgentLinkage.fields
})

export const TaskCompletedPayload = Schema.Struct({
  taskId: RuntimeTaskId,
  /** "stopped" occurs only here. */
  status: Schema.Literals(["completed", "failed", "stopped"]),
  summary: text,
  usage: Schema.optionalKey(Schema.Unknown),
  typedUsage: Schema.optionalKey(RuntimeTaskUsage),
  ...TaskAgentLinkage.fields
})
