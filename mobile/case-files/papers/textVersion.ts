import { bytesToHex } from "@noble/hashes/utils.js"
import { digest } from "../../platform/device/digest"

/** A hash of a text. Kept with a document that was made from the text, it tells later whether the text has changed. */
export const textVersion = async (contents: string): Promise<string> =>
  bytesToHex(await digest(new TextEncoder().encode(contents))).slice(0, 16)
