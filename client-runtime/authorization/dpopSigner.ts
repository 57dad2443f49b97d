import * as Context from "effect/Context"
import type * as Effect from "effect/Effect"
import type {
  ManagedRelayDpopKeyLoadError,
  ManagedRelayDpopSignerError
} from "../managed-relay/managedRelayErrors.ts"

/** Holds the key to which DPoP tokens are bound. Hosts that use bearer tokens provide none. */
export class ManagedRelayDpopSigner extends Context.Service<
  ManagedRelayDpopSigner,
  {
    /** The value of the "dpop" header for one request. */
    readonly createProof: (request: {
      readonly method: string
      readonly url: string
      readonly accessToken?: string
    }) => Effect.Effect<string, ManagedRelayDpopSignerError>
    /** The thumbprint of the key's JWK (RFC 7638), by which credentials are bound to the key. */
    readonly thumbprint: Effect.Effect<string, ManagedRelayDpopKeyLoadError>
  }
>()("@quarnix/client-runtime/relay/managedRelay/ManagedRelayDpopSigner") {}
