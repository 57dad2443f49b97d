/**
 * What the styling library needs of a colour library (109 KB) in a browser, which takes any colour as it is written.
 * A parsed colour is its own text.
 */
export const parse = (color) => (CSS.supports("color", color) ? Object(color) : undefined)
export const formatHex = (color) => String(color)
export const formatHex8 = formatHex
