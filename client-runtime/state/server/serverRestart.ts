import type { ServerLifecycleStreamReadyEvent } from "@quarnix/contracts/server/serverLifecycle"
import * as Deferred from "effect/Deferred"
import * as Duration from "effect/Duration"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Fiber from "effect/Fiber"
import * as Stream from "effect/Stream"
import type { ConnectionState } from "../../connection/connectionState.ts"
import { isLegacyUpdateHandoffLoss, ServerUpdateTerminalError } from "./serverUpdate.ts"

/** Installing and starting again takes a slow computer minutes. */
export const RESTART_WAIT = Duration.minutes(4)

type StateChanges = Stream.Stream<ConnectionState>

const isConnected = ({ phase }: ConnectionState) => phase === "connected"

/** Completes when the connection has been lost and is there again. */
const waitForNextEnvironmentReconnect = (stateChanges: StateChanges): Effect.Effect<void> =>
  stateChanges.pipe(
    Stream.dropWhile(isConnected),
    Stream.filter(isConnected),
    Stream.take(1),
    Stream.runDrain
  )

/** Starts to watch the connection, and returns an effect that waits for the next reconnect. */
export const observeReconnect = Effect.fnUntraced(function* (stateChanges: StateChanges) {
  const watching = yield* Deferred.make<void>()
  const reconnect = yield* stateChanges.pipe(
    Stream.tap(() => Deferred.succeed(watching, undefined)),
    waitForNextEnvironmentReconnect,
    Effect.forkScoped
  )
  yield* Effect.raceFirst(Deferred.await(watching), Fiber.await(reconnect))
  return Effect.timeout(Fiber.join(reconnect), RESTART_WAIT)
})

/**
 * Retries while the server restarts, in place of the ever longer waits between attempts. A server that is starting may
 * also refuse a credential that it will accept a moment later.
 */
export const nudgeReconnectDuringUpdateRestart = ({
  interval = "1 second",
  retryNow,
  stateChanges
}: {
  readonly stateChanges: StateChanges
  readonly retryNow: Effect.Effect<void>
  readonly interval?: Duration.Input
}): Effect.Effect<void> =>
  stateChanges.pipe(
    Stream.filter(
      ({ lastFailure, phase }) =>
        phase === "backoff" || (phase === "blocked" && lastFailure?.reason === "authentication")
    ),
    Stream.runForEach(() => Effect.delay(retryNow, interval)),
    Effect.timeoutOption(RESTART_WAIT),
    Effect.asVoid
  )

/** Runs `commit`. If that costs the connection, it fails only when there is a new one, which shows what the server did. */
export const runDesktopCommitWithReconnectObserver = Effect.fn("runDesktopCommitWithReconnectObserver")(
  function* <A, E, R>(stateChanges: StateChanges, commit: Effect.Effect<A, E, R>) {
    const reconnected = yield* observeReconnect(stateChanges)
    const end = yield* Effect.exit(commit)
    if (Exit.isFailure(end) && isLegacyUpdateHandoffLoss(end.cause)) yield* reconnected
    return yield* end
  },
  Effect.scoped
)

/**
 * Waits for the desktop program on its new version. If it comes back unchanged, `commit` asks it again. If it answers
 * that, instead of restarting, it has nothing to install.
 */
export const waitForDesktopUpdateTarget = Effect.fn("waitForDesktopUpdateTarget")(function* <E, E2, R, R2>(
  targetVersion: string,
  ready: Effect.Effect<ServerLifecycleStreamReadyEvent, E, R>,
  commit: Effect.Effect<unknown, E2, R2>,
  attempts = 3
) {
  for (let attempt = 1; attempt <= attempts; attempt++) {
    const event = yield* ready
    if (event.payload.environment.serverVersion === targetVersion) return event
    if (attempt === attempts) break
    const end = yield* Effect.exit(commit)
    if (Exit.isSuccess(end)) break
    if (!isLegacyUpdateHandoffLoss(end.cause)) return yield* Effect.failCause(end.cause)
  }
  return yield* new ServerUpdateTerminalError({
    targetVersion,
    status: "failed",
    reason: "The desktop app resumed without installing the prepared update."
  })
})
