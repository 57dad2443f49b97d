import * as Schema from "effect/Schema"
import { described } from "../descriptions.ts"
import { ExecutionEnvironmentDescriptor } from "../environment/environmentDescriptor.ts"
import { EnvironmentId } from "../identifiers.ts"
import { TrimmedNonEmptyString } from "../schema.ts"
import { RelayManagedEndpoint } from "./managedEndpoints.ts"
import { REGISTERED_CLAIMS, SignedProof } from "./signedProofs.ts"

// The relay asks a linked computer for a credential, or whether it is there, with a signed request.
// The signed answer repeats the request's nonce, so that an old answer cannot be played again.

/** Every field may be absent. A thumbprint is that of the JWK of the client's proof key (RFC 7638). */
export const RelayEnvironmentConnectRequest = Schema.Struct({
  deviceId: Schema.optionalKey(
    described("Optional client device identifier requesting the connection.", TrimmedNonEmptyString)
  ),
  clientKeyThumbprint: Schema.optionalKey(
    described("Deprecated alias for clientProofKeyThumbprint.", TrimmedNonEmptyString)
  ),
  clientProofKeyThumbprint: Schema.optionalKey(
    described(
      "JWK thumbprint that the minted environment credential must be bound to.",
      TrimmedNonEmptyString
    )
  )
}).annotate({ description: "Requests a short-lived credential for connecting to an environment." })
export type RelayEnvironmentConnectRequest = typeof RelayEnvironmentConnectRequest.Type

export const RelayEnvironmentConnectResponse = Schema.Struct({
  environmentId: EnvironmentId,
  endpoint: RelayManagedEndpoint,
  credential: TrimmedNonEmptyString,
  expiresAt: TrimmedNonEmptyString
})
export type RelayEnvironmentConnectResponse = typeof RelayEnvironmentConnectResponse.Type

export const RelayEnvironmentStatusValue = Schema.Literals(["online", "offline"])
export type RelayEnvironmentStatusValue = typeof RelayEnvironmentStatusValue.Type

export const RelayEnvironmentStatusResponse = Schema.Struct({
  environmentId: EnvironmentId,
  endpoint: RelayManagedEndpoint,
  status: RelayEnvironmentStatusValue,
  checkedAt: TrimmedNonEmptyString,
  descriptor: Schema.optionalKey(ExecutionEnvironmentDescriptor),
  error: Schema.optionalKey(TrimmedNonEmptyString),
  traceId: Schema.optionalKey(TrimmedNonEmptyString)
})
export type RelayEnvironmentStatusResponse = typeof RelayEnvironmentStatusResponse.Type

export const RelayCloudMintCredentialProofPayload = Schema.Struct({
  ...REGISTERED_CLAIMS,
  environmentId: EnvironmentId,
  clientProofKeyThumbprint: TrimmedNonEmptyString,
  /** The same thumbprint, as the confirmation claim of RFC 9449. */
  cnf: Schema.Struct({ jkt: TrimmedNonEmptyString }),
  deviceId: Schema.optionalKey(TrimmedNonEmptyString),
  nonce: TrimmedNonEmptyString,
  scope: Schema.Array(Schema.Literal("environment:connect"))
})
export type RelayCloudMintCredentialProofPayload = typeof RelayCloudMintCredentialProofPayload.Type

/** The payload above, signed by the relay. */
export const RelayCloudMintCredentialProof = SignedProof
export type RelayCloudMintCredentialProof = typeof RelayCloudMintCredentialProof.Type

export const RelayCloudMintCredentialRequest = Schema.Struct({ proof: RelayCloudMintCredentialProof })
export type RelayCloudMintCredentialRequest = typeof RelayCloudMintCredentialRequest.Type

export const RelayEnvironmentMintResponseProofPayload = Schema.Struct({
  ...REGISTERED_CLAIMS,
  environmentId: EnvironmentId,
  clientProofKeyThumbprint: TrimmedNonEmptyString,
  requestNonce: TrimmedNonEmptyString,
  credential: TrimmedNonEmptyString
})
export type RelayEnvironmentMintResponseProofPayload = typeof RelayEnvironmentMintResponseProofPayload.Type

/** The credential is bound to the key that the request named. */
export const RelayEnvironmentMintResponse = Schema.Struct({
  credential: TrimmedNonEmptyString,
  expiresAt: TrimmedNonEmptyString,
  proof: SignedProof
})
export type RelayEnvironmentMintResponse = typeof RelayEnvironmentMintResponse.Type

export const RelayCloudEnvironmentHealthProofPayload = Schema.Struct({
  ...REGISTERED_CLAIMS,
  environmentId: EnvironmentId,
  nonce: TrimmedNonEmptyString,
  scope: Schema.Array(Schema.Literal("environment:status"))
})
export type RelayCloudEnvironmentHealthProofPayload = typeof RelayCloudEnvironmentHealthProofPayload.Type

/** The payload above, signed by the relay. */
export const RelayCloudEnvironmentHealthProof = SignedProof
export type RelayCloudEnvironmentHealthProof = typeof RelayCloudEnvironmentHealthProof.Type

export const RelayCloudEnvironmentHealthRequest = Schema.Struct({ proof: RelayCloudEnvironmentHealthProof })
export type RelayCloudEnvironmentHealthRequest = typeof RelayCloudEnvironmentHealthRequest.Type

export const RelayEnvironmentHealthResponseProofPayload = Schema.Struct({
  ...REGISTERED_CLAIMS,
  environmentId: EnvironmentId,
  requestNonce: TrimmedNonEmptyString,
  status: Schema.Literal("online"),
  descriptor: ExecutionEnvironmentDescriptor,
  checkedAt: TrimmedNonEmptyString
})
export type RelayEnvironmentHealthResponseProofPayload =
  typeof RelayEnvironmentHealthResponseProofPayload.Type

/** A computer that is offline does not answer: only the relay reports "offline". */
export const RelayEnvironmentHealthResponse = Schema.Struct({
  environmentId: EnvironmentId,
  status: Schema.Literal("online"),
  descriptor: ExecutionEnvironmentDescriptor,
  checkedAt: TrimmedNonEmptyString,
  proof: SignedProof
})
export type RelayEnvironmentHealthResponse = typeof RelayEnvironmentHealthResponse.Type
