const RANGE = /(\d)([-–—])(\d)/g
const BEFORE_UNIT = /(\d)(\s*)(?=[天年月条日项万元件个次名号份页起])/g
const BEFORE_DAY = /(月)(\s*)(?=\d)/g

const held = (_: string, before: string, space: string) => `${before}${space === "" ? "\u2060" : "\u00A0"}`

/**
 * Keeps "3–5", "30 天" and "12月25日" on one line by adding invisible characters. Only for text that is shown, never for text that
 * is copied or opened.
 */
export const withWholeNumbers = (text: string): string =>
  text.replace(RANGE, "$1\u2060$2\u2060$3").replace(BEFORE_UNIT, held).replace(BEFORE_DAY, held)

/** Matches a number with its unit, such as "30 天". The day in "3月5日" and parts of "2026-03-05" or "0871-6310" don't match. */
const COUNT = /(?<![\d\-–—月])(\d+)(?:([-–—])(\d+))?( *)(?=[天日项件个次名份页])/g
const BLANK_BEFORE_UNIT = /(\d) +(?=[年月日条万元起])/g

/**
 * Like `withWholeNumbers`, for a text that may also be copied. Dates, sums and case numbers get no invisible characters, because
 * a search for the copied text would find nothing.
 */
export const withWholeCounts = (text: string): string =>
  text
    .replace(
      COUNT,
      (_, from: string, dash: string | undefined, to: string, space: string) =>
        `${dash === undefined ? from : `${from}\u2060${dash}\u2060${to}`}${space === "" ? "\u2060" : "\u00A0"}`
    )
    .replace(BLANK_BEFORE_UNIT, "$1\u00A0")
