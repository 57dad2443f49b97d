import { base64UrlToBytes, bytesToBase64Url } from "@quarnix/shared/crypto/base64Url"
import { KEY_BYTES } from "@quarnix/shared/crypto/cipher"
import type { RelayKeyPair } from "@quarnix/shared/crypto/relayKeys"
import { makeTurns } from "@quarnix/shared/turns"
import * as Effect from "effect/Effect"
import { MobileSecureStorage } from "../../persistence/MobileSecureStorage"
import { runtime } from "../../persistence/runtime"
import { randomBytes } from "../../platform/device/random"

const KEY = "veskora.relay.x25519.private-key"

const loadOrCreate = Effect.gen(function* () {
  const storage = yield* MobileSecureStorage
  const stored = yield* storage.getItem(KEY)
  // A key that cannot be read is not replaced: computers know the phone by it.
  if (stored !== null) return base64UrlToBytes(stored, KEY_BYTES)
  const created = randomBytes(KEY_BYTES)
  yield* storage.setItem(KEY, bytesToBase64Url(created))
  return created
})

const inTurn = makeTurns()
let known: RelayKeyPair | undefined

/** The keys by which paired computers know this phone. They stay until the phone passes to another lawyer. */
export const loadOrCreateRelayKeyPair = (): Promise<RelayKeyPair> =>
  inTurn(async () => {
    if (known === undefined) {
      const { relayKeyPair } = await import("@quarnix/shared/crypto/relayKeys")
      known = relayKeyPair(await runtime.runPromise(loadOrCreate))
    }
    return known
  })

/** Forgets the keys when another lawyer takes over the phone, so that computers of the first one do not let her in. */
export const forgetRelayKeyPair = (): Promise<void> =>
  inTurn(async () => {
    await runtime.runPromise(Effect.flatMap(MobileSecureStorage, ({ removeItem }) => removeItem(KEY)))
    known = undefined
  })
