import * as Context from "effect/Context"
import type * as Effect from "effect/Effect"
import type * as Option from "effect/Option"
import type { ConnectionError } from "../connection/errors.ts"

// What a host provides that is signed in to the cloud. The phone is not, and provides neither.

/** Compared by identity: a new object means a new sign-in, even with the same `accountId`. */
export interface CloudIdentity {
  readonly accountId?: string
}

export class CloudSession extends Context.Service<
  CloudSession,
  {
    readonly identity: Effect.Effect<Option.Option<CloudIdentity>>
    /** Fails with the reason "authentication" while nobody is signed in. */
    readonly clerkToken: Effect.Effect<string, ConnectionError>
  }
>()("@quarnix/client-runtime/platform/capabilities/CloudSession") {}

export class RelayDeviceIdentity extends Context.Service<
  RelayDeviceIdentity,
  { readonly deviceId: Effect.Effect<Option.Option<string>, ConnectionError> }
>()("@quarnix/client-runtime/platform/capabilities/RelayDeviceIdentity") {}
