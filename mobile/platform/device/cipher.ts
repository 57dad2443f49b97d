import type { Cipher } from "@quarnix/shared/crypto/cipher"
import { aesDecryptAsync, AESEncryptionKey, aesEncryptAsync, AESSealedData } from "expo-crypto"

const bytesOf = (bytes: Uint8Array) => bytes as Uint8Array<ArrayBuffer>

const withBound = (bound: Uint8Array | undefined) => (bound === undefined ? {} : { additionalData: bound })

/** The system's own cipher, which runs on a thread beside the app's. */
export const cipher: Cipher = async (bytes) => {
  const key = await AESEncryptionKey.import(bytes)
  return {
    seal: async (nonce, plaintext, bound) =>
      bytesOf(
        await (
          await aesEncryptAsync(plaintext, key, { nonce: { bytes: nonce }, ...withBound(bound) })
        ).combined()
      ),
    open: async (sealed, bound) =>
      bytesOf(await aesDecryptAsync(AESSealedData.fromCombined(sealed), key, withBound(bound)))
  }
}
