import * as Schema from "effect/Schema"
import { ProjectId, ThreadId } from "../identifiers.ts"
import {
  IsoDateTime,
  NonNegativeInt,
  OpaqueFailure,
  TrimmedNonEmptyString,
  TrimmedString
} from "../schema.ts"
import { ClientOrchestrationCommand, DispatchResult } from "./orchestrationCommands.ts"
import { OrchestrationShellSnapshot } from "./orchestrationReadModel.ts"
import {
  OrchestrationShellStreamItem,
  OrchestrationSubscribeShellInput,
  OrchestrationSubscribeThreadInput,
  OrchestrationThreadStreamItem
} from "./orchestrationStreams.ts"
import { ProviderApprovalDecision } from "./turnInputs.ts"

export const ORCHESTRATION_WS_METHODS = {
  dispatchCommand: "orchestration.dispatchCommand",
  getWorkflowScript: "orchestration.getWorkflowScript",
  getTurnDiff: "orchestration.getTurnDiff",
  getFullThreadDiff: "orchestration.getFullThreadDiff",
  searchThreads: "orchestration.searchThreads",
  getArchivedShellSnapshot: "orchestration.getArchivedShellSnapshot",
  subscribeShell: "orchestration.subscribeShell",
  subscribeThread: "orchestration.subscribeThread"
} as const

const TurnCountFields = { fromTurnCount: NonNegativeInt, toTurnCount: NonNegativeInt }

export const OrchestrationTurnDiffRange = Schema.makeFilter(
  (range: { readonly fromTurnCount: number; readonly toTurnCount: number }) =>
    range.fromTurnCount > range.toTurnCount
      ? "fromTurnCount must be less than or equal to toTurnCount"
      : undefined
)

export const TurnCountRange = Schema.Struct(TurnCountFields).check(OrchestrationTurnDiffRange)
export type TurnCountRange = typeof TurnCountRange.Type

export const OrchestrationGetTurnDiffInput = Schema.Struct({
  ...TurnCountFields,
  threadId: ThreadId,
  ignoreWhitespace: Schema.optionalKey(Schema.Boolean)
}).check(OrchestrationTurnDiffRange)
export type OrchestrationGetTurnDiffInput = typeof OrchestrationGetTurnDiffInput.Type

/** Asks for all changes from the start of the thread up to `toTurnCount`. */
export const OrchestrationGetFullThreadDiffInput = Schema.Struct({
  threadId: ThreadId,
  toTurnCount: NonNegativeInt,
  ignoreWhitespace: Schema.optionalKey(Schema.Boolean)
})
export type OrchestrationGetFullThreadDiffInput = typeof OrchestrationGetFullThreadDiffInput.Type

export const ThreadTurnDiff = Schema.Struct({
  ...TurnCountFields,
  threadId: ThreadId,
  diff: Schema.String
}).check(OrchestrationTurnDiffRange)
export type ThreadTurnDiff = typeof ThreadTurnDiff.Type

export const OrchestrationGetTurnDiffResult = ThreadTurnDiff
export type OrchestrationGetTurnDiffResult = ThreadTurnDiff

export const OrchestrationGetFullThreadDiffResult = ThreadTurnDiff
export type OrchestrationGetFullThreadDiffResult = ThreadTurnDiff

export const OrchestrationGetWorkflowScriptInput = Schema.Struct({
  threadId: ThreadId,
  scriptPath: TrimmedNonEmptyString
})
export type OrchestrationGetWorkflowScriptInput = typeof OrchestrationGetWorkflowScriptInput.Type

export const OrchestrationGetWorkflowScriptResult = Schema.Struct({
  scriptPath: TrimmedNonEmptyString,
  contents: Schema.String,
  /** True if the contents were cut short. */
  truncated: Schema.Boolean
})
export type OrchestrationGetWorkflowScriptResult = typeof OrchestrationGetWorkflowScriptResult.Type

export const OrchestrationSearchThreadsInput = Schema.Struct({
  query: TrimmedString.check(Schema.isMinLength(2), Schema.isMaxLength(200)),
  limit: Schema.optionalKey(Schema.Int.check(Schema.isBetween({ minimum: 1, maximum: 50 })))
})
export type OrchestrationSearchThreadsInput = typeof OrchestrationSearchThreadsInput.Type

/** Whose message matched the search. */
export const OrchestrationThreadSearchSource = Schema.Literals(["user", "assistant"])
export type OrchestrationThreadSearchSource = typeof OrchestrationThreadSearchSource.Type

export const OrchestrationThreadSearchMatch = Schema.Struct({
  threadId: ThreadId,
  projectId: ProjectId,
  source: OrchestrationThreadSearchSource,
  snippet: Schema.String.check(Schema.isMaxLength(240)),
  messageCreatedAt: Schema.NullOr(IsoDateTime)
})
export type OrchestrationThreadSearchMatch = typeof OrchestrationThreadSearchMatch.Type

