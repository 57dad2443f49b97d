/**
 * Behind these, letters stand in the other direction: "合同\u202efdp.apk" reads like the name of a PDF. Others of their kind
 * come along with numbers and names that are copied, and turn nothing.
 */
const TURNING = /[\u061c\u200f\u202b\u202e\u2067]/g

/** A text from outside in which such signs are seen and turn nothing. */
export const withTurningSignsSeen = (text: string): string =>
  text.replace(TURNING, (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, "0")}`)
