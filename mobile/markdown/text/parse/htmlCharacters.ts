import { entryOf } from "@quarnix/shared/entryOf"

const NAMES: Readonly<Record<string, string>> = {
  amp: "&",
  apos: "'",
  gt: ">",
  lt: "<",
  nbsp: "\u00a0",
  quot: '"'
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
