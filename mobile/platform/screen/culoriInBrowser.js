/**
 * Stands in for the colour library (109 KB) of the styling library. Browsers take every colour as it is written, so a
 * parsed colour is its own text.
 */
export const parse = (color) => (CSS.supports("color", color) ? Object(color) : undefined)
export const formatHex = (color) => String(color)
export const formatHex8 = formatHex