export const OrchestrationSearchThreadsResult = Schema.Struct({
  matches: Schema.Array(OrchestrationThreadSearchMatch)
})
export type OrchestrationSearchThreadsResult = typeof OrchestrationSearchThreadsResult.Type

const Reported = { message: TrimmedNonEmptyString, cause: Schema.optionalKey(OpaqueFailure) }

export class OrchestrationGetSnapshotError extends Schema.TaggedError<OrchestrationGetSnapshotError>()(
  "OrchestrationGetSnapshotError",
  Reported
) {}

export class OrchestrationDispatchCommandError extends Schema.TaggedError<OrchestrationDispatchCommandError>()(
  "OrchestrationDispatchCommandError",
  {
    ...Reported,
    /** Set when the turn failed, and the thread that had been created for it was deleted again. */
    bootstrapThreadDisposition: Schema.optionalKey(Schema.Literal("deleted"))
  }
) {}

export class OrchestrationGetTurnDiffError extends Schema.TaggedError<OrchestrationGetTurnDiffError>()(
  "OrchestrationGetTurnDiffError",
  Reported
) {}

export class OrchestrationGetFullThreadDiffError extends Schema.TaggedError<OrchestrationGetFullThreadDiffError>()(
  "OrchestrationGetFullThreadDiffError",
  Reported
) {}

export class OrchestrationSearchThreadsError extends Schema.TaggedError<OrchestrationSearchThreadsError>()(
  "OrchestrationSearchThreadsError",
  Reported
) {}

const WORKFLOW_SCRIPT_MESSAGES = {
  "invalid-path": "Workflow scripts must be absolute .js paths.",
  "root-unavailable": "Script root unavailable.",
  "not-found": "Script not found.",
  "outside-root": "Script path is outside the workflow scripts root.",
  "not-js": "Resolved script is not a .js file.",
  "not-regular-file": "Script is not a regular file.",
  "changed-during-read": "Script changed between resolution and open.",
  "read-failed": "Script read failed."
} as const

export class OrchestrationGetWorkflowScriptError extends Schema.TaggedError<OrchestrationGetWorkflowScriptError>()(
  "OrchestrationGetWorkflowScriptError",
  {
    reason: Schema.Literals([
      "invalid-path",
      "root-unavailable",
      "not-found",
      "outside-root",
      "not-js",
      "not-regular-file",
      "changed-during-read",
      "read-failed"
    ]),
    scriptPath: Schema.String,
    cause: Schema.optionalKey(OpaqueFailure)
  }
) {
  override get message(): string {
    return WORKFLOW_SCRIPT_MESSAGES[this.reason]
  }
}

/** What each method takes and gives; for a stream, one of its items. */
export const OrchestrationRpcSchemas = {
  dispatchCommand: { input: ClientOrchestrationCommand, output: DispatchResult },
  getWorkflowScript: {
    input: OrchestrationGetWorkflowScriptInput,
    output: OrchestrationGetWorkflowScriptResult
  },
  getTurnDiff: { input: OrchestrationGetTurnDiffInput, output: OrchestrationGetTurnDiffResult },
  getFullThreadDiff: {
    input: OrchestrationGetFullThreadDiffInput,
    output: OrchestrationGetFullThreadDiffResult
  },
  searchThreads: { input: OrchestrationSearchThreadsInput, output: OrchestrationSearchThreadsResult },
  getArchivedShellSnapshot: { input: Schema.Struct({}), output: OrchestrationShellSnapshot },
  subscribeThread: { input: OrchestrationSubscribeThreadInput, output: OrchestrationThreadStreamItem },
  subscribeShell: { input: OrchestrationSubscribeShellInput, output: OrchestrationShellStreamItem }
} as const

// Records that a computer keeps about its own work.

export const OrchestrationCommandReceiptStatus = Schema.Literals(["accepted", "rejected"])
export type OrchestrationCommandReceiptStatus = typeof OrchestrationCommandReceiptStatus.Type

export const ProviderSessionRuntimeStatus = Schema.Literals(["starting", "running", "stopped", "error"])
export type ProviderSessionRuntimeStatus = typeof ProviderSessionRuntimeStatus.Type

export const ProjectionPendingApprovalStatus = Schema.Literals(["pending", "resolved"])
export type ProjectionPendingApprovalStatus = typeof ProjectionPendingApprovalStatus.Type

export const ProjectionPendingApprovalDecision = Schema.NullOr(ProviderApprovalDecision)
export type ProjectionPendingApprovalDecision = typeof ProjectionPendingApprovalDecision.Type
