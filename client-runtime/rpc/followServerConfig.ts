import type { ServerConfig, ServerConfigStreamEvent } from "@quarnix/contracts/server/serverConfig"
import * as Cause from "effect/Cause"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as PubSub from "effect/PubSub"
import { RpcClientDefect, RpcClientError } from "effect/rpc/RpcClientError"
import * as Semaphore from "effect/Semaphore"
import * as Stream from "effect/Stream"
import { type ConnectionError, ConnectionTransientError } from "../connection/errors.ts"
import type { ConfigStreamError } from "./endingClient.ts"
import { advanceReplay, type ServerConfigReplay, serverConfigReplayEvents } from "./serverConfigProjection.ts"

/** Unread events that are kept for a slow subscriber. If it misses more, it is given the whole configuration again. */
const REPLAY_WINDOW = 64

interface ServerConfigRevision {
  readonly event: ServerConfigStreamEvent
  readonly replay: ServerConfigReplay
}

/** Follows the configuration of one computer for as long as the scope lives. All subscribers share this one stream. */
export const followServerConfig = Effect.fnUntraced(function* (
  said: Stream.Stream<ServerConfigStreamEvent, ConfigStreamError>,
  label: string,
  toConnectionError: (error: ConfigStreamError) => ConnectionError
) {
  const firstSnapshot = yield* Deferred.make<ServerConfig>()
  const ended = yield* Deferred.make<void, ConfigStreamError>()
  const closed = yield* Deferred.make<never, ConnectionError>()

  let replay: ServerConfigReplay | undefined
  const revisions = yield* PubSub.sliding<ServerConfigRevision>(REPLAY_WINDOW)
  const recording = yield* Semaphore.make(1)
  const record = (event: ServerConfigStreamEvent) =>
    recording.withPermit(
      Effect.gen(function* () {
        const next = advanceReplay(replay, event)
        if (next === undefined) return
        replay = next
        yield* PubSub.publish(revisions, { event, replay: next })
        if (event.type === "snapshot") yield* Deferred.succeed(firstSnapshot, event.config)
      })
    )

  const subscriptionEnded = new ConnectionTransientError({
    reason: "remote-unavailable",
    detail: `${label} config subscription ended.`
  })
  yield* said.pipe(
    Stream.runForEach(record),
    Effect.matchCauseEffect({
      onSuccess: () =>
        Effect.andThen(Deferred.succeed(ended, undefined), Deferred.fail(closed, subscriptionEnded)),
      onFailure: (cause) =>
        Cause.hasInterruptsOnly(cause)
          ? Effect.void
          : Effect.andThen(
              Deferred.failCause(ended, cause),
              Deferred.failCause(closed, Cause.map(cause, toConnectionError))
            )
    }),
    Effect.forkScoped
  )

  // A recorded snapshot counts even if the stream has ended since.
  const initialConfig = Effect.suspend(() =>
    Deferred.isDoneUnsafe(firstSnapshot)
      ? Deferred.await(firstSnapshot)
      : Effect.raceFirst(
          Deferred.await(firstSnapshot),
          Deferred.await(ended).pipe(
            Effect.mapError(toConnectionError),
            Effect.andThen(Effect.fail(subscriptionEnded))
          )
        )
  ).pipe(Effect.withSpan("environment.initialSync"))

  const replayed = Stream.unwrap(
    Effect.gen(function* () {
      // Subscribed before the state is read: nothing falls between the two.
      const live = yield* PubSub.subscribe(revisions)
      yield* Effect.raceFirst(Deferred.await(firstSnapshot), Deferred.await(ended))
      const start = replay
      if (start === undefined) return Stream.empty
      let delivered = start.revision
      const following = Stream.fromSubscription(live).pipe(
        Stream.filter((item) => item.replay.revision > start.revision),
        Stream.flatMap((item) => {
          const missedNone = item.replay.revision === delivered + 1
          delivered = item.replay.revision
          return missedNone
            ? Stream.succeed(item.event)
            : Stream.fromIterable(serverConfigReplayEvents(item.replay))
        }),
        Stream.interruptWhen(Deferred.await(ended))
      )
      return Stream.concat(Stream.fromIterable(serverConfigReplayEvents(start)), following)
    })
  ).pipe(
    Stream.catchCause((cause) =>
      Cause.hasInterruptsOnly(cause)
        ? Stream.failCause(cause)
        : Stream.fail(
            new RpcClientError({
              reason: new RpcClientDefect({ message: `${label} config subscription failed.`, cause })
            })
          )
    )
  )

  return {
    initialConfig,
    /** The present configuration as a snapshot, then each event as it comes. */
    replayed,
    /** Adds an event that came another way, such as the answer to a refresh. */
    record,
    /** Never succeeds: fails when the computer's stream has ended. */
    closed: Deferred.await(closed)
  }
})
