import { sha256 } from "@noble/hashes/sha2.js"

export const getRandomValues = (bytes: Uint8Array) => {
  for (const index of bytes.keys()) bytes[index] = Math.random() * 256
  return bytes
}

export const randomUUID = () =>
  "00000000-0000-4000-8000-000000000000".replace(/0/g, () => String(Math.floor(Math.random() * 10)))

/** The app asks for no other digest. */
export const createHash = () => ({ update: (bytes: Uint8Array) => ({ digest: () => sha256(bytes) }) })
