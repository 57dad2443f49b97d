import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import type { NetworkStatus } from "./connectionState.ts"
import { type ConnectionWakeup, isApplicationActiveWakeup } from "./wakeups.ts"

/** What can make a supervisor connect, disconnect or try again. */
export type SupervisorSignal =
  | { readonly _tag: "ConnectRequested" }
  | { readonly _tag: "DisconnectRequested" }
  | { readonly _tag: "RetryRequested" }
  | { readonly _tag: "NetworkChanged"; readonly network: NetworkStatus }
  | { readonly _tag: "Wakeup"; readonly reason: ConnectionWakeup }

/** Whether the app has come to the foreground. The delays between attempts, which grew meanwhile, then start over. */
export const isUserBack = (signal: SupervisorSignal) =>
  signal._tag === "Wakeup" && isApplicationActiveWakeup(signal.reason)

export const isAccountChange = (signal: SupervisorSignal) =>
  signal._tag === "Wakeup" && signal.reason === "credentials-changed"

/**
 * Whether a signal ends an attempt or a connection, and whether the delays between attempts then start over.
 * Undefined: it changes nothing. Only a relay connection depends on the relay account.
 */
export const endsConnection = (
  signal: SupervisorSignal,
  isRelay: boolean
): { readonly resetRetry: boolean } | undefined => {
  switch (signal._tag) {
    case "DisconnectRequested":
    case "RetryRequested":
      return { resetRetry: false }
    case "NetworkChanged":
      return signal.network === "offline" ? { resetRetry: false } : undefined
    case "Wakeup":
      if (signal.reason === "application-active-reconnect") return { resetRetry: true }
      return isRelay && isAccountChange(signal) ? { resetRetry: false } : undefined
    case "ConnectRequested":
      return undefined
  }
}

/**
 * One queue with one reader. A wait looks at a signal before it takes it, so that a wait which loses a race at
 * the last moment leaves the signal to the next.
 */
export const makeSignals = Effect.gen(function* () {
  const queue = yield* Effect.acquireRelease(Queue.unbounded<SupervisorSignal>(), Queue.shutdown)

  /** Passes over signals without a verdict. The one with a verdict stays in the queue until it is accepted. */
  const until = <A>(judge: (signal: SupervisorSignal) => A | undefined): Effect.Effect<A> =>
    Effect.gen(function* () {
      while (true) {
        const verdict = judge(yield* Queue.peek(queue))
        if (verdict !== undefined) return verdict
        Queue.takeUnsafe(queue)
      }
    })

  return {
    send: (signal: SupervisorSignal) => Effect.asVoid(Queue.offer(queue, signal)),
    until,
    accept: Effect.sync(() => {
      Queue.takeUnsafe(queue)
    }),
    take: Queue.take(queue)
  }
})
