import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { RelayManagedEndpoint } from "@quarnix/contracts/relay/managedEndpoints"
import * as Schema from "effect/Schema"

/** A computer's access token that is bound to this device's proof key. A secret, like the key. */
export const RemoteDpopAccessToken = Schema.Struct({
  environmentId: EnvironmentId,
  accountId: Schema.optionalKey(Schema.String),
  label: Schema.String,
  endpoint: RelayManagedEndpoint,
  accessToken: Schema.String,
  expiresAtEpochMs: Schema.Finite,
  dpopThumbprint: Schema.String
}).annotate({ identifier: "@quarnix/client-runtime/authorization/RemoteDpopAccessToken" })
export type RemoteDpopAccessToken = typeof RemoteDpopAccessToken.Type
