import * as Schema from "effect/Schema"
import { ExecutionEnvironmentDescriptor } from "../environment/environmentDescriptor.ts"
import { ProjectId, ThreadId } from "../identifiers.ts"
import { IsoDateTime, NonNegativeInt, TrimmedNonEmptyString } from "../schema.ts"

/** How the update went that the server restarted for. */
export const ServerSelfUpdateOutcome = Schema.Struct({
  id: TrimmedNonEmptyString,
  fromVersion: TrimmedNonEmptyString,
  targetVersion: TrimmedNonEmptyString,
  status: Schema.Literals(["committed", "rolled-back", "failed"]),
  reason: Schema.optionalKey(TrimmedNonEmptyString)
})
export type ServerSelfUpdateOutcome = typeof ServerSelfUpdateOutcome.Type

export const ServerLifecycleReadyPayload = Schema.Struct({
  at: IsoDateTime,
  environment: ExecutionEnvironmentDescriptor,
  updateOutcome: Schema.optionalKey(ServerSelfUpdateOutcome)
})
export type ServerLifecycleReadyPayload = typeof ServerLifecycleReadyPayload.Type

/** Names the project and the thread that the server set up for its directory, where it did. */
export const ServerLifecycleWelcomePayload = Schema.Struct({
  environment: ExecutionEnvironmentDescriptor,
  cwd: TrimmedNonEmptyString,
  projectName: TrimmedNonEmptyString,
  bootstrapStatus: Schema.optionalKey(Schema.Literals(["pending", "complete"])),
  bootstrapProjectId: Schema.optionalKey(ProjectId),
  bootstrapThreadId: Schema.optionalKey(ThreadId),
  bootstrapProjectCreated: Schema.optionalKey(Schema.Boolean),
  bootstrapThreadCreated: Schema.optionalKey(Schema.Boolean)
})
export type ServerLifecycleWelcomePayload = typeof ServerLifecycleWelcomePayload.Type

const lifecycleEvent = <const Type extends string, Payload extends Schema.Constraint>(
  type: Type,
  payload: Payload
) =>
  Schema.Struct({
    version: Schema.Literal(1),
    sequence: NonNegativeInt,
    type: Schema.Literal(type),
    payload
  })

export const ServerLifecycleStreamWelcomeEvent = lifecycleEvent("welcome", ServerLifecycleWelcomePayload)
export type ServerLifecycleStreamWelcomeEvent = typeof ServerLifecycleStreamWelcomeEvent.Type

export const ServerLifecycleStreamReadyEvent = lifecycleEvent("ready", ServerLifecycleReadyPayload)
export type ServerLifecycleStreamReadyEvent = typeof ServerLifecycleStreamReadyEvent.Type

export const ServerLifecycleStreamEvent = Schema.Union([
  ServerLifecycleStreamWelcomeEvent,
  ServerLifecycleStreamReadyEvent
])
export type ServerLifecycleStreamEvent = typeof ServerLifecycleStreamEvent.Type
