import { createCipheriv, createPrivateKey, createPublicKey, diffieHellman, hkdfSync } from "node:crypto"
import { expect, it } from "vitest"
import { bytesToBase64Url } from "./base64Url.ts"
import { openQuickEnvelope, quickEnvelopeSenderPublicKey, sealQuickEnvelope } from "./quickEnvelope.ts"
import { relayKeyPair } from "./relayKeys.ts"
import { openSyncRecord, sealSyncRecord } from "./syncRecord.ts"
import { webCipher as cipher } from "./webCipher.ts"

const phone = relayKeyPair(new Uint8Array(32).fill(1))
const office = relayKeyPair(new Uint8Array(32).fill(2))
const once = relayKeyPair(new Uint8Array(32).fill(3))
const address = { envelopeId: "0f8fad5b-d9cb-469f-a165-70867728950e", to: "cmd:office" }
const randomBytes = (count: number) => new Uint8Array(count).fill(3)

const seal = (plaintext: string, more: object = {}) =>
  sealQuickEnvelope({
    sender: phone,
    recipientPublicKey: office.publicKey,
    plaintext,
    cipher,
    randomBytes,
    ...address,
    ...more
  })

const open = (body: string, more: object = {}) =>
  openQuickEnvelope({ recipient: office, body, cipher, ...address, ...more })

/** An envelope that Node's own cryptography has made, without the code under test. */
const envelopeByNode = (plaintext: string): string => {
  const pem = (prefix: string, bytes: Uint8Array) => Buffer.concat([Buffer.from(prefix, "hex"), bytes])
  const recipient = createPublicKey({
    key: pem("302a300506032b656e032100", office.publicKey),
    format: "der",
    type: "spki"
  })
  const secretOf = (bytes: Uint8Array) =>
    diffieHellman({
      privateKey: createPrivateKey({
        key: pem("302e020100300506032b656e04220420", bytes),
        format: "der",
        type: "pkcs8"
      }),
      publicKey: recipient
    })
  const secret = Buffer.concat([secretOf(once.privateKey), secretOf(phone.privateKey)])
  const salt = Buffer.concat([once.publicKey, phone.publicKey, office.publicKey])
  const key = hkdfSync("sha256", secret, salt, "veskora-quick-envelope-v1", 32)
  const nonce = randomBytes(12)
  const sealing = createCipheriv("aes-256-gcm", Buffer.from(key), nonce)
  sealing.setAAD(Buffer.from(`${address.envelopeId}|${address.to}`))
  const text = Buffer.concat([sealing.update(plaintext), sealing.final(), sealing.getAuthTag()])
  return Buffer.concat([Buffer.of(1), once.publicKey, phone.publicKey, nonce, text]).toString("base64url")
}

it.each(["", "明天九点开庭，带上原件。"])(
  "seals %j as any other program would, and opens it",
  async (text) => {
    const body = await seal(text)
    expect(body).toBe(envelopeByNode(text))
    expect(await open(body)).toEqual({ senderPublicKey: new Uint8Array(phone.publicKey), plaintext: text })
    expect(quickEnvelopeSenderPublicKey(body)).toEqual(new Uint8Array(phone.publicKey))
  }
)

it("refuses what was changed, sent on to another mailbox, or meant for somebody else", async () => {
  const body = await seal("好")
  const bytes = Buffer.from(body, "base64url")
  const withByte = (index: number, value: number) => {
    const changed = Buffer.from(bytes)
    changed[index] = value
    return changed.toString("base64url")
  }
  await expect(open(withByte(0, 2))).rejects.toThrow("Envelope version is unsupported")
  await expect(open(withByte(80, bytes[80]! ^ 1))).rejects.toThrow()
  await expect(open(`${body.slice(0, -1)}=`)).rejects.toThrow()
  await expect(open(bytes.subarray(0, 92).toString("base64url"))).rejects.toThrow("Envelope body is invalid")
  await expect(open("A".repeat(350_001))).rejects.toThrow("Envelope body is invalid")
  await expect(open(body, { to: "cmd:home" })).rejects.toThrow()
  await expect(open(body, { envelopeId: "0f8fad5b-d9cb-469f-a165-70867728950f" })).rejects.toThrow()
  await expect(open(body, { recipient: phone })).rejects.toThrow()
  for (const wrong of [{ envelopeId: address.envelopeId.toUpperCase() }, { to: "a/b" }, { to: "" }]) {
    await expect(seal("好", wrong)).rejects.toThrow(/must be a lowercase|Mailbox address/)
  }
})

it("a record opens under its own name and with its computer's key only", async () => {
  const syncKey = new Uint8Array(32).fill(9)
  const name = { collection: "workbench", id: "office:workbench" }
  const ciphertext = await sealSyncRecord({
    ...name,
    syncKey,
    plaintext: "今天",
    nonce: randomBytes(12),
    cipher
  })
  const openRecord = (more: object = {}) => openSyncRecord({ ...name, syncKey, ciphertext, cipher, ...more })
  expect(await openRecord()).toBe("今天")
  await expect(openRecord({ collection: "assistant" })).rejects.toThrow()
  await expect(openRecord({ id: "home:workbench" })).rejects.toThrow()
  await expect(openRecord({ syncKey: new Uint8Array(32) })).rejects.toThrow()
  await expect(openRecord({ syncKey: new Uint8Array(31) })).rejects.toThrow("must be 32 bytes")
  await expect(openRecord({ ciphertext: bytesToBase64Url(new Uint8Array(28)) })).rejects.toThrow("is invalid")
})
