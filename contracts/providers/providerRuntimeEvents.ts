import * as Schema from "effect/Schema"
import {
  EventId,
  ProviderItemId,
  RuntimeItemId,
  RuntimeRequestId,
  RuntimeTaskId,
  ThreadId,
  TurnId
} from "../identifiers.ts"
import { ProviderApprovalOption } from "../orchestration/turnInputs.ts"
import { IsoDateTime, NonNegativeInt, TrimmedNonEmptyString } from "../schema.ts"
import { ProviderDriverKind, ProviderInstanceId } from "./providerInstances.ts"
import { ProviderUsageLimitsUpdate } from "./providerUsage.ts"
import { CanonicalRequestType, ItemLifecyclePayload, UserInputRequestedPayload } from "./runtimeItems.ts"
import {
  TaskCompletedPayload,
  TaskProgressPayload,
  TaskStartedPayload,
  TaskUpdatedPayload
} from "./runtimeTasks.ts"
import { ThreadTokenUsageSnapshot, TurnTokenUsage } from "./tokenUsage.ts"

const text = Schema.optionalKey(TrimmedNonEmptyString)
const anything = Schema.optionalKey(Schema.Unknown)
const object = Schema.Record(Schema.String, Schema.Unknown)

/** The agent's own message, and the protocol it came by. */
export const RuntimeEventRaw = Schema.Struct({
  source: Schema.Union([
    Schema.Literals([
      "codex.app-server.notification",
      "codex.app-server.request",
      "codex.eventmsg",
      "claude.sdk.message",
      "claude.sdk.permission",
      "codex.sdk.thread-event",
      "opencode.sdk.event",
      "acp.jsonrpc"
    ]),
    Schema.TemplateLiteral(["acp.", Schema.String, ".extension"])
  ]),
  method: text,
  messageType: text,
  payload: Schema.Unknown
})
export type RuntimeEventRaw = typeof RuntimeEventRaw.Type

const envelope = {
  eventId: EventId,
  provider: ProviderDriverKind,
  providerInstanceId: Schema.optionalKey(ProviderInstanceId),
  threadId: ThreadId,
  createdAt: IsoDateTime,
  turnId: Schema.optionalKey(TurnId),
  itemId: Schema.optionalKey(RuntimeItemId),
  requestId: Schema.optionalKey(RuntimeRequestId),
  /** What the agent itself calls the turn, the item and the request. */
  providerRefs: Schema.optionalKey(
    Schema.Struct({
      providerTurnId: text,
      providerItemId: Schema.optionalKey(ProviderItemId),
      providerRequestId: text
    })
  ),
  raw: Schema.optionalKey(RuntimeEventRaw)
}

const event = <const Type extends string, Payload extends Schema.Constraint>(type: Type, payload: Payload) =>
  Schema.Struct({ ...envelope, type: Schema.Literal(type), payload })

export const ProviderRuntimeTurnStatus = Schema.Literals(["completed", "failed", "interrupted", "cancelled"])
export type ProviderRuntimeTurnStatus = typeof ProviderRuntimeTurnStatus.Type

const PlanStep = Schema.Struct({
  step: TrimmedNonEmptyString,
  status: Schema.Literals(["pending", "inProgress", "completed"])
})

const sessionAndThreadEvents = [
  event("session.started", Schema.Struct({ message: text, resume: anything })),
  event("session.configured", Schema.Struct({ config: object })),
  event(
    "session.state.changed",
    Schema.Struct({
      state: Schema.Literals(["starting", "ready", "running", "waiting", "stopped", "error"]),
      reason: text,
      detail: anything
    })
  ),
  event(
    "session.exited",
    Schema.Struct({
      reason: text,
      recoverable: Schema.optionalKey(Schema.Boolean),
      exitKind: Schema.optionalKey(Schema.Literals(["graceful", "error"]))
    })
  ),
  event("thread.started", Schema.Struct({ providerThreadId: text })),
  event(
    "thread.state.changed",
    Schema.Struct({
      state: Schema.Literals(["active", "idle", "archived", "closed", "compacted", "error"]),
      beforeTokens: Schema.optionalKey(NonNegativeInt),
      afterTokens: Schema.optionalKey(NonNegativeInt),
      detail: anything
    })
  ),
  event("thread.metadata.updated", Schema.Struct({ name: text, metadata: Schema.optionalKey(object) })),
  event("thread.token-usage.updated", Schema.Struct({ usage: ThreadTokenUsageSnapshot })),
  event("thread.realtime.started", Schema.Struct({ realtimeSessionId: text })),
  event("thread.realtime.item-added", Schema.Struct({ item: Schema.Unknown })),
  event("thread.realtime.audio.delta", Schema.Struct({ audio: Schema.Unknown })),
  event("thread.realtime.error", Schema.Struct({ message: TrimmedNonEmptyString })),
  event("thread.realtime.closed", Schema.Struct({ reason: text }))
] as const

const turnEvents = [
  event("turn.started", Schema.Struct({ model: text, effort: text })),
  event(
    "turn.completed",
    Schema.Struct({
      state: ProviderRuntimeTurnStatus,
      stopReason: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString)),
      usage: anything,
      modelUsage: Schema.optionalKey(object),
      totalCostUsd: Schema.optionalKey(Schema.Number),
      errorMessage: text,
      tokenUsage: Schema.optionalKey(TurnTokenUsage)
    })
  ),
  event(
    "turn.aborted",
    Schema.Struct({ reason: TrimmedNonEmptyString, tokenUsage: Schema.optionalKey(TurnTokenUsage) })
  ),
  event(
    "turn.plan.updated",
    Schema.Struct({
      explanation: Schema.optionalKey(Schema.NullOr(TrimmedNonEmptyString)),
      plan: Schema.Array(PlanStep)
    })
  ),
  event("turn.proposed.delta", Schema.Struct({ delta: Schema.String })),
  event("turn.proposed.completed", Schema.Struct({ planMarkdown: TrimmedNonEmptyString })),
  event("turn.diff.updated", Schema.Struct({ unifiedDiff: Schema.String }))
] as const

