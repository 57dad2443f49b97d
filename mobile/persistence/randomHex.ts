import { bytesToHex } from "@noble/hashes/utils.js"
import { randomBytes } from "../platform/device/random"

/** Two hexadecimal digits for each random byte. */
export const randomHex = (bytes: number): string => bytesToHex(randomBytes(bytes))
