import { SHOWCASE_DAY } from "@quarnix/shared/steward-samples/stewardSample"
import { DAY_MS } from "../practice/practiceCase.ts"

const WEEK_MS = 7 * DAY_MS

/** Moves the dates of a sample by whole weeks, so that they are about now and a Monday stays a Monday. */
export const ofToday = <Sample>(sample: Sample, now: number): Sample => {
  const later = Math.round((now - Date.parse(SHOWCASE_DAY)) / WEEK_MS) * WEEK_MS
  const moved = (year: string | number, month: string, day: string) =>
    new Date(Date.parse(`${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`) + later)
  const text = JSON.stringify(sample)
    .replace(/(\d{4})-(\d{2})-(\d{2})/g, (_, year, month, day) =>
      moved(year, month, day).toISOString().slice(0, 10)
    )
    .replace(/(?:(\d{4}) 年 )?(\d{1,2}) 月 (\d{1,2}) 日/g, (_, year, month, day) => {
      const date = moved(SHOWCASE_DAY.slice(0, 4), month, day)
      const written = `${date.getUTCMonth() + 1} 月 ${date.getUTCDate()} 日`
      return year === undefined ? written : `${date.getUTCFullYear()} 年 ${written}`
    })
  return JSON.parse(text)
}
