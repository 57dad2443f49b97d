import { SHOWCASE_DAY } from "@quarnix/shared/steward-samples/stewardSample"
import { DAY_MS, dayFrom } from "../practice/practiceCase.ts"
import { localDay } from "../workbench/workbench.ts"

/**
 * Moves the dates of a sample as those of the cases are: each is as many days from the computer's first as it is from the
 * samples' own. So a hearing is on the same day on a card as in its case.
 */
export const ofToday = <Sample>(sample: Sample, firstDay: number): Sample => {
  const moved = (year: string, month: string, day: string) => {
    const given = Date.parse(`${year}-${month.padStart(2, "0")}-${day.padStart(2, "0")}`)
    return localDay(dayFrom(firstDay, (given - Date.parse(SHOWCASE_DAY)) / DAY_MS))
  }
  const text = JSON.stringify(sample)
    .replace(/(\d{4})-(\d{2})-(\d{2})/g, (_, year, month, day) => moved(year, month, day))
    .replace(
      /(?:(\d{4}) 年 )?\b(\d{1,2})( 月 |\/)(\d{1,2})\b/g,
      (_, year: string | undefined, month, between, day) => {
        const date = moved(year ?? SHOWCASE_DAY.slice(0, 4), month, day)
          .split("-")
          .map(Number)
        return `${year === undefined ? "" : `${date[0]} 年 `}${date[1]}${between}${date[2]}`
      }
    )
  return JSON.parse(text)
}
