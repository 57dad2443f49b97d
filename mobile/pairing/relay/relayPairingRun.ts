import { RelayTransport } from "@quarnix/client-runtime/relay/relayTransport"
import { type RelayHost, signOutMessage } from "@quarnix/client-runtime/relay/relayWebSocket"
import type { AuthClientPresentationMetadata } from "@quarnix/contracts/environment/authorization"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import {
  PairAccepted,
  PairPending,
  PairRefused,
  type PairRequest
} from "@quarnix/contracts/relay/relayPairing"
import { DEVICE_NOT_ONLINE } from "@quarnix/contracts/relay/relaySocket"
import { base64UrlToBytes } from "@quarnix/shared/crypto/base64Url"
import { deriveRelaySharedSecret } from "@quarnix/shared/crypto/relayKeys"
import { accountHint, computePairingProof, derivePairingSas } from "@quarnix/shared/crypto/relayPairing"
import { logWarningOf } from "@quarnix/shared/logWarningOf"
import * as Cause from "effect/Cause"
import * as Clock from "effect/Clock"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as Schema from "effect/Schema"
import { registeredNames } from "../../account/clientMetadata"
import { pairingFailureMessage } from "../../connection/relay/relayTexts"
import { UnprovenComputerError } from "../knownComputer"
import type { PairingQrV2Payload } from "../pairingQr"
import type { AccountDesktop } from "./accountDesktops"
import type { RelayPairingResult } from "./relayRegistration"

/** A computer whose QR code was scanned, or one of the same account. */
export type RelayPairingSource = PairingQrV2Payload | AccountDesktop

export type RelayPairingPhase =
  | { readonly phase: "connecting" }
  /** The user compares the digits with those on the computer, until the time in milliseconds since the epoch. */
  | { readonly phase: "confirming"; readonly sas: string; readonly deadlineMs: number }
  | { readonly phase: "registering" }
  | { readonly phase: "succeeded"; readonly environmentId: EnvironmentId; readonly label: string }
  /** `message` is the reason in the user's words. */
  | { readonly phase: "failed"; readonly reason: string; readonly message: string }

/** What a pairing needs of the phone and of the account that is signed in. */
export interface PairingPhone extends RelayHost {
  readonly getAccountUserId: () => string | null
  readonly getDeviceId: () => Promise<string>
  readonly clientMetadata: () => AuthClientPresentationMetadata
  /** The key of a computer that is paired already, by its id on the relay. */
  readonly knownKeyOf: (deviceId: string) => string | null
  /** Stores the computer, and connects it. */
  readonly register: (result: RelayPairingResult) => Promise<void>
}

const OPEN_TIMEOUT_MS = 15_000
const ANSWER_TIMEOUT_MS = 15_000
/** How long the user may take to compare, unless the computer says otherwise. */
const CONFIRMATION_SECONDS = 60
/** The phone waits this much longer than the computer, so that the computer's own refusal comes first. */
const GRACE_SECONDS = 15

const keysOf = (source: RelayPairingSource) =>
  "ps" in source ? { did: source.did, pk: source.pk } : { did: source.deviceId, pk: source.publicKey }

/** Fails with the reason why there is no pairing. */
type Step<A, R = never> = Effect.Effect<A, string, R>

const locally = <A>(work: () => Promise<A>): Step<A> =>
  Effect.tryPromise({ try: work, catch: (error) => error }).pipe(
    Effect.tapError(logWarningOf()("[relay-pairing] local failure")),
    Effect.mapError(() => "local_error")
  )

const checkSource = (source: RelayPairingSource, phone: PairingPhone): Step<string> => {
  const token = phone.getDeviceToken()
  if (token === null) return Effect.fail("authentication")
  if (!phone.isProductRelay(source.relayUrl)) return Effect.fail("local_error")
  // The relay made the list. With a key of its own it could pose as this computer, so the user has to scan a code.
  if (!("ps" in source) && ![null, source.publicKey].includes(phone.knownKeyOf(source.deviceId))) {
    return Effect.fail("code_needed")
  }
  const hint = "ah" in source ? source.ah : undefined
  const userId = phone.getAccountUserId()
  const isSame = hint === undefined || (userId !== null && accountHint(userId) === hint)
  return isSame ? Effect.succeed(token) : Effect.fail("account_mismatch")
}

const requestOf = async (
  source: RelayPairingSource,
  phone: PairingPhone,
  proofOf: (secret: string) => string
): Promise<PairRequest> => {
  const metadata = phone.clientMetadata()
  return {
    type: "pair_request",
    v: 1,
    ...("ps" in source ? { proof: proofOf(source.ps) } : { mode: "account" }),
    device: {
      id: await phone.getDeviceId(),
      ...registeredNames(metadata),
      platform: metadata.os === "Android" ? "android" : "ios"
    }
  }
}

