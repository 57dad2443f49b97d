import { deriveWsBaseUrl } from "@quarnix/client-runtime/authorization/endpointUrls"
import { bearerRegistration } from "@quarnix/client-runtime/connection/onboarding"
import { connectionCatalogDisplayUrl } from "@quarnix/client-runtime/connection/presentation"
import type {
  BearerConnectionRegistration,
  ConnectionCatalogEntry
} from "@quarnix/client-runtime/connection/registrations"
import { BearerConnectionCredential } from "@quarnix/client-runtime/connection/targets"
import { isRelayOnlyBackendOrigin, relayOnlyOriginOf } from "@quarnix/client-runtime/relay/relayPairing"
import type { ExecutionEnvironmentDescriptor } from "@quarnix/contracts/environment/environmentDescriptor"
import { bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Effect from "effect/Effect"
import * as HttpClient from "effect/http/HttpClient"
import * as HttpClientRequest from "effect/http/HttpClientRequest"
import * as HttpClientResponse from "effect/http/HttpClientResponse"
import * as Schema from "effect/Schema"
import { isProductRelay } from "../../connection/relay/productRelay"
import { loadOrCreateRelayKeyPair } from "../../connection/relay/relayKeyPair"
import { putRelayPairing, removeRelayPairing } from "../../persistence/connections/relayPairings"
import { digest } from "../../platform/device/digest"
import type { RelayDetails } from "../pairingLink"

/** The computer answers from its own address, so this is quick or in vain. */
const CREDENTIAL_TIMEOUT_MS = 10_000

const RelayCredential = Schema.Struct({
  relay_access_token: Schema.String,
  relay_url: Schema.optionalKey(Schema.NullOr(Schema.String))
})

/** Gives the computer the phone's key for the relay, and gets the relay's address. */
const fetchRelayCredential = Effect.fn("mobile.connection.fetchRelayCredential")(function* (input: {
  readonly httpBaseUrl: string
  /** What the computer issued for the pairing code, which has served by now. */
  readonly bearerToken: string
  readonly clientPublicKey: string
}) {
  const url = new URL("/api/relay/credential", input.httpBaseUrl)
  url.searchParams.set("client_public_key", input.clientPublicKey)
  const response = yield* HttpClientRequest.get(url).pipe(
    HttpClientRequest.bearerToken(input.bearerToken),
    HttpClient.execute
  )
  if (response.status !== 200) {
    return yield* Effect.fail(new Error(`Relay credential endpoint returned status ${response.status}.`))
  }
  return yield* HttpClientResponse.schemaBodyJson(RelayCredential)(response)
}, Effect.timeout(CREDENTIAL_TIMEOUT_MS))

const setUpRelay = Effect.fnUntraced(function* (
  { credential, profile, target }: BearerConnectionRegistration,
  { did, publicKey, relay }: Required<RelayDetails>
) {
  const { environmentId, label } = target
  const keyPair = yield* Effect.tryPromise(loadOrCreateRelayKeyPair)
  const answer = yield* fetchRelayCredential({
    httpBaseUrl: profile.httpBaseUrl,
    bearerToken: credential.token,
    clientPublicKey: bytesToBase64Url(keyPair.publicKey)
  })
  const relayUrl = answer.relay_url ?? relay
  if (!isProductRelay(relayUrl)) return yield* removeRelayPairing(environmentId)
  yield* putRelayPairing({
    environmentId,
    label,
    backendOrigin: profile.httpBaseUrl,
    relayUrl,
    publicKey,
    did
  })
})

/**
 * Stores how a computer that was paired at its own address is reached over the relay, or that it is not. The pairing
 * itself does not depend on it: a computer that is not signed in has no relay.
 */
export const noteRelay = (registration: BearerConnectionRegistration, details: RelayDetails) => {
  const { environmentId } = registration.target
  const { did, publicKey, relay } = details
  if (did === undefined || publicKey === undefined || relay === undefined) {
    return removeRelayPairing(environmentId)
  }
  const warn = logWarningOf({ environmentId })
  return setUpRelay(registration, { did, publicKey, relay }).pipe(
    Effect.catch((error) =>
      Effect.andThen(
        warn("桌面端未登录，中继不可用，继续完成配对。")(error),
        Effect.catch(removeRelayPairing(environmentId), warn("清理失效的中继元数据失败。"))
      )
    )
  )
}

/** What a computer that let the phone in over the relay gave it, and how it is reached there. */
export interface RelayPairingResult {
  readonly environment: ExecutionEnvironmentDescriptor
  readonly pairingToken: string
  readonly relayUrl: string
  readonly did: string
  readonly pk: string
}

const addressOf = (known: ConnectionCatalogEntry | undefined): string | null => {
  const address = known === undefined ? null : connectionCatalogDisplayUrl(known)
  return address === null || isRelayOnlyBackendOrigin(address) ? null : address
}

/**
 * Stores how the computer is reached, and gives what is to be registered after that. One that the phone knows by an
 * address keeps it: pictures and documents come from there, and not over the relay.
 */
export const prepareRelayRegistration = Effect.fnUntraced(function* (
  result: RelayPairingResult,
  known: ConnectionCatalogEntry | undefined
) {
  const { did, environment, pairingToken, pk, relayUrl } = result
  const { environmentId, label } = environment
  const idDigest = yield* Effect.promise(() => digest(new TextEncoder().encode(did)))
  const address = addressOf(known)
  const backendOrigin = address ?? relayOnlyOriginOf(idDigest)
  yield* putRelayPairing({
    environmentId,
    label,
    backendOrigin,
    relayUrl,
    publicKey: pk,
    did,
    ...(address === null && { relayOnly: true })
  })
  return bearerRegistration({
    environmentId,
    label,
    connectionId: `bearer:${environmentId}`,
    httpBaseUrl: backendOrigin,
    wsBaseUrl: deriveWsBaseUrl(backendOrigin),
    credential: BearerConnectionCredential.make({ token: pairingToken })
  })
})
