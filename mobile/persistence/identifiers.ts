import { randomUuid } from "../platform/device/random"

/** A random UUID, version 4. */
export const uuidv4 = (): string => randomUuid()
