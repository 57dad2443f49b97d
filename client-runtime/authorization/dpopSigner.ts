import * as Context from "effect/Context"
import type * as Effect from "effect/Effect"

/** Holds the key to which DPoP tokens are bound. Hosts that use bearer tokens provide none. */
export class ManagedRelayDpopSigner extends Context.Service<
  ManagedRelayDpopSigner,
  {
    /** The value of the "dpop" header for one request. */
    readonly createProof: (request: {
      readonly method: string
      readonly url: string
      readonly accessToken?: string
    }) => Effect.Effect<string, unknown>
  }
>()("@quarnix/client-runtime/relay/managedRelay/ManagedRelayDpopSigner") {}
