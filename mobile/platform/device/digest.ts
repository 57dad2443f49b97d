import { digest as systemDigest, CryptoDigestAlgorithm } from "expo-crypto"

/** The SHA-256 digest, computed by the system and not by the app's own engine: fast enough for whole files. */
export type Digest = (bytes: Uint8Array) => Promise<Uint8Array>

export const digest: Digest = async (bytes) =>
  new Uint8Array(await systemDigest(CryptoDigestAlgorithm.SHA256, bytes as Uint8Array<ArrayBuffer>))
