import { DesktopSshEnvironmentTargetSchema } from "@quarnix/contracts/desktop/sshEnvironmentTarget"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Schema from "effect/Schema"

// Targets say how a computer is reached. What is secret or can change with the network lies beside them, in
// credentials and profiles under the target's `connectionId`.

/** The host platform's own computer, supplied at run time and never stored. */
export const PrimaryConnectionTarget = Schema.TaggedStruct("PrimaryConnectionTarget", {
  environmentId: EnvironmentId,
  label: Schema.String,
  httpBaseUrl: Schema.String,
  wsBaseUrl: Schema.String
})
export type PrimaryConnectionTarget = typeof PrimaryConnectionTarget.Type

/** A computer with a saved bearer credential. */
export const BearerConnectionTarget = Schema.TaggedStruct("BearerConnectionTarget", {
  environmentId: EnvironmentId,
  label: Schema.String,
  connectionId: Schema.String
})
export type BearerConnectionTarget = typeof BearerConnectionTarget.Type

export const RelayConnectionTarget = Schema.TaggedStruct("RelayConnectionTarget", {
  environmentId: EnvironmentId,
  label: Schema.String
})
export type RelayConnectionTarget = typeof RelayConnectionTarget.Type

export const SshConnectionTarget = Schema.TaggedStruct("SshConnectionTarget", {
  environmentId: EnvironmentId,
  label: Schema.String,
  connectionId: Schema.String
})
export type SshConnectionTarget = typeof SshConnectionTarget.Type

export const ConnectionTarget = Schema.Union([
  PrimaryConnectionTarget,
  BearerConnectionTarget,
  RelayConnectionTarget,
  SshConnectionTarget
])
export type ConnectionTarget = typeof ConnectionTarget.Type

export const PersistedConnectionTarget = Schema.Union([
  BearerConnectionTarget,
  RelayConnectionTarget,
  SshConnectionTarget
])
export type PersistedConnectionTarget = typeof PersistedConnectionTarget.Type

export const BearerConnectionProfile = Schema.TaggedStruct("BearerConnectionProfile", {
  connectionId: Schema.String,
  environmentId: EnvironmentId,
  label: Schema.String,
  httpBaseUrl: Schema.String,
  wsBaseUrl: Schema.String
})
export type BearerConnectionProfile = typeof BearerConnectionProfile.Type

export const SshConnectionProfile = Schema.TaggedStruct("SshConnectionProfile", {
  connectionId: Schema.String,
  environmentId: EnvironmentId,
  label: Schema.String,
  target: DesktopSshEnvironmentTargetSchema
})
export type SshConnectionProfile = typeof SshConnectionProfile.Type

export const ConnectionProfile = Schema.Union([BearerConnectionProfile, SshConnectionProfile])
export type ConnectionProfile = typeof ConnectionProfile.Type

/** A secret: kept in secure storage only, and never logged. */
export const BearerConnectionCredential = Schema.TaggedStruct("BearerConnectionCredential", {
  token: Schema.String
})
export type BearerConnectionCredential = typeof BearerConnectionCredential.Type

export const ConnectionCredential = Schema.Union([BearerConnectionCredential])
export type ConnectionCredential = typeof ConnectionCredential.Type
