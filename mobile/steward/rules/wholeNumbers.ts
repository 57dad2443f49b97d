const RANGE = /(\d)([-–—])(\d)/g
const BEFORE_UNIT = /(\d)\s+(?=[天年月条日项万元件个次名号份页起])/g

/** Keeps "3–5" and "30 天" on one line. For what is read, never for what is copied or opened. */
export const withWholeNumbers = (text: string): string =>
  text.replace(RANGE, "$1\u2060$2\u2060$3").replace(BEFORE_UNIT, "$1\u00A0")
