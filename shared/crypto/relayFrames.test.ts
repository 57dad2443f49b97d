import { createCipheriv, createDecipheriv } from "node:crypto"
import { expect, it } from "vitest"
import { decryptRelayFrame, encryptRelayFrame, RelayFrameReplayError } from "./relayFrames.ts"
import { webCipher } from "./webCipher.ts"

const key = new Uint8Array(32).fill(7)
const LAST = 2n ** 64n - 1n

const nonceOf = (counter: bigint) => Buffer.from(counter.toString(16).padStart(24, "0"), "hex")

const sealByNode = (counter: bigint, text: string) => {
  const cipher = createCipheriv("aes-256-gcm", key, nonceOf(counter))
  return Buffer.concat([nonceOf(counter), cipher.update(text), cipher.final(), cipher.getAuthTag()])
}

it.each([
  [1n, "你好"],
  [2n ** 53n + 1n, ""],
  [LAST, "长".repeat(100_000)]
])("frame %i is read by Node's own cipher, and one of Node's here", async (counter, text) => {
  const cipher = await webCipher(key)
  const frame = await encryptRelayFrame(cipher, counter, new TextEncoder().encode(text))
  const decipher = createDecipheriv("aes-256-gcm", key, nonceOf(counter)).setAuthTag(frame.subarray(-16))
  expect(frame.subarray(0, 12)).toEqual(new Uint8Array(nonceOf(counter)))
  expect(decipher.update(frame.subarray(12, -16)).toString() + decipher.final("utf8")).toBe(text)

  const opened = await decryptRelayFrame(cipher, sealByNode(counter, text), counter - 1n)
  expect(opened.counter).toBe(counter)
  expect(new TextDecoder().decode(opened.plaintext)).toBe(text)
})

it("refuses what has come before, what is beyond all counting, and what was changed", async () => {
  const cipher = await webCipher(key)
  const frame = sealByNode(5n, "好")
  await expect(decryptRelayFrame(cipher, frame, 5n)).rejects.toThrow(RelayFrameReplayError)
  await expect(decryptRelayFrame(cipher, sealByNode(LAST + 1n, "好"), 5n)).rejects.toThrow("out of range")
  for (const counter of [0n, LAST + 1n]) {
    await expect(encryptRelayFrame(cipher, counter, new Uint8Array())).rejects.toThrow("out of range")
  }
  for (const index of [12, frame.length - 1]) {
    const changed = Buffer.from(frame)
    changed[index]! ^= 1
    await expect(decryptRelayFrame(cipher, changed, 4n)).rejects.toThrow()
  }
})
