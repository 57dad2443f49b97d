import { deriveWsBaseUrl } from "@quarnix/client-runtime/authorization/endpointUrls"
import { bearerRegistration } from "@quarnix/client-runtime/connection/onboarding"
import type {
  BearerConnectionRegistration,
  ConnectionCatalogEntry
} from "@quarnix/client-runtime/connection/registrations"
import { BearerConnectionCredential } from "@quarnix/client-runtime/connection/targets"
import { type RelayPairingMetadata, relayOnlyOriginOf } from "@quarnix/client-runtime/relay/relayPairing"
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
import {
  awaitRelayPairing,
  endRelayWait,
  setRelayPairingMetadata,
  deleteRelayPairingMetadata
} from "../../persistence/connections/relayPairings"
import { digest } from "../../platform/device/digest"
import { addressOf } from "../knownComputer"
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
  /** The token that the computer issued for the pairing code. */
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

/** Asks a computer to let the phone in over the relay too, and gives the relay's address. Null for a relay of others. */
const askForRelay = Effect.fnUntraced(function* (
  { relayUrl }: RelayPairingMetadata,
  httpBaseUrl: string,
  bearerToken: string
) {
  const keyPair = yield* Effect.tryPromise(loadOrCreateRelayKeyPair)
  const clientPublicKey = bytesToBase64Url(keyPair.publicKey)
  const answer = yield* fetchRelayCredential({ httpBaseUrl, bearerToken, clientPublicKey })
  const served = answer.relay_url ?? relayUrl
  return isProductRelay(served) ? served : null
})

/** Asks a computer for the relay that its pairing still lacks, and stores the answer. */
export const setUpRelay = Effect.fnUntraced(function* (
  pairing: RelayPairingMetadata,
  httpBaseUrl: string,
  bearerToken: string
) {
  const { environmentId } = pairing
  const relayUrl = yield* askForRelay(pairing, httpBaseUrl, bearerToken)
  yield* relayUrl === null ? deleteRelayPairingMetadata(environmentId) : endRelayWait(environmentId, relayUrl)
})

/**
 * Stores how a computer that was paired at its own address is reached over the relay, or that it is not. The pairing
 * itself does not depend on it: a computer that is not signed in has no relay yet. A typed address names no relay, and
 * the one that the phone knows may be out of date: the computer may have been set up anew since, with another key.
 */
export const noteRelay = (
  { credential, profile, target }: BearerConnectionRegistration,
  { did, publicKey, relay }: RelayDetails
) => {
  const { environmentId, label } = target
  if (did === undefined || publicKey === undefined || relay === undefined) {
    return deleteRelayPairingMetadata(environmentId)
  }
  const { httpBaseUrl } = profile
  const pairing: RelayPairingMetadata = {
    environmentId,
    label,
    backendOrigin: httpBaseUrl,
    relayUrl: relay,
    publicKey,
    did
  }
  // If the app ends while the computer is asked, a computer that the phone knows is still reached as before.
  return askForRelay(pairing, httpBaseUrl, credential.token).pipe(
    Effect.flatMap((relayUrl) =>
      relayUrl === null
        ? deleteRelayPairingMetadata(environmentId)
        : setRelayPairingMetadata({ ...pairing, relayUrl })
    ),
    Effect.tapError(() => awaitRelayPairing(pairing)),
    Effect.catch(logWarningOf({ environmentId })("桌面端未登录，中继不可用，继续完成配对。"))
  )
}

/** What a computer that let the phone in over the relay gave it, and how it is reached there. */
export interface RelayPairingResult {
  readonly environment: ExecutionEnvironmentDescriptor
  readonly pairingToken: string
  readonly relayUrl: string
  readonly did: string
  readonly pk: string
  /** True if the key comes from the account's list, and not from the computer's own screen. */
  readonly isListed: boolean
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
  const address = known === undefined ? null : addressOf(known)
  const backendOrigin = address ?? relayOnlyOriginOf(idDigest)
  yield* setRelayPairingMetadata({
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
