import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Stream from "effect/Stream"
import { PlatformConnectionSource } from "../platform/source.ts"
import * as RpcSession from "../rpc/sessionFactory.ts"
import * as ConnectionDriver from "./driver.ts"
import * as ConnectionOnboarding from "./onboarding.ts"
import * as EnvironmentRegistry from "./registry.ts"
import * as ConnectionResolver from "./resolver.ts"

/** Connects the saved computers, then keeps the platform's own as it reports them. */
const start = Layer.effectDiscard(
  Effect.gen(function* () {
    const registry = yield* EnvironmentRegistry.EnvironmentRegistry
    const source = yield* PlatformConnectionSource
    yield* registry.start
    yield* Effect.forkScoped(Stream.runForEach(source.registrations, registry.reconcilePlatform))
  }).pipe(Effect.withSpan("clientRuntime.connection.application.start"))
)

/**
 * The whole connection graph: the registry with its supervisors, and onboarding. The host supplies its stores, its
 * network and wake-ups, and how it authorizes itself.
 */
export const layerWithOptions = (options: RpcSession.RpcSessionOptions) => {
  const driver = ConnectionDriver.layer.pipe(
    Layer.provide([RpcSession.layerWithOptions(options), ConnectionResolver.layer])
  )
  const registry = EnvironmentRegistry.layer.pipe(Layer.provide(driver))
  return start.pipe(Layer.provideMerge(ConnectionOnboarding.layer), Layer.provideMerge(registry))
}
