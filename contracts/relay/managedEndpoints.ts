import * as Schema from "effect/Schema"
import { PortSchema, TrimmedNonEmptyString } from "../schema.ts"

export const RelayManagedEndpointProviderKind = Schema.Literals([
  "manual",
  "cloudflare_tunnel",
  "orvel_relay"
])
export type RelayManagedEndpointProviderKind = typeof RelayManagedEndpointProviderKind.Type

/** The public address at which clients reach a computer. */
export const RelayManagedEndpoint = Schema.Struct({
  httpBaseUrl: TrimmedNonEmptyString,
  wsBaseUrl: TrimmedNonEmptyString,
  providerKind: RelayManagedEndpointProviderKind
})
export type RelayManagedEndpoint = typeof RelayManagedEndpoint.Type

/** Where the computer itself listens, behind its public address. */
export const RelayManagedEndpointOrigin = Schema.Struct({
  localHttpHost: TrimmedNonEmptyString,
  localHttpPort: PortSchema
})
export type RelayManagedEndpointOrigin = typeof RelayManagedEndpointOrigin.Type

/** What the computer needs to run the connector of its public address. The token is a secret. */
export const RelayManagedEndpointRuntimeConfig = Schema.Struct({
  providerKind: RelayManagedEndpointProviderKind,
  connectorToken: TrimmedNonEmptyString,
  tunnelId: Schema.optionalKey(TrimmedNonEmptyString),
  tunnelName: Schema.optionalKey(TrimmedNonEmptyString)
})
export type RelayManagedEndpointRuntimeConfig = typeof RelayManagedEndpointRuntimeConfig.Type
