import type * as Effect from "effect/Effect"
import type { ConnectionError } from "../connection/errors.ts"

/** One socket to a computer. Its operations can be run any number of times. */
export interface RpcSession {
  /** Succeeds once the socket is open and the computer's first configuration has arrived. */
  readonly ready: Effect.Effect<void, ConnectionError>
  /** One cheap round trip, to check that the computer answers. */
  readonly probe: Effect.Effect<void, ConnectionError>
  /** Never succeeds: fails with the reason once the session is over. */
  readonly closed: Effect.Effect<never, ConnectionError>
}
