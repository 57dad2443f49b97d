import * as Schema from "effect/Schema"
import { NonNegativeInt, TrimmedNonEmptyString } from "./schema.ts"

// Any text that is not blank is an identifier, so it has to be encoded in a path or a key.

/** One conversation with an agent. */
export const ThreadId = TrimmedNonEmptyString.pipe(Schema.brand("ThreadId"))
export type ThreadId = typeof ThreadId.Type

/** A workspace on a computer, which the app shows as a case. */
export const ProjectId = TrimmedNonEmptyString.pipe(Schema.brand("ProjectId"))
export type ProjectId = typeof ProjectId.Type

/** One computer's server. Keys everything the app keeps per computer. */
export const EnvironmentId = TrimmedNonEmptyString.pipe(Schema.brand("EnvironmentId"))
export type EnvironmentId = typeof EnvironmentId.Type

/** Chosen by the client that sends the command, so that a repeated send takes effect once. */
export const CommandId = TrimmedNonEmptyString.pipe(Schema.brand("CommandId"))
export type CommandId = typeof CommandId.Type

/** An orchestration event or an activity of a thread. */
export const EventId = TrimmedNonEmptyString.pipe(Schema.brand("EventId"))
export type EventId = typeof EventId.Type

export const MessageId = TrimmedNonEmptyString.pipe(Schema.brand("MessageId"))
export type MessageId = typeof MessageId.Type

export const TurnId = TrimmedNonEmptyString.pipe(Schema.brand("TurnId"))
export type TurnId = typeof TurnId.Type

/** A client's authenticated session on a computer. */
export const AuthSessionId = TrimmedNonEmptyString.pipe(Schema.brand("AuthSessionId"))
export type AuthSessionId = typeof AuthSessionId.Type

/** One connection of a client session, numbered by the server from 0. */
export const RpcClientId = NonNegativeInt.pipe(Schema.brand("RpcClientId"))
export type RpcClientId = typeof RpcClientId.Type

export const ProviderItemId = TrimmedNonEmptyString.pipe(Schema.brand("ProviderItemId"))
export type ProviderItemId = typeof ProviderItemId.Type

export const RuntimeSessionId = TrimmedNonEmptyString.pipe(Schema.brand("RuntimeSessionId"))
export type RuntimeSessionId = typeof RuntimeSessionId.Type

export const RuntimeItemId = TrimmedNonEmptyString.pipe(Schema.brand("RuntimeItemId"))
export type RuntimeItemId = typeof RuntimeItemId.Type

export const RuntimeRequestId = TrimmedNonEmptyString.pipe(Schema.brand("RuntimeRequestId"))
export type RuntimeRequestId = typeof RuntimeRequestId.Type

export const RuntimeTaskId = TrimmedNonEmptyString.pipe(Schema.brand("RuntimeTaskId"))
export type RuntimeTaskId = typeof RuntimeTaskId.Type

/** A pending approval, or a question that waits for the user. */
export const ApprovalRequestId = TrimmedNonEmptyString.pipe(Schema.brand("ApprovalRequestId"))
export type ApprovalRequestId = typeof ApprovalRequestId.Type

/** A state of the workspace against which the changes of a turn are measured. */
export const CheckpointRef = TrimmedNonEmptyString.pipe(Schema.brand("CheckpointRef"))
export type CheckpointRef = typeof CheckpointRef.Type
