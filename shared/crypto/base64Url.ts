// Base64 that needs no escaping in an address or a file's name: "-" and "_" for "+" and "/", and nothing at the end.

/** How many bytes one call of `String.fromCharCode` converts: engines limit the number of arguments. */
const PIECE_BYTES = 8192

export const bytesToBase64Url = (bytes: Uint8Array): string => {
  let characters = ""
  for (let start = 0; start < bytes.length; start += PIECE_BYTES) {
    const piece = bytes.subarray(start, start + PIECE_BYTES)
    characters += String.fromCharCode.apply(null, piece as unknown as Array<number>)
  }
  return btoa(characters).replaceAll("+", "-").replaceAll("/", "_").replace(/=+$/, "")
}

/** Throws if the text is not base64url, or does not hold `expectedLength` bytes. */
export const base64UrlToBytes = (text: string, expectedLength?: number): Uint8Array<ArrayBuffer> => {
  if (!/^[\w-]*$/.test(text) || text.length % 4 === 1) throw new Error("Invalid base64url value.")
  const padded = text.padEnd(Math.ceil(text.length / 4) * 4, "=")
  const characters = atob(padded.replaceAll("-", "+").replaceAll("_", "/"))
  if (expectedLength !== undefined && characters.length !== expectedLength) {
    throw new Error(`Expected ${expectedLength} bytes.`)
  }
  // Read once: the phones' engine asks for the length of bytes anew at each step, which takes a third of the time.
  const { length } = characters
  const bytes = new Uint8Array(length)
  for (let index = 0; index < length; index++) bytes[index] = characters.charCodeAt(index)
  return bytes
}
