import { it } from "@effect/vitest"
import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { connectionByHand } from "@quarnix/client-runtime/connection/supervisor.testing"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { expect } from "vitest"
import { setAccountSession } from "./accountSession"
import { reconnectAfterSignInLayer } from "./reconnectAfterSignIn"

const signedIn = (token: string) =>
  Effect.promise(() =>
    setAccountSession({
      phase: "signedIn",
      token,
      tokenKind: "device",
      expiresAt: null,
      user: { id: "u", phone: "13800138000" }
    })
  )

it.effect("tries every computer of the catalogue once for each sign-in, and waits until all were told", () =>
  Effect.gen(function* () {
    const tried: Array<string> = []
    const { registry } = yield* connectionByHand
    const service = yield* EnvironmentRegistry.pipe(Effect.provide(registry))
    yield* SubscriptionRef.update(service.entries, (entries) =>
      new Map(entries).set(EnvironmentId.make("home"), Array.from(entries.values())[0]!)
    )
    const watched = Layer.succeed(EnvironmentRegistry, {
      ...service,
      retryNow: (id) => Effect.sync(() => void tried.push(id))
    })
    yield* signedIn("before")
    yield* Effect.scoped(
      Effect.gen(function* () {
        yield* Layer.build(Layer.provide(reconnectAfterSignInLayer, watched))
        yield* signedIn("before")
        expect(tried).toEqual([])
        yield* signedIn("new")
        expect(tried).toEqual(["office", "home"])
        yield* Effect.promise(() => setAccountSession({ phase: "signedOut" }))
      })
    )
    yield* signedIn("later")
    expect(tried).toHaveLength(2)
  })
)
