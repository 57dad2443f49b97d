import { assert, describe, it } from "@effect/vitest"
import * as Effect from "effect/Effect"
import { generateKeyPairSync } from "node:crypto"
import {
  decodeRelayJwt,
  RELAY_HEALTH_REQUEST_TYP,
  RELAY_MINT_REQUEST_TYP,
  RelayJwtError,
  signRelayJwt,
  verifyRelayJwt
} from "./relayJwt.ts"

const pair = () =>
  generateKeyPairSync("ed25519", {
    privateKeyEncoding: { type: "pkcs8", format: "pem" },
    publicKeyEncoding: { type: "spki", format: "pem" }
  })
const { privateKey, publicKey } = pair()
const NOW = 1_800_000_000
const payload = { iss: "https://relay.test", aud: "office", sub: "li", iat: NOW, exp: NOW + 3600 }

describe("a signed message", () => {
  const good = {
    publicKey,
    typ: RELAY_MINT_REQUEST_TYP,
    issuer: "https://relay.test",
    audience: "office",
    nowEpochSeconds: NOW
  }
  it.effect.each([
    ["in its time", {}, "accepted"],
    [
      "with its key on one line, as settings hold it",
      { publicKey: publicKey.replaceAll("\n", "\\n") },
      "accepted"
    ],
    ["from a clock a little ahead", { nowEpochSeconds: NOW - 50 }, "accepted"],
    ["from a clock far ahead", { nowEpochSeconds: NOW - 70 }, "ClaimValidationFailed"],
    ["too old", { nowEpochSeconds: NOW + 370 }, "ClaimValidationFailed"],
    ["old, where age matters less", { nowEpochSeconds: NOW + 370, maxTokenAge: "1 hour" }, "accepted"],
    ["of another kind", { typ: RELAY_HEALTH_REQUEST_TYP }, "ClaimValidationFailed"],
    ["of another issuer", { issuer: "https://other.test" }, "ClaimValidationFailed"],
    ["for somebody else", { audience: "home" }, "ClaimValidationFailed"],
    ["of another key", { publicKey: pair().publicKey }, "SignatureVerificationFailed"]
  ] as const)("%s", ([, changed, verdict]) =>
    Effect.gen(function* () {
      const token = yield* signRelayJwt({ privateKey, payload, typ: RELAY_MINT_REQUEST_TYP })
      assert.deepStrictEqual(decodeRelayJwt(token), payload)
      const verified = yield* verifyRelayJwt({ ...good, ...changed, token }).pipe(
        Effect.match({ onSuccess: () => "accepted", onFailure: RelayJwtError.diagnosticCode })
      )
      assert.strictEqual(verified, verdict)
    })
  )
})
