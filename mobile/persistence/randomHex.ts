import { bytesToHex } from "@noble/hashes/utils.js"
import { randomBytes } from "../platform/device/random"

/** So many random bytes, each as two digits. */
export const randomHex = (bytes: number): string => bytesToHex(randomBytes(bytes))
