import { randomBytes, randomUuid } from "../platform/device/random"

/** A random UUID, version 4. */
export const uuidv4 = (): string => randomUuid()

/** So many random bytes, each as two lower-case digits. */
export const randomHex = (bytes: number): string =>
  Array.from(randomBytes(bytes), (byte) => byte.toString(16).padStart(2, "0")).join("")
