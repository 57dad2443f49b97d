import { bytesToHex } from "@noble/hashes/utils.js"
import { digest } from "../../platform/device/digest"

/** The same for the same text. Of a document that was made of a text it tells later whether that has changed. */
export const textVersion = async (contents: string): Promise<string> =>
  bytesToHex(await digest(new TextEncoder().encode(contents))).slice(0, 16)
