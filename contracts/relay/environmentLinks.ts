import * as Schema from "effect/Schema"
import { described } from "../descriptions.ts"
import { ExecutionEnvironmentDescriptor } from "../environment/environmentDescriptor.ts"
import { EnvironmentId } from "../identifiers.ts"
import { PathSegment } from "../pathSegment.ts"
import { TrimmedNonEmptyString } from "../schema.ts"
import {
  RelayManagedEndpoint,
  RelayManagedEndpointOrigin,
  RelayManagedEndpointRuntimeConfig
} from "./managedEndpoints.ts"
import { REGISTERED_CLAIMS, SignedProof } from "./signedProofs.ts"

// Linking a computer to a cloud account, in order: the relay gives a challenge, the computer signs it, the relay accepts
// the proof, and the computer is given the address and the credential with which it reaches the relay from now on.

export const RelayEnvironmentLinkChallengeRequest = Schema.Struct({
  notificationsEnabled: Schema.Boolean.annotate({
    description: "Whether this link may deliver push notifications."
  }),
  liveActivitiesEnabled: Schema.Boolean.annotate({
    description: "Whether this link may update Live Activities."
  }),
  managedTunnelsEnabled: Schema.Boolean.annotate({
    description: "Whether the relay should provision a managed tunnel for this environment."
  })
}).annotate({ description: "Requested capabilities for a new environment-link challenge." })
export type RelayEnvironmentLinkChallengeRequest = typeof RelayEnvironmentLinkChallengeRequest.Type

export const RelayEnvironmentLinkChallengeResponse = Schema.Struct({
  challenge: TrimmedNonEmptyString,
  expiresAt: TrimmedNonEmptyString
})
export type RelayEnvironmentLinkChallengeResponse = typeof RelayEnvironmentLinkChallengeResponse.Type

/** What a client asks the computer to sign. */
export const RelayLinkProofRequest = Schema.Struct({
  challenge: Schema.String,
  relayIssuer: Schema.String,
  endpoint: RelayManagedEndpoint,
  origin: RelayManagedEndpointOrigin
})
export type RelayLinkProofRequest = typeof RelayLinkProofRequest.Type

/** What a proof of linking grants. */
export const RelayEnvironmentLinkScope = Schema.Literals(["agent_activity_notifications", "managed_tunnels"])
export type RelayEnvironmentLinkScope = typeof RelayEnvironmentLinkScope.Type

export const RelayEnvironmentLinkProofPayload = Schema.Struct({
  ...REGISTERED_CLAIMS,
  challenge: TrimmedNonEmptyString,
  descriptor: ExecutionEnvironmentDescriptor,
  environmentId: EnvironmentId,
  /** The key that verifies every later proof of this computer. */
  environmentPublicKey: TrimmedNonEmptyString,
  endpoint: RelayManagedEndpoint,
  origin: RelayManagedEndpointOrigin,
  scopes: Schema.Array(RelayEnvironmentLinkScope)
})
export type RelayEnvironmentLinkProofPayload = typeof RelayEnvironmentLinkProofPayload.Type

/** The payload above, signed by the computer. */
export const RelayEnvironmentLinkProof = SignedProof
export type RelayEnvironmentLinkProof = typeof RelayEnvironmentLinkProof.Type

export const RelayEnvironmentLinkRequest = Schema.Struct({
  deviceId: Schema.optionalKey(
    described("Optional client device identifier associated with this link.", TrimmedNonEmptyString)
  ),
  proof: described(
    "Environment-signed proof bound to a previously issued link challenge.",
    RelayEnvironmentLinkProof
  ),
  notificationsEnabled: Schema.Boolean,
  liveActivitiesEnabled: Schema.Boolean,
  managedTunnelsEnabled: Schema.Boolean
}).annotate({ description: "Links an authenticated cloud user to a Orvel environment." })
export type RelayEnvironmentLinkRequest = typeof RelayEnvironmentLinkRequest.Type

export const RelayEnvironmentLinkResponse = Schema.Struct({
  ok: Schema.Boolean,
  cloudUserId: TrimmedNonEmptyString,
  environmentId: EnvironmentId,
  endpoint: RelayManagedEndpoint,
  endpointRuntime: Schema.NullOr(RelayManagedEndpointRuntimeConfig),
  relayIssuer: TrimmedNonEmptyString,
  /** A secret: with it the computer proves itself to the relay. */
  environmentCredential: TrimmedNonEmptyString,
  /** The key with which the computer verifies what the relay asks of it. */
  cloudMintPublicKey: TrimmedNonEmptyString
})
export type RelayEnvironmentLinkResponse = typeof RelayEnvironmentLinkResponse.Type

/** Hands the computer the outcome of a completed link. */
export const RelayEnvironmentConfigRequest = Schema.Struct({
  relayUrl: Schema.String,
  relayIssuer: Schema.optionalKey(Schema.String),
  cloudUserId: Schema.String,
  environmentCredential: Schema.String,
  cloudMintPublicKey: Schema.String,
  endpointRuntime: Schema.NullOr(RelayManagedEndpointRuntimeConfig)
})
export type RelayEnvironmentConfigRequest = typeof RelayEnvironmentConfigRequest.Type

/** A computer linked to the signed-in account. */
export const RelayClientEnvironmentRecord = Schema.Struct({
  environmentId: EnvironmentId,
  label: TrimmedNonEmptyString,
  endpoint: RelayManagedEndpoint,
  linkedAt: TrimmedNonEmptyString
})
export type RelayClientEnvironmentRecord = typeof RelayClientEnvironmentRecord.Type

export const RelayListEnvironmentsResponse = Schema.Struct({
  environments: Schema.Array(RelayClientEnvironmentRecord)
})
export type RelayListEnvironmentsResponse = typeof RelayListEnvironmentsResponse.Type

export const RelayEnvironmentUnlinkParams = Schema.Struct({ environmentId: PathSegment(EnvironmentId) })
export type RelayEnvironmentUnlinkParams = typeof RelayEnvironmentUnlinkParams.Type
