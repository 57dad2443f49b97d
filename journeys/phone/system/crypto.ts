import { createCipheriv, createDecipheriv, createHash, getRandomValues, randomUUID } from "node:crypto"
import { SharedObject } from "./sharedObject.ts"

const TAG_BYTES = 16
const NONCE_BYTES = 12

class EncryptionKey extends SharedObject {
  readonly bytes: Uint8Array
  constructor(bytes: Uint8Array) {
    super()
    this.bytes = bytes
  }
  static async import(bytes: Uint8Array) {
    return new EncryptionKey(bytes)
  }
}

/** Nonce, ciphertext and tag, one behind the other. */
class SealedData extends SharedObject {
  readonly sealed: Uint8Array
  constructor(sealed: Uint8Array) {
    super()
    this.sealed = sealed
  }
  static fromCombined(sealed: Uint8Array) {
    return new SealedData(sealed)
  }
  async combined() {
    return new Uint8Array(this.sealed)
  }
}

/** Both fields are in base64, while the text itself is bytes. */
interface Options {
  readonly nonce?: string
  readonly additionalData?: string
}

const bytesOf = (base64 = "") => Buffer.from(base64, "base64")

const algorithmFor = ({ bytes }: EncryptionKey) => `aes-${bytes.length * 8}-gcm` as "aes-256-gcm"

export const cryptoModules = {
  ExpoCrypto: {
    getRandomValues,
    getRandomBytes: (count: number) => getRandomValues(new Uint8Array(count)),
    randomUUID,
    digest: (algorithm: string, into: Uint8Array, bytes: Uint8Array) =>
      into.set(createHash(algorithm.replace("-", "")).update(bytes).digest())
  },
  ExpoCryptoAES: {
    EncryptionKey,
    SealedData,
    encryptAsync: async (text: Uint8Array, key: EncryptionKey, { additionalData, nonce }: Options) => {
      const cipher = createCipheriv(algorithmFor(key), key.bytes, bytesOf(nonce))
      cipher.setAAD(bytesOf(additionalData))
      const ciphertext = [cipher.update(text), cipher.final()]
      return new SealedData(Buffer.concat([bytesOf(nonce), ...ciphertext, cipher.getAuthTag()]))
    },
    decryptAsync: async ({ sealed }: SealedData, key: EncryptionKey, { additionalData }: Options) => {
      const decipher = createDecipheriv(algorithmFor(key), key.bytes, sealed.subarray(0, NONCE_BYTES))
      decipher.setAAD(bytesOf(additionalData))
      decipher.setAuthTag(sealed.subarray(-TAG_BYTES))
      const text = [decipher.update(sealed.subarray(NONCE_BYTES, -TAG_BYTES)), decipher.final()]
      return new Uint8Array(Buffer.concat(text))
    }
  }
}
