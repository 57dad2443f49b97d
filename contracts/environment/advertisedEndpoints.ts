import * as Schema from "effect/Schema"
import { TrimmedNonEmptyString } from "../schema.ts"

/** What kind of provider offers an address. */
export const AdvertisedEndpointProviderKind = Schema.Literals(["core", "private-network", "tunnel", "manual"])
export type AdvertisedEndpointProviderKind = typeof AdvertisedEndpointProviderKind.Type

/** From how far an address can be reached. */
export const AdvertisedEndpointReachability = Schema.Literals([
  "loopback",
  "lan",
  "private-network",
  "public"
])
export type AdvertisedEndpointReachability = typeof AdvertisedEndpointReachability.Type

/** Whether a page served over HTTPS can use an address. Such a page may not call a plain HTTP one. */
export const AdvertisedEndpointHostedHttpsCompatibility = Schema.Literals([
  "compatible",
  "mixed-content-blocked",
  "requires-configuration",
  "unknown"
])
export type AdvertisedEndpointHostedHttpsCompatibility =
  typeof AdvertisedEndpointHostedHttpsCompatibility.Type

export const AdvertisedEndpointStatus = Schema.Literals(["available", "unavailable", "unknown"])
export type AdvertisedEndpointStatus = typeof AdvertisedEndpointStatus.Type

/** Who put the address on the list. */
export const AdvertisedEndpointSource = Schema.Literals(["desktop-core", "desktop-addon", "server", "user"])
export type AdvertisedEndpointSource = typeof AdvertisedEndpointSource.Type

export const AdvertisedEndpointProvider = Schema.Struct({
  id: TrimmedNonEmptyString,
  label: TrimmedNonEmptyString,
  kind: AdvertisedEndpointProviderKind,
  isAddon: Schema.Boolean
})
export type AdvertisedEndpointProvider = typeof AdvertisedEndpointProvider.Type

export const AdvertisedEndpointCompatibility = Schema.Struct({
  hostedHttpsApp: AdvertisedEndpointHostedHttpsCompatibility,
  desktopApp: Schema.Literals(["compatible", "unknown"])
})
export type AdvertisedEndpointCompatibility = typeof AdvertisedEndpointCompatibility.Type

/** One address at which a computer can be reached. */
export const AdvertisedEndpoint = Schema.Struct({
  id: TrimmedNonEmptyString,
  label: TrimmedNonEmptyString,
  provider: AdvertisedEndpointProvider,
  /** An origin with the path "/". */
  httpBaseUrl: TrimmedNonEmptyString,
  /** The same host and port, with "ws" for "http" and "wss" for "https". */
  wsBaseUrl: TrimmedNonEmptyString,
  reachability: AdvertisedEndpointReachability,
  compatibility: AdvertisedEndpointCompatibility,
  source: AdvertisedEndpointSource,
  status: AdvertisedEndpointStatus,
  isDefault: Schema.optionalKey(Schema.Boolean),
  description: Schema.optionalKey(TrimmedNonEmptyString)
})
export type AdvertisedEndpoint = typeof AdvertisedEndpoint.Type
