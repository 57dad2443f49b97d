/**
 * Invisible characters that reverse the text after them: "合同\u202efdp.apk" reads like the name of a PDF. Other invisible
 * characters often come along with copied numbers and names, and do no harm.
 */
const TURNING = /[\u061c\u200f\u202b\u202e\u2067]/g

/** Makes these characters visible in a text from outside, such as "\u202e", so that they reverse nothing. */
export const withTurningSignsSeen = (text: string): string =>
  text.replace(TURNING, (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, "0")}`)
