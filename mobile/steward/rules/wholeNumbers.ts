const RANGE = /(\d)([-–—])(\d)/g
const BEFORE_UNIT = /(\d)(\s*)(?=[天年月条日项万元件个次名号份页起])/g
const BEFORE_DAY = /(月)(\s*)(?=\d)/g

const held = (_: string, before: string, space: string) => `${before}${space === "" ? "\u2060" : "\u00A0"}`

/** Keeps "3–5", "30 天" and "12月25日" on one line. For what is read, never for what is copied or opened. */
export const withWholeNumbers = (text: string): string =>
  text.replace(RANGE, "$1\u2060$2\u2060$3").replace(BEFORE_UNIT, held).replace(BEFORE_DAY, held)
