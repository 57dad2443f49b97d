import { getRandomValues, randomUUID } from "expo-crypto"

/**
 * Bytes from the system's secure generator, fit for keys, nonces and tokens. The library's own `getRandomBytes` may give insecure
 * numbers during development.
 */
export const randomBytes = (count: number): Uint8Array => getRandomValues(new Uint8Array(count))

/** A random UUID, version 4. */
export const randomUuid = (): string => randomUUID()