const decodeAnswer = Schema.decodeUnknownEffect(
  Schema.fromJsonString(Schema.Union([PairPending, PairAccepted, PairRefused]))
)

const closeReason = (code: number | undefined, reason: string | undefined): string =>
  code === DEVICE_NOT_ONLINE ? "device_not_online" : reason || "connection_lost"

/** Connects to the computer over the relay, and waits for its answer. The connection ends with the scope. */
const askComputer = Effect.fnUntraced(function* (
  source: RelayPairingSource,
  phone: PairingPhone,
  report: (phase: RelayPairingPhase) => void
) {
  const bearerToken = yield* checkSource(source, phone)
  const { did, pk } = keysOf(source)
  const keyPair = yield* locally(phone.loadKeyPair)
  /** What comes over the relay, in order; it ends with the reason why nothing comes any more. */
  const events = yield* Queue.unbounded<{ readonly text: string | null }, string>()
  const desktopPublicKey = yield* locally(async () => base64UrlToBytes(pk, 32))
  const transport = yield* Effect.acquireRelease(
    Effect.sync(
      () =>
        new RelayTransport({
          device: phone.device,
          relayUrl: source.relayUrl,
          bearerToken,
          deviceId: did,
          desktopPublicKey,
          keyPair,
          onOpen: () => void Queue.offerUnsafe(events, { text: null }),
          onMessage: (text) => void Queue.offerUnsafe(events, { text }),
          onRelayDisconnect: (reason) => void Queue.failCauseUnsafe(events, Cause.fail(reason)),
          onClose: ({ code, reason }) => {
            const message = signOutMessage(reason)
            if (message !== undefined) phone.onTokenRefused(message, bearerToken)
            Queue.failCauseUnsafe(events, Cause.fail(closeReason(code, reason)))
          }
        })
    ),
    (open) => Effect.sync(() => open.close(4110, "Pairing finished."))
  )
  const next = (withinMs: number, otherwise: string) =>
    Queue.take(events).pipe(
      Effect.timeoutOrElse({ duration: withinMs, orElse: () => Effect.fail(otherwise) })
    )

  yield* locally(async () => transport.connect())
  yield* next(OPEN_TIMEOUT_MS, "device_not_online")
  const session = transport.getSessionMaterial()
  if (session === null) return yield* Effect.fail("bad_request")
  const request = yield* locally(() =>
    requestOf(source, phone, (secret) => computePairingProof(base64UrlToBytes(secret, 32), session))
  )
  yield* locally(async () => transport.send(JSON.stringify(request)))

  let patience: readonly [number, string] = [ANSWER_TIMEOUT_MS, "desktop_no_response"]
  while (true) {
    const { text } = yield* next(...patience)
    const answer = yield* Effect.mapError(decodeAnswer(text), () => "bad_request")
    if (answer.type === "pair_result") {
      if ("environment" in answer) return answer
      return yield* Effect.fail(typeof answer.reason === "string" ? answer.reason : "bad_request")
    }
    const sas = yield* locally(async () =>
      derivePairingSas(deriveRelaySharedSecret(keyPair.privateKey, desktopPublicKey), session)
    )
    const { timeoutSeconds } = answer
    const seconds = Number.isFinite(timeoutSeconds) ? Number(timeoutSeconds) : CONFIRMATION_SECONDS
    const wait = (seconds + GRACE_SECONDS) * 1000
    report({ phase: "confirming", sas, deadlineMs: (yield* Clock.currentTimeMillis) + wait })
    patience = [Math.max(0, wait), "timeout"]
  }
})

/**
 * One pairing, from the first step to the last phase that it reports. Interrupting it ends the reports and all waiting.
 * Only a computer that has already let the phone in is still stored.
 */
export const pairOverRelay = (
  source: RelayPairingSource,
  phone: PairingPhone,
  report: (phase: RelayPairingPhase) => void
): Effect.Effect<void> =>
  Effect.gen(function* () {
    report({ phase: "connecting" })
    const { environment, pairingToken } = yield* Effect.scoped(askComputer(source, phone, report))
    report({ phase: "registering" })
    const result = {
      environment,
      pairingToken,
      relayUrl: source.relayUrl,
      ...keysOf(source),
      isListed: !("ps" in source)
    }
    yield* Effect.tryPromise({ try: () => phone.register(result), catch: (error) => error }).pipe(
      Effect.tapError(logWarningOf()("[relay-pairing] the computer was not added")),
      Effect.mapError((error) => (error instanceof UnprovenComputerError ? error.reason : "register_failed"))
    )
    report({ phase: "succeeded", environmentId: environment.environmentId, label: environment.label })
  }).pipe(
    Effect.catch((reason) =>
      Effect.sync(() => report({ phase: "failed", reason, message: pairingFailureMessage(reason) }))
    )
  )
