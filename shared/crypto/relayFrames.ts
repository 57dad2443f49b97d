import { type CipherKey, NONCE_BYTES, TAG_BYTES } from "./cipher.ts"

// A frame is a nonce, a ciphertext and a tag. The nonce is the frame's number, so that none can be sent twice.

/** Frames are counted in 64 bits: a phone never comes to the end of them. */
const LAST_COUNTER = 2n ** 64n - 1n

export const SMALLEST_FRAME_BYTES = NONCE_BYTES + TAG_BYTES

export class RelayFrameReplayError extends Error {
  override readonly name = "RelayFrameReplayError"
  constructor() {
    super("Relay frame counter is not strictly increasing.")
  }
}

const checkRange = (counter: bigint) => {
  if (counter < 1n || counter > LAST_COUNTER) throw new Error("Relay frame counter is out of range.")
}

const nonceOf = (counter: bigint): Uint8Array => {
  const nonce = new Uint8Array(NONCE_BYTES)
  new DataView(nonce.buffer).setBigUint64(4, counter)
  return nonce
}

const counterOf = (frame: Uint8Array): bigint => {
  const view = new DataView(frame.buffer, frame.byteOffset)
  return (BigInt(view.getUint32(0)) << 64n) | view.getBigUint64(4)
}

export const encryptRelayFrame = async (key: CipherKey, counter: bigint, plaintext: Uint8Array) => {
  checkRange(counter)
  return key.seal(nonceOf(counter), plaintext)
}

/** Rejects whatever did not come from the other end, and what has come before. The caller keeps the counter. */
export const decryptRelayFrame = async (key: CipherKey, frame: Uint8Array, lastReceivedCounter: bigint) => {
  const counter = counterOf(frame)
  if (counter <= lastReceivedCounter) throw new RelayFrameReplayError()
  checkRange(counter)
  return { counter, plaintext: await key.open(frame) }
}
