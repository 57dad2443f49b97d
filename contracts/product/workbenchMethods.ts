import * as Schema from "effect/Schema"
import { quickToRead } from "../quickReading.ts"
import { declareRequest } from "../rpc/declare.ts"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { absentOrNull, LEFT_OUT, OptionalPart, OptionalText, TextOrBlank, withEntries } from "../schema.ts"

// The vocabularies of a computer's records are open: an unknown kind or status must still decode.

export class VeskoraWorkbenchError extends Schema.TaggedError<VeskoraWorkbenchError>()(
  "VeskoraWorkbenchError",
  {
    reason: Schema.String,
    message: Schema.String
  }
) {}

const errors = [VeskoraWorkbenchError] as const

const OptionalId = OptionalPart(Schema.String)

/** A hearing, a deadline or another date of the lawyer. */
export const VeskoraWorkbenchEvent = quickToRead(
  Schema.Struct({
    /** Unique within the computer. */
    key: Schema.String,
    eventId: Schema.String,
    title: TextOrBlank,
    kind: TextOrBlank,
    projectId: OptionalId,
    projectTitle: OptionalText,
    /** Local time, YYYY-MM-DD, for a timed event followed by a separator and HH:MM. */
    startsAt: TextOrBlank,
    endsAt: absentOrNull(Schema.String),
    allDay: absentOrNull(Schema.Boolean),
    location: OptionalText,
    recurring: absentOrNull(Schema.Boolean),
    readOnly: absentOrNull(Schema.Boolean),
    completedAt: OptionalText,
    deadline: OptionalPart(
      Schema.Struct({
        /** True if the deadline was moved on to a later day. */
        rolledOver: absentOrNull(Schema.Boolean),
        rolloverReason: OptionalText,
        legalBasis: OptionalText
      })
    )
  })
)
export type VeskoraWorkbenchEvent = typeof VeskoraWorkbenchEvent.Type

export const VeskoraWorkbenchTask = quickToRead(
  Schema.Struct({
    taskId: Schema.String,
    /** Blank for a task without a case. */
    projectId: TextOrBlank,
    projectTitle: OptionalText,
    code: OptionalText,
    title: TextOrBlank,
    /** YYYY-MM-DD. */
    dueOn: OptionalText,
    status: TextOrBlank,
    issue: OptionalText
  })
)
export type VeskoraWorkbenchTask = typeof VeskoraWorkbenchTask.Type

export const VeskoraWorkbenchSnapshot = withEntries(
  Schema.Struct({
    ...LEFT_OUT,
    /** The computer's date, YYYY-MM-DD. */
    today: absentOrNull(Schema.String),
    generatedAt: absentOrNull(Schema.String),
    events: Schema.Array(VeskoraWorkbenchEvent),
    tasks: Schema.Array(VeskoraWorkbenchTask)
  }),
  { events: VeskoraWorkbenchEvent, tasks: VeskoraWorkbenchTask }
)
export type VeskoraWorkbenchSnapshot = typeof VeskoraWorkbenchSnapshot.Type

/** The kinds that a new event can have. Events from the computer may have others. */
export const VeskoraEventKind = Schema.Literals(["hearing", "deadline", "meeting", "errand", "other"])
export type VeskoraEventKind = typeof VeskoraEventKind.Type

export const WsVeskoraWorkbenchSnapshotRpc = declareRequest(WS_METHODS.veskoraWorkbenchSnapshot, {
  success: VeskoraWorkbenchSnapshot,
  errors
})

/** `completed` false opens the event again. */
export const WsVeskoraWorkbenchCompleteEventRpc = declareRequest(WS_METHODS.veskoraWorkbenchCompleteEvent, {
  payload: Schema.Struct({ eventId: Schema.String, completed: Schema.Boolean }),
  success: Schema.Struct({ ok: Schema.Boolean, completedAt: OptionalText }),
  errors
})

export const WsVeskoraWorkbenchCompleteTaskRpc = declareRequest(WS_METHODS.veskoraWorkbenchCompleteTask, {
  payload: Schema.Struct({ taskId: Schema.String, completed: Schema.Boolean }),
  success: Schema.Struct({ ok: Schema.Boolean }),
  errors
})

/** A repeated `commandId` must not create a second task. */
export const WsVeskoraWorkbenchCreateTaskRpc = declareRequest(WS_METHODS.veskoraWorkbenchCreateTask, {
  payload: Schema.Struct({
    commandId: Schema.String,
    projectId: Schema.String,
    title: Schema.String,
    dueOn: Schema.NullOr(Schema.String)
  }),
  success: Schema.Struct({ ok: Schema.Boolean, taskId: Schema.String }),
  errors
})

/** A repeated `commandId` must not create a second event. */
export const WsVeskoraWorkbenchCreateEventRpc = declareRequest(WS_METHODS.veskoraWorkbenchCreateEvent, {
  payload: Schema.Struct({
    commandId: Schema.String,
    title: Schema.String,
    kind: VeskoraEventKind,
    projectId: Schema.NullOr(Schema.String),
    /** Local date, YYYY-MM-DD. */
    date: Schema.String,
    /** Local time, HH:MM, or null for the whole day. */
    time: Schema.NullOr(Schema.String),
    allDay: Schema.Boolean,
    location: Schema.String
  }),
  success: Schema.Struct({ ok: Schema.Boolean, eventId: Schema.String }),
  errors
})

/** The key that seals what is exchanged while the computer is away. A secret: keep it in secure storage only. */
export const WsVeskoraSyncGetKeyRpc = declareRequest(WS_METHODS.veskoraSyncGetKey, {
  success: Schema.Struct({
    /** 32 bytes in base64url without padding. */
    syncKey: Schema.String,
    did: Schema.String,
    alg: Schema.String
  }),
  errors
})
