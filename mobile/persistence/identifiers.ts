import { randomUuid } from "../platform/device/random"

export const uuidv4 = (): string => randomUuid()
