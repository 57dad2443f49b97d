import type { RelaySocketMessage } from "@quarnix/contracts/relay/relaySocket"
import { base64UrlToBytes, bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { KEY_BYTES } from "@quarnix/shared/crypto/cipher"
import { decryptRelayFrame, encryptRelayFrame } from "@quarnix/shared/crypto/relayFrames"
import {
  deriveRelaySessionKeys,
  deriveRelaySharedSecret,
  type RelayKeyPair,
  type RelaySessionTerms
} from "@quarnix/shared/crypto/relayKeys"
import { derivePairingSas } from "@quarnix/shared/crypto/relayPairing"
import { webCipher } from "@quarnix/shared/crypto/webCipher"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import * as Semaphore from "effect/Semaphore"
import { randomBytes, randomUUID } from "node:crypto"
import type { Ending, PhoneLink } from "../../relay/phoneLink.ts"

const Accept = Schema.fromJsonString(
  Schema.Struct({
    type: Schema.Literal("session_accept"),
    sessionId: Schema.String,
    phonePublicKey: Schema.String,
    phoneRandom: Schema.String
  })
)

/** An end-to-end encrypted connection to a phone, by way of the relay. */
export interface SealedSession {
  /** By which the phone is known again. In base64url. */
  readonly phonePublicKey: string
  readonly terms: RelaySessionTerms
  /** What both screens show while the phone is being paired. */
  readonly digits: string
  readonly take: Effect.Effect<string, Ending>
  readonly send: (text: string) => Effect.Effect<void>
}

const unreadable: Ending = { code: 4400, reason: "bad_frame" }

const trying = <A>(work: () => A | Promise<A>) =>
  Effect.tryPromise({ try: async () => work(), catch: (): Ending => unreadable })

export const openSealedSession = Effect.fnUntraced(function* (
  phone: PhoneLink,
  deviceId: string,
  { privateKey }: RelayKeyPair
) {
  const say = (message: RelaySocketMessage) => phone.send(JSON.stringify(message))
  const sessionId = randomUUID()
  const desktopRandom = new Uint8Array(randomBytes(KEY_BYTES))
  yield* say({ type: "session_offer", sessionId, desktopRandom: bytesToBase64Url(desktopRandom) })
  const answer = yield* phone.take
  const accept = yield* trying(() => Schema.decodeUnknownSync(Accept)(answer))
  if (accept.sessionId !== sessionId) return yield* Effect.fail(unreadable)

  const { keys, secret, terms } = yield* trying(async () => {
    const phoneKey = base64UrlToBytes(accept.phonePublicKey, KEY_BYTES)
    const phoneRandom = base64UrlToBytes(accept.phoneRandom, KEY_BYTES)
    const agreed: RelaySessionTerms = { phoneRandom, desktopRandom, deviceId, sessionId }
    const derived = deriveRelaySessionKeys(privateKey, phoneKey, agreed)
    return {
      terms: agreed,
      secret: deriveRelaySharedSecret(privateKey, phoneKey),
      keys: {
        toPhone: await webCipher(derived.desktopToPhone),
        fromPhone: await webCipher(derived.phoneToDesktop)
      }
    }
  })
  yield* say({ type: "session_ready", sessionId })

  const counters = { sent: 0n, received: 0n }
  const sending = yield* Semaphore.make(1)
  const session: SealedSession = {
    phonePublicKey: accept.phonePublicKey,
    terms,
    digits: derivePairingSas(secret, terms),
    take: Effect.flatMap(phone.take, (frame) =>
      trying(async () => {
        if (typeof frame === "string") throw new Error("not sealed")
        const { counter, plaintext } = await decryptRelayFrame(keys.fromPhone, frame, counters.received)
        counters.received = counter
        return new TextDecoder().decode(plaintext)
      })
    ),
    send: (text) =>
      sending.withPermit(
        Effect.flatMap(
          Effect.promise(() =>
            encryptRelayFrame(keys.toPhone, ++counters.sent, new TextEncoder().encode(text))
          ),
          phone.send
        )
      )
  }
  return session
})
