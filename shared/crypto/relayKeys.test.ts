import {
  createHash,
  createHmac,
  createPrivateKey,
  createPublicKey,
  diffieHellman,
  hkdfSync
} from "node:crypto"
import { describe, expect, it } from "vitest"
import {
  deriveRelaySessionKeys,
  deriveRelaySharedSecret,
  expandSecret,
  relayKeyPair,
  type RelaySessionTerms
} from "./relayKeys.ts"
import { accountHint, computePairingProof, derivePairingSas } from "./relayPairing.ts"

const bytes = (hex: string) => new Uint8Array(Buffer.from(hex, "hex"))
const hex = (value: Uint8Array) => Buffer.from(value).toString("hex")
const range = (first: number, last: number) =>
  Uint8Array.from({ length: last - first + 1 }, (_, index) => first + index)

describe("the examples of RFC 7748", () => {
  it.each([
    [
      "a546e36bf0527c9d3b16154b82465edd62144c0ac1fc5a18506a2244ba449ac4",
      "e6db6867583030db3594c1a424b15f7c726624ec26b3353b10a903a6d0ab1c4c",
      "c3da55379de9c6908e94ea4df28d084f32eccf03491c71f754b4075577a28552"
    ],
    [
      "4b66e9d4d1b4673c5ad22691957d6af5c11b6421e0ea01d42ca4169e7918ba0d",
      "e5210f12786811d3f4b7959d0538ae2c31dbe7106fc03c3efc4cd549c715a493",
      "95cbde9476e8907d7aade45cb4b873f88b595a68799fa152e6f8f7647aac7957"
    ]
  ])("%s", (scalar, point, product) => {
    expect(hex(deriveRelaySharedSecret(bytes(scalar), bytes(point)))).toBe(product)
  })

  it("a thousand rounds", () => {
    let [scalar, point] = [bytes(`09${"00".repeat(31)}`), bytes(`09${"00".repeat(31)}`)]
    const after: Array<string> = []
    for (let round = 0; round < 1000; round++) {
      const product = new Uint8Array(deriveRelaySharedSecret(scalar, point))
      ;[scalar, point] = [product, scalar]
      after.push(hex(product))
    }
    expect(after[0]).toBe("422c8e7a6227d7bca1350b3e2bb7279f7897b87bb6854b783c60e80311ae3079")
    expect(after[999]).toBe("684cf59ba83309552800ef566f2f4d3c1c3887c49360e3875f2eb94d99532c51")
  })

  it("the exchange, on the side of Bob", () => {
    const bob = relayKeyPair(bytes("5dab087e624a8a4b79e17f8b83800ee66f3bb1292618b6fd1c2f8b27ff88e0eb"))
    expect(hex(bob.publicKey)).toBe("de9edb7d7b7dc1b4d35b61c2ece435373f8343c85b78674dadfc7e146f882b4f")
    const alice = bytes("8520f0098930a754748b7ddcb43ef75a0dbf3a0d26381af4eba4a98eaa9b4e6a")
    expect(hex(deriveRelaySharedSecret(bob.privateKey, alice))).toBe(
      "4a5d9d5ba4ce2de1728e3bf480350f25e07e21c947d19e3376f09b3c1e161742"
    )
  })
})

it.each([
  [
    new Uint8Array(22).fill(0x0b),
    range(0x00, 0x0c),
    range(0xf0, 0xf9),
    "3cb25f25faacd57a90434f64d0362f2a2d2d0a90cf1a5a4c5db02d56ecc4c5bf34007208d5b887185865"
  ],
  [
    range(0x00, 0x4f),
    range(0x60, 0xaf),
    range(0xb0, 0xff),
    "b11e398dc80327a1c8e7f78c596a49344f012eda2d4efad8a050cc4c19afa97c59045a99cac7827271cb41c65e590e09da3275600c2f09b8367793a9aca3db71cc30c58179ec3e87c14c01d5c1f3434f1d87"
  ],
  [
    new Uint8Array(22).fill(0x0b),
    new Uint8Array(),
    new Uint8Array(),
    "8da4e775a563c18f715f802a063c5a31b8a11f5c5ee1879ec3454e5f3c738d2d9d201395faa4b61a96c8"
  ]
])("example %# of RFC 5869", (secret, salt, info, output) => {
  const terms = {
    phoneRandom: salt.subarray(0, 5),
    desktopRandom: salt.subarray(5),
    deviceId: "",
    sessionId: ""
  }
  expect(hex(expandSecret(secret, terms, info, output.length / 2))).toBe(output)
})

