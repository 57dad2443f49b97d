import type { ServerLifecycleStreamReadyEvent } from "@quarnix/contracts/server/serverLifecycle"
import type { ServerSelfUpdateProgressEvent, ServerSelfUpdateResult } from "@quarnix/contracts/server/updates"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Schema from "effect/Schema"
import { hasLostSocket } from "../../rpc/environmentRpc.ts"

// A server that updates itself restarts, and so cuts off the very call that asked for it. What tells whether the
// update took is the server that comes back.

interface UpdateStep {
  readonly stage: "downloading" | "installing" | "resuming"
  readonly fromVersion: string
  readonly targetVersion: string
}

export interface RunningServerUpdate extends UpdateStep {
  readonly status: "running"
}

export type ServerUpdateState =
  | { readonly status: "idle" }
  | RunningServerUpdate
  /** `stage` is how far the update came. */
  | ({ readonly status: "failed"; readonly message: string } & UpdateStep)

export const IDLE_SERVER_UPDATE: ServerUpdateState = Object.freeze({ status: "idle" })

export class ServerUpdateResumeTimeoutError extends Schema.TaggedError<ServerUpdateResumeTimeoutError>()(
  "ServerUpdateResumeTimeoutError",
  { environmentId: Schema.String, targetVersion: Schema.String }
) {
  override get message() {
    return `The server did not resume on orvel@${this.targetVersion}.`
  }
}

class ServerUpdateProgressIncompleteError extends Schema.TaggedError<ServerUpdateProgressIncompleteError>()(
  "ServerUpdateProgressIncompleteError",
  { targetVersion: Schema.String }
) {
  override get message() {
    return `The orvel@${this.targetVersion} update ended before the server accepted the restart.`
  }
}

export class ServerUpdateTerminalError extends Schema.TaggedError<ServerUpdateTerminalError>()(
  "ServerUpdateTerminalError",
  {
    targetVersion: Schema.String,
    status: Schema.Literals(["committed", "rolled-back", "failed"]),
    reason: Schema.optionalKey(Schema.String)
  }
) {
  override get message() {
    return this.reason ?? `The orvel@${this.targetVersion} update ${this.status}.`
  }
}

export const serverUpdateStateForProgressEvent = (
  event: ServerSelfUpdateProgressEvent,
  { fromVersion, targetVersion }: Pick<UpdateStep, "fromVersion" | "targetVersion">
): RunningServerUpdate => ({
  status: "running",
  stage: event.type === "complete" ? "resuming" : event.stage,
  fromVersion,
  targetVersion
})

/** A failure is past once the server runs another version than the one it failed to leave. */
export const serverUpdateStateForServerVersion = (
  state: ServerUpdateState,
  serverVersion: string | null
): ServerUpdateState =>
  state.status === "failed" && serverVersion !== null && serverVersion !== state.fromVersion
    ? IDLE_SERVER_UPDATE
    : state

/** Whether a call failed only because its connection was lost, as happens when the server restarts. */
export const isLegacyUpdateHandoffLoss = (cause: Cause.Cause<unknown>): boolean =>
  Cause.hasInterruptsOnly(cause) ||
  (cause.reasons.length > 0 &&
    cause.reasons.every((reason) => Cause.isFailReason(reason) && hasLostSocket(reason.error)))

/** How an update with progress reports ended. Once the server has accepted the restart, a lost socket is a success. */
export const resolveServerUpdateProgressResult = <E>(
  targetVersion: string,
  accepted: ServerSelfUpdateResult | undefined,
  end: Exit.Exit<void, E>
): Effect.Effect<ServerSelfUpdateResult, E | ServerUpdateProgressIncompleteError> => {
  if (accepted !== undefined && (Exit.isSuccess(end) || isLegacyUpdateHandoffLoss(end.cause))) {
    return Effect.succeed(accepted)
  }
  return Exit.isFailure(end)
    ? Effect.failCause(end.cause)
    : Effect.fail(new ServerUpdateProgressIncompleteError({ targetVersion }))
}

const matchesServerUpdateReadyEvent = (
  { targetVersion, updateId }: ServerSelfUpdateResult,
  { payload }: ServerLifecycleStreamReadyEvent
): boolean =>
  updateId === undefined
    ? payload.environment.serverVersion === targetVersion
    : payload.updateOutcome?.id === updateId

/** A desktop program may come back without having updated yet: then it is asked again. */
export const awaitsDesktopCommit = ({ desktopUpdateToken, method }: ServerSelfUpdateResult): boolean =>
  method === "desktop-app" && desktopUpdateToken !== undefined

export const matchesServerUpdateResumeEvent = (
  result: ServerSelfUpdateResult,
  event: ServerLifecycleStreamReadyEvent
): boolean => awaitsDesktopCommit(result) || matchesServerUpdateReadyEvent(result, event)

export const validateServerUpdateReadyEvent = (
  { targetVersion, updateId }: ServerSelfUpdateResult,
  { payload: { environment, updateOutcome: outcome } }: ServerLifecycleStreamReadyEvent
): Effect.Effect<void, ServerUpdateTerminalError> => {
  const committed =
    updateId === undefined ||
    (outcome?.id === updateId &&
      outcome.status === "committed" &&
      outcome.targetVersion === targetVersion &&
      environment.serverVersion === targetVersion)
  if (committed) return Effect.void
  return Effect.fail(
    new ServerUpdateTerminalError({
      targetVersion,
      status: outcome?.status ?? "failed",
      reason:
        outcome?.reason ?? "The service launcher resumed without committing the requested server version."
    })
  )
}
