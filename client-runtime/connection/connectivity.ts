import * as Context from "effect/Context"
import type * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import type * as Stream from "effect/Stream"
import type { NetworkStatus } from "./connectionState.ts"

/** The phone's network. `changes` may repeat a value: compare with the last one held. */
export class Connectivity extends Context.Service<
  Connectivity,
  {
    readonly status: Effect.Effect<NetworkStatus>
    readonly changes: Stream.Stream<NetworkStatus>
  }
>()("@quarnix/client-runtime/connection/connectivity") {}

export const layer = (implementation: Connectivity["Service"]) => Layer.succeed(Connectivity, implementation)
