import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { getDeviceToken, subscribeAccountSession } from "./accountSession"

/** A computer that is waiting for its next attempt is tried at once when someone signs in. */
export const reconnectAfterSignInLayer = Layer.effectDiscard(
  Effect.gen(function* () {
    const { entries, retryNow } = yield* EnvironmentRegistry
    const retryAll = Effect.flatMap(SubscriptionRef.get(entries), (computers) =>
      Effect.forEach(computers.keys(), retryNow, { concurrency: "unbounded", discard: true })
    )
    let token = getDeviceToken()
    const onSession = () => {
      const before = token
      token = getDeviceToken()
      return token === null || token === before ? undefined : Effect.runPromise(retryAll)
    }
    yield* Effect.acquireRelease(
      Effect.sync(() => subscribeAccountSession(onSession)),
      (remove) => Effect.sync(remove)
    )
  })
)
