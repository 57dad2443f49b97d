import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Context from "effect/Context"
import type * as Effect from "effect/Effect"

/**
 * Remembers that another phone has taken a computer, until the user asks for it back.
 * Optional: without one no computer counts as taken.
 */
export class ConnectionReplacementLatch extends Context.Service<
  ConnectionReplacementLatch,
  {
    readonly isReplaced: (environmentId: EnvironmentId) => Effect.Effect<boolean>
    readonly clearReplaced: (environmentId: EnvironmentId) => Effect.Effect<void>
  }
>()("@quarnix/client-runtime/connection/replacementLatch/ConnectionReplacementLatch") {}