const itemAndRequestEvents = [
  event("item.started", ItemLifecyclePayload),
  event("item.updated", ItemLifecyclePayload),
  event("item.completed", ItemLifecyclePayload),
  event(
    "content.delta",
    Schema.Struct({
      streamKind: Schema.Literals([
        "assistant_text",
        "reasoning_text",
        "reasoning_summary_text",
        "plan_text",
        "command_output",
        "file_change_output",
        "unknown"
      ]),
      delta: Schema.String,
      contentIndex: Schema.optionalKey(Schema.Int),
      summaryIndex: Schema.optionalKey(Schema.Int)
    })
  ),
  event(
    "request.opened",
    Schema.Struct({
      requestType: CanonicalRequestType,
      detail: text,
      appName: text,
      options: Schema.optionalKey(Schema.Array(ProviderApprovalOption)),
      args: anything
    })
  ),
  event(
    "request.resolved",
    Schema.Struct({ requestType: CanonicalRequestType, decision: text, resolution: anything })
  ),
  event("user-input.requested", UserInputRequestedPayload),
  event("user-input.resolved", Schema.Struct({ answers: object }))
] as const

const output = Schema.optionalKey(Schema.String)

const taskAndToolEvents = [
  event("task.started", TaskStartedPayload),
  event("task.progress", TaskProgressPayload),
  event("task.updated", TaskUpdatedPayload),
  event("task.completed", TaskCompletedPayload),
  event(
    "hook.started",
    Schema.Struct({
      hookId: TrimmedNonEmptyString,
      hookName: TrimmedNonEmptyString,
      hookEvent: TrimmedNonEmptyString
    })
  ),
  event(
    "hook.progress",
    Schema.Struct({ hookId: TrimmedNonEmptyString, output, stdout: output, stderr: output })
  ),
  event(
    "hook.completed",
    Schema.Struct({
      hookId: TrimmedNonEmptyString,
      outcome: Schema.Literals(["success", "error", "cancelled"]),
      output,
      stdout: output,
      stderr: output,
      exitCode: Schema.optionalKey(Schema.Int)
    })
  ),
  event(
    "tool.progress",
    Schema.Struct({
      toolUseId: text,
      toolName: text,
      summary: text,
      elapsedSeconds: Schema.optionalKey(Schema.Number),
      taskId: Schema.optionalKey(RuntimeTaskId),
      parentToolUseId: text
    })
  ),
  event(
    "tool.summary",
    Schema.Struct({
      summary: TrimmedNonEmptyString,
      precedingToolUseIds: Schema.optionalKey(Schema.Array(TrimmedNonEmptyString))
    })
  )
] as const

const noticeEvents = [
  event(
    "auth.status",
    Schema.Struct({
      isAuthenticating: Schema.optionalKey(Schema.Boolean),
      output: Schema.optionalKey(Schema.Array(Schema.String)),
      error: text
    })
  ),
  event("account.updated", Schema.Struct({ account: Schema.Unknown })),
  event("account.rate-limits.updated", Schema.Struct({ limits: ProviderUsageLimitsUpdate })),
  event("mcp.status.updated", Schema.Struct({ status: Schema.Unknown })),
  event("mcp.oauth.completed", Schema.Struct({ success: Schema.Boolean, name: text, error: text })),
  event(
    "model.rerouted",
    Schema.Struct({
      fromModel: TrimmedNonEmptyString,
      toModel: TrimmedNonEmptyString,
      reason: TrimmedNonEmptyString
    })
  ),
  event(
    "config.warning",
    Schema.Struct({ summary: TrimmedNonEmptyString, details: text, path: text, range: anything })
  ),
  event("deprecation.notice", Schema.Struct({ summary: TrimmedNonEmptyString, details: text })),
  event(
    "files.persisted",
    Schema.Struct({
      files: Schema.Array(Schema.Struct({ filename: TrimmedNonEmptyString, fileId: TrimmedNonEmptyString })),
      failed: Schema.optionalKey(
        Schema.Array(Schema.Struct({ filename: TrimmedNonEmptyString, error: TrimmedNonEmptyString }))
      )
    })
  ),
  event(
    "tool.denied",
    Schema.Struct({ toolName: TrimmedNonEmptyString, toolUseId: text, reason: text, agentId: text })
  ),
  event("runtime.warning", Schema.Struct({ message: TrimmedNonEmptyString, detail: anything })),
  event(
    "runtime.error",
    Schema.Struct({
      message: TrimmedNonEmptyString,
      class: Schema.optionalKey(
        Schema.Literals([
          "provider_error",
          "transport_error",
          "permission_error",
          "validation_error",
          "unknown"
        ])
      ),
      detail: anything
    })
  )
] as const

/** What an agent does while it works on a thread, in one vocabulary for all agents. */
export const ProviderRuntimeEventV2 = Schema.Union([
  ...sessionAndThreadEvents,
  ...turnEvents,
  ...itemAndRequestEvents,
  ...taskAndToolEvents,
  ...noticeEvents
])
export type ProviderRuntimeEventV2 = typeof ProviderRuntimeEventV2.Type

export const ProviderRuntimeEvent = ProviderRuntimeEventV2
export type ProviderRuntimeEvent = ProviderRuntimeEventV2
