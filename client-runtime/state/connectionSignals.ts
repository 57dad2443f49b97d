import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import type { PreparedConnection } from "../connection/preparedConnection.ts"
import type { EnvironmentSupervisor } from "../connection/supervisor.ts"
import { ConnectionWakeups, shouldResubscribeAfterWakeup } from "../connection/wakeups.ts"

/** When a subscription should start over on the session it has: the phone was away, and may have missed something. */
export const foregroundWakeups: Effect.Effect<Stream.Stream<unknown>> = Effect.map(
  Effect.serviceOption(ConnectionWakeups),
  Option.match({
    onNone: () => Stream.never,
    onSome: ({ changes }) => Stream.filter(changes, shouldResubscribeAfterWakeup)
  })
)

/** The connection as it is, or the next one there will be. */
export const nextPreparedConnection = ({
  prepared
}: EnvironmentSupervisor["Service"]): Effect.Effect<PreparedConnection> =>
  SubscriptionRef.changes(prepared).pipe(
    Stream.filter(Option.isSome),
    Stream.runHead,
    Effect.flatMap((found) => (Option.isSome(found) ? Effect.succeed(found.value.value) : Effect.never))
  )
