import { digest as systemDigest, type CryptoDigestAlgorithm } from "expo-crypto"

type DigestAlgorithm = "SHA-1" | "SHA-256" | "SHA-384" | "SHA-512"

/** Computed by the system, not by the app's own engine: fast enough for whole files. */
export type Digest = (algorithm: DigestAlgorithm, bytes: Uint8Array) => Promise<Uint8Array>

export const digest: Digest = async (algorithm, bytes) =>
  new Uint8Array(await systemDigest(algorithm as CryptoDigestAlgorithm, bytes as Uint8Array<ArrayBuffer>))
