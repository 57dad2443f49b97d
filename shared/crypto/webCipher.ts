import { type Cipher, NONCE_BYTES } from "./cipher.ts"

const terms = (iv: Uint8Array<ArrayBuffer>, bound: Uint8Array = new Uint8Array()): AesGcmParams => ({
  name: "AES-GCM",
  iv,
  additionalData: bound as Uint8Array<ArrayBuffer>
})

/** The cipher of browsers and of Node. */
export const webCipher: Cipher = async (bytes) => {
  const { subtle } = globalThis.crypto
  const key = await subtle.importKey("raw", new Uint8Array(bytes), "AES-GCM", false, ["encrypt", "decrypt"])
  return {
    seal: async (nonce, plaintext, bound) => {
      const iv = new Uint8Array(nonce)
      const text = await subtle.encrypt(terms(iv, bound), key, plaintext as Uint8Array<ArrayBuffer>)
      const sealed = new Uint8Array(iv.length + text.byteLength)
      sealed.set(iv)
      sealed.set(new Uint8Array(text), iv.length)
      return sealed
    },
    open: async (sealed, bound) => {
      const frame = sealed as Uint8Array<ArrayBuffer>
      const iv = frame.subarray(0, NONCE_BYTES)
      return new Uint8Array(await subtle.decrypt(terms(iv, bound), key, frame.subarray(NONCE_BYTES)))
    }
  }
}
