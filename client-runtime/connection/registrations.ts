import * as Schema from "effect/Schema"
import {
  BearerConnectionCredential,
  BearerConnectionProfile,
  BearerConnectionTarget,
  type ConnectionProfile,
  type ConnectionTarget,
  PrimaryConnectionTarget,
  RelayConnectionTarget,
  SshConnectionProfile,
  SshConnectionTarget
} from "./targets.ts"

// A registration is all that is needed to add a computer.

const PrimaryConnectionRegistration = Schema.TaggedStruct("PrimaryConnectionRegistration", {
  target: PrimaryConnectionTarget
})
type PrimaryConnectionRegistration = typeof PrimaryConnectionRegistration.Type

export const RelayConnectionRegistration = Schema.TaggedStruct("RelayConnectionRegistration", {
  target: RelayConnectionTarget
})
export type RelayConnectionRegistration = typeof RelayConnectionRegistration.Type

export const BearerConnectionRegistration = Schema.TaggedStruct("BearerConnectionRegistration", {
  target: BearerConnectionTarget,
  profile: BearerConnectionProfile,
  credential: BearerConnectionCredential
})
export type BearerConnectionRegistration = typeof BearerConnectionRegistration.Type

export const SshConnectionRegistration = Schema.TaggedStruct("SshConnectionRegistration", {
  target: SshConnectionTarget,
  profile: SshConnectionProfile
})
export type SshConnectionRegistration = typeof SshConnectionRegistration.Type

/** A computer that the user adds. */
export const ConnectionRegistration = Schema.Union([
  RelayConnectionRegistration,
  BearerConnectionRegistration,
  SshConnectionRegistration
])
export type ConnectionRegistration = typeof ConnectionRegistration.Type

/** A computer that the host platform supplies by itself. */
export const PlatformConnectionRegistration = Schema.Union([
  PrimaryConnectionRegistration,
  BearerConnectionRegistration
])
export type PlatformConnectionRegistration = typeof PlatformConnectionRegistration.Type

/** A computer as the registry keeps it: without its credential. */
export interface ConnectionCatalogEntry {
  readonly target: ConnectionTarget
  readonly profile?: ConnectionProfile
}

export const connectionRegistrationCatalogEntry = (
  registration: ConnectionRegistration | PlatformConnectionRegistration
): ConnectionCatalogEntry =>
  "profile" in registration
    ? { target: registration.target, profile: registration.profile }
    : { target: registration.target }
