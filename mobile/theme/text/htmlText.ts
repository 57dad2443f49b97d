import { entryOf } from "@quarnix/shared/entryOf"

const NAMES: Readonly<Record<string, string>> = {
  amp: "&",
  apos: "'",
  bull: "•",
  copy: "©",
  deg: "°",
  divide: "÷",
  emsp: "\u2003",
  ensp: "\u2002",
  euro: "€",
  frac12: "½",
  ge: "≥",
  gt: ">",
  hellip: "…",
  ldquo: "“",
  le: "≤",
  lsquo: "‘",
  lt: "<",
  mdash: "—",
  middot: "·",
  minus: "−",
  nbsp: "\u00a0",
  ndash: "–",
  ne: "≠",
  para: "¶",
  permil: "‰",
  plusmn: "±",
  pound: "£",
  quot: '"',
  rarr: "→",
  rdquo: "”",
  reg: "®",
  rsquo: "’",
  sect: "§",
  sup2: "²",
  sup3: "³",
  thinsp: "\u2009",
  times: "×",
  trade: "™",
  yen: "¥"
}

const REFERENCE = /&(?:#(\d+)|#x([\da-f]+)|(\w+));/gi

const LAST_CODE_POINT = 0x10ffff

const decoded = (text: string): string =>
  text.replace(REFERENCE, (written, decimal?: string, hexadecimal?: string, name = "") => {
    if (decimal === undefined && hexadecimal === undefined)
      return entryOf(NAMES, name.toLowerCase()) ?? written
    const code = decimal === undefined ? parseInt(hexadecimal!, 16) : parseInt(decimal, 10)
    return code <= LAST_CODE_POINT ? String.fromCodePoint(code) : written
  })

/** Agents write some characters as in HTML, and some of them twice over: "&amp;lt;". */
export const withCharacters = (text: string): string => (text.includes("&") ? decoded(decoded(text)) : text)

/** The HTML tags that agents write. All else in such brackets is text to be filled in, such as "<Party A>" and "<date>". */
const INLINE =
  "a|b|big|center|code|del|details|em|font|i|img|ins|kbd|mark|s|small|span|strong|sub|summary|sup|u"
const BLOCKS = "blockquote|caption|col|colgroup|dl|ol|pre|table|tbody|tfoot|thead|ul"
const LINES = "dd|div|dt|h[1-6]|li|p|tr"

const TAG = new RegExp(
  [
    String.raw`<!--[^]*?-->`,
    String.raw`</?(?:${INLINE})(?:\s+[a-z][^<>]*|\s*)/?>`,
    // White space after these tags only lays out the source.
    String.raw`(?:<(?<line>[Bb][Rr]|hr|/(?:${LINES}))\s*/?>|<(?<cell>/t[dh])\s*>|</?(?:${BLOCKS}|${LINES}|t[dh])(?:\s[^<>]*)?/?>)\s*`
  ].join("|"),
  "g"
)

const STRUCK = /<(del|s|strike)>[^]*?<\/\1>|(?<!~)~~(?!\s)(?:[^~\n]|\n(?!\s*\n))*[^\s~]~~(?!~)/gi

/**
 * A text without its struck-out parts, for places that cannot show them as struck out: "乙方~~不~~承担" would say the opposite.
 */
export const withoutStruck = (text: string): string => text.replace(STRUCK, "")

/** Turns a text that has only figures into raised ones, because "10<sup>-4</sup>" is not 10-4. */
export const raisedFigures = (text: string): string =>
  /^[\dn+,−-]+$/.test(text)
    ? text.replace(/[^,]/g, (figure) => "⁰¹²³⁴⁵⁶⁷⁸⁹ⁿ⁺⁻⁻"["0123456789n+-−".indexOf(figure)]!)
    : text

/** The plain text of a text with HTML tags. Each row of a table gets its own line, with the cells apart from each other. */
export const withoutTags = (html: string): string => {
  if (!html.includes("<")) return withCharacters(html)
  const text = html
    .replace(/(?<=<sup>)[^<]+(?=<\/sup>)/g, raisedFigures)
    .replace(TAG, (_tag, line?: string, cell?: string) => {
      if (line !== undefined) return "\n"
      return cell === undefined ? "" : "\u3000"
    })
  return withCharacters(text.replace(/\u3000*\n+/g, "\n"))
}