it.each([
  ["zero", "00".repeat(32)],
  ["one", `01${"00".repeat(31)}`],
  ["of order eight", "e0eb7a7c3b41b8ae1656e3faf19fc46ada098deb9c32b1fd866205165f49b800"]
])("a public key that gives everybody the same secret is refused: %s", (_, publicKey) => {
  const { privateKey } = relayKeyPair(range(1, 32))
  expect(() => deriveRelaySharedSecret(privateKey, bytes(publicKey))).toThrow()
})

it.each([
  ["the phone's key", { privateKey: range(1, 31) }],
  ["the computer's key", { publicKey: range(1, 33) }],
  ["what the phone threw in", { phoneRandom: range(1, 31) }],
  ["what the computer threw in", { desktopRandom: new Uint8Array() }]
])("no session begins where %s has another length", (_, wrong) => {
  const { privateKey, publicKey, ...terms } = {
    ...relayKeyPair(range(1, 32)),
    phoneRandom: range(33, 64),
    desktopRandom: range(65, 96),
    deviceId: "did",
    sessionId: "s",
    ...wrong
  }
  expect(() => deriveRelaySessionKeys(privateKey, publicKey, terms)).toThrow("must be 32 bytes")
})

it("a computer that knows only the protocol derives the same", () => {
  const terms: RelaySessionTerms = {
    phoneRandom: range(1, 32),
    desktopRandom: range(101, 132),
    deviceId: "办公室",
    sessionId: "s-1"
  }
  const phone = relayKeyPair(range(33, 64))
  const desktop = relayKeyPair(range(65, 96))

  const secret = diffieHellman({
    privateKey: createPrivateKey({
      key: Buffer.concat([bytes("302e020100300506032b656e04220420"), desktop.privateKey]),
      format: "der",
      type: "pkcs8"
    }),
    publicKey: createPublicKey({
      key: Buffer.concat([bytes("302a300506032b656e032100"), phone.publicKey]),
      format: "der",
      type: "spki"
    })
  })
  const salt = Buffer.concat([terms.phoneRandom, terms.desktopRandom])
  const derive = (info: string, length: number) => Buffer.from(hkdfSync("sha256", secret, salt, info, length))

  const keys = deriveRelaySessionKeys(phone.privateKey, desktop.publicKey, terms)
  expect(hex(keys.phoneToDesktop)).toBe(hex(derive("veskora-relay-v01|办公室|s-1|phone-to-desktop", 32)))
  expect(hex(keys.desktopToPhone)).toBe(hex(derive("veskora-relay-v01|办公室|s-1|desktop-to-phone", 32)))
  const digits = derive("veskora-pair-sas-v01|办公室|s-1", 4).readUInt32BE() % 1_000_000
  expect(derivePairingSas(deriveRelaySharedSecret(phone.privateKey, desktop.publicKey), terms)).toBe(
    String(digits).padStart(6, "0")
  )
  const proof = computePairingProof(range(1, 32), { ...terms, phonePublicKey: "pk" })
  expect(proof).toBe(
    createHmac("sha256", range(1, 32)).update("veskora-pair-proof-v01|办公室|s-1|pk").digest("base64url")
  )
  expect(accountHint("user-1")).toBe(
    createHash("sha256").update("veskora-hint-v01|user-1").digest("base64url").slice(0, 12)
  )
})
