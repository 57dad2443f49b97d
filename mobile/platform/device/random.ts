import { getRandomBytes, randomUUID } from "expo-crypto"

/** From the system's secure generator; fit for keys, nonces and tokens. */
export const randomBytes = (count: number): Uint8Array => getRandomBytes(count)

/** A random UUID, version 4. */
export const randomUuid = (): string => randomUUID()
