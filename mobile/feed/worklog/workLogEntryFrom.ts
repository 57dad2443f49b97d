import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import { UserInputAttachmentAnswerPayload } from "@quarnix/contracts/orchestration/turnInputs"
import { ToolLifecycleItemType } from "@quarnix/contracts/providers/toolActivity"
import { fieldsOf, isFilled, isJsonObject, type JsonObject, trimmed } from "@quarnix/shared/jsonFields"
import * as Schema from "effect/Schema"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { requestKindFromRequestType } from "../requests/pendingRequests"
import { parseVeskoraActivityMeta } from "./activityMeta"
import { namedFiles } from "./changedFiles"
import { extractToolCommand, stripTrailingExitCode, type ToolCommand } from "./commandLine"
import { commandDetailRepeatsCommand, extractCommandOutputText } from "./commandOutput"
import { extractToolActivityPresentation } from "./toolHints"
import { extractWorkLogToolLifecycleStatus } from "./toolOutcome"
import type { WorkLogEntry } from "./workLogEntry"

type Activity = OrchestrationThreadActivity

export const TASK_KINDS: ReadonlySet<string> = new Set([
  "task.started",
  "task.progress",
  "task.updated",
  "task.completed"
])

/** A plain set, because it is asked for every step of a long thread, and a schema would be slower. */
const ITEM_TYPES: ReadonlySet<unknown> = new Set(ToolLifecycleItemType.literals)
const isToolLifecycleItemType = (value: unknown): value is ToolLifecycleItemType => ITEM_TYPES.has(value)

const isAnswerPayload = Schema.is(UserInputAttachmentAnswerPayload)

const text = (value: unknown): string | undefined => (isFilled(value) ? value : undefined)

/** Leaves out fields that are null or undefined. */
const present = <Record extends object>(record: Record) => {
  const known: { [Key in keyof Record]?: NonNullable<Record[Key]> } = {}
  for (const key in record) {
    const value = record[key]
    if (value !== undefined && value !== null) known[key] = value
  }
  return known
}

const requestKindOf = ({ requestKind, requestType }: JsonObject) =>
  requestKind === "command" || requestKind === "file-read" || requestKind === "file-change"
    ? requestKind
    : requestKindFromRequestType(requestType)

interface Outcome {
  readonly detail?: string | undefined
  readonly exitCode?: number | undefined
}

const outcomeOf = (
  payload: JsonObject,
  { command, rawCommand }: ToolCommand,
  toolTitle: string | undefined
): Outcome => {
  const { data, detail } = payload
  const told = typeof detail === "string" ? stripTrailingExitCode(detail) : { output: null }
  const output = command === null ? null : extractCommandOutputText(data)
  const read = output === null ? told : stripTrailingExitCode(output)
  const exitCode = read.exitCode ?? told.exitCode
  if (output !== null && read.output !== null) return { exitCode, detail: read.output }
  const repeats =
    told.output === null ||
    told.output === toolTitle ||
    commandDetailRepeatsCommand({
      detail: told.output,
      command,
      rawCommand,
      toolName: fieldsOf(data)["toolName"],
      data: isJsonObject(data) ? data : null
    })
  return { exitCode, detail: repeats ? undefined : (told.output ?? undefined) }
}

const taskFieldsOf = (payload: JsonObject) => ({
  taskId: text(payload["taskId"]),
  isBackgroundTask: payload["agentKind"] === "agent" ? undefined : (true as const),
  agentSpawnToolCallId: trimmed(payload["toolUseId"]),
  isWorkflowCoordinator:
    payload["taskType"] === "local_workflow" || text(payload["workflowName"]) !== undefined
      ? (true as const)
      : undefined
})

const toolDataOf = ({ data, itemType }: JsonObject): unknown => {
  if (itemType !== "mcp_tool_call") return undefined
  const { item, toolName } = fieldsOf(data)
  return typeof toolName === "string" ? (item ?? data) : item
}

const statusOf = ({ kind, payload, tone }: Activity) => {
  const told = extractWorkLogToolLifecycleStatus(payload)
  if (told !== undefined) return told
  if (kind === "tool.completed" || kind === "task.completed") return tone === "error" ? "failed" : "completed"
  return TASK_KINDS.has(kind) && fieldsOf(payload)["status"] === "idle" ? "completed" : undefined
}

/** Errors of the agent's program are often English. What is not Chinese is replaced by a general sentence, or left out. */
const readableFailure = (label: string, detail: string | undefined) => ({
  label: userFacingErrorText(label, "运行出错了"),
  detail: userFacingErrorText(detail, "") || undefined
})

export const toDerivedWorkLogEntry = (activity: Activity): WorkLogEntry => {
  const { createdAt, id, kind, summary, tone, turnId } = activity
  const payload = fieldsOf(activity.payload)
  const isTask = TASK_KINDS.has(kind)
  const isRuntimeNote = kind === "runtime.error" || kind === "runtime.warning"
  const toolTitle = trimmed(payload["title"])
  const command = extractToolCommand(payload)
  const taskSummary = isTask ? text(payload["summary"]) : undefined
  const taskDetail = isTask && !taskSummary && !toolTitle ? text(payload["detail"]) : undefined
  const outcome: Outcome = taskDetail === undefined ? outcomeOf(payload, command, toolTitle) : {}
  const failure = isTask && isFilled(payload["error"]) ? payload["error"] : undefined
  const told = {
    label: taskSummary ?? taskDetail ?? summary,
    detail: failure ?? outcome.detail ?? (isRuntimeNote ? trimmed(payload["message"]) : undefined)
  }
  const itemType = payload["itemType"]
  return {
    id,
    createdAt,
    turnId,
    label: told.label,
    tone: kind === "task.progress" ? "thinking" : tone === "approval" ? "info" : tone,
    sourceActivityKind: kind,
    ...extractToolActivityPresentation(payload),
    ...present({
      questionAnswer:
        kind === "user-input.answer-submitted" && isAnswerPayload(payload) ? payload : undefined,
      toolCallId: trimmed(payload["toolCallId"]) ?? trimmed(fieldsOf(payload["data"])["toolCallId"]),
      veskora: parseVeskoraActivityMeta(payload["veskora"]),
      detail: told.detail,
      exitCode: outcome.exitCode,
      viewedImagePath: trimmed(fieldsOf(payload["data"])["imagePath"]),
      ...command,
      ...namedFiles(payload),
      toolTitle,
      toolData: toolDataOf(payload),
      itemType: isToolLifecycleItemType(itemType) ? itemType : undefined,
      requestKind: requestKindOf(payload),
      toolLifecycleStatus: statusOf(activity)
    }),
    ...(isTask && present(taskFieldsOf(payload))),
    ...((isRuntimeNote || failure !== undefined) && present(readableFailure(told.label, told.detail)))
  } as WorkLogEntry
}
