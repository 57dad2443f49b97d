import * as Schema from "effect/Schema"
import { ProjectId, ThreadId } from "../identifiers.ts"
import { NonNegativeInt, PositiveInt } from "../schema.ts"
import { OrchestrationEvent } from "./orchestrationEvents.ts"
import {
  ListedThread,
  OrchestrationShellSnapshot,
  OrchestrationThreadDetailSnapshot
} from "./orchestrationReadModel.ts"
import { ListedProject } from "./projects.ts"

const Resume = {
  /** The `sequence` that the client has reached. The computer then sends what came later, and no snapshot. */
  afterSequence: Schema.optionalKey(NonNegativeInt),
  /** Asks for a "synchronized" item once everything due at subscription has been sent. */
  requestCompletionMarker: Schema.optionalKey(Schema.Boolean)
}

export const OrchestrationSubscribeShellInput = Schema.Struct(Resume)
export type OrchestrationSubscribeShellInput = typeof OrchestrationSubscribeShellInput.Type

export const OrchestrationSubscribeThreadInput = Schema.Struct({
  threadId: ThreadId,
  ...Resume,
  /** The snapshot may hold only this many of the newest turns. */
  turnLimit: Schema.optionalKey(PositiveInt)
})
export type OrchestrationSubscribeThreadInput = typeof OrchestrationSubscribeThreadInput.Type

const shellChanges = [
  Schema.Struct({
    kind: Schema.Literal("project-upserted"),
    sequence: NonNegativeInt,
    project: ListedProject
  }),
  Schema.Struct({ kind: Schema.Literal("project-removed"), sequence: NonNegativeInt, projectId: ProjectId }),
  Schema.Struct({
    kind: Schema.Literal("thread-upserted"),
    sequence: NonNegativeInt,
    thread: ListedThread
  }),
  Schema.Struct({ kind: Schema.Literal("thread-removed"), sequence: NonNegativeInt, threadId: ThreadId })
] as const

/** A change of the list view. An upserted record replaces the one with its id, or comes last. */
export const OrchestrationShellStreamEvent = Schema.Union(shellChanges)
export type OrchestrationShellStreamEvent = typeof OrchestrationShellStreamEvent.Type

const Synchronized = Schema.Struct({ kind: Schema.Literal("synchronized") })

// A snapshot replaces all that the client holds. A change is skipped if the client has reached its `sequence` already.

export const OrchestrationShellStreamItem = Schema.Union([
  Synchronized,
  Schema.Struct({ kind: Schema.Literal("snapshot"), snapshot: OrchestrationShellSnapshot }),
  ...shellChanges
])
export type OrchestrationShellStreamItem = typeof OrchestrationShellStreamItem.Type

export const OrchestrationThreadStreamItem = Schema.Union([
  Synchronized,
  Schema.Struct({ kind: Schema.Literal("snapshot"), snapshot: OrchestrationThreadDetailSnapshot }),
  Schema.Struct({ kind: Schema.Literal("event"), event: OrchestrationEvent })
])
export type OrchestrationThreadStreamItem = typeof OrchestrationThreadStreamItem.Type
