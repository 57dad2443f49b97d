// A deadline's words, written in one way however they were written.

const DIGITS = "零一二三四五六七八九"
const UNITS: Readonly<Record<string, number>> = { 十: 10, 百: 100, 千: 1000 }

/** "一百零五" and "105" are both 105. */
export const parseChineseNumber = (text: string): number | null => {
  if (/^\d+$/.test(text)) return Number(text)
  let total = 0
  let digit = 0
  for (const character of text.replaceAll("两", "二").replaceAll("〇", "零")) {
    const value = DIGITS.indexOf(character)
    const unit = UNITS[character]
    if (unit !== undefined) {
      total += (digit || 1) * unit
      digit = 0
    } else if (value >= 0 && digit === 0) digit = value
    else return null
  }
  return text === "" ? null : total + digit
}

const YEAR_IN_CHARACTERS = /[〇零一二三四五六七八九]{4}(?=年)/g
const NUMBER = /[\d〇零一二两三四五六七八九十百千]+/g

/** Other ways to write the same, for texts whose numbers are figures already. */
const SPELLINGS: ReadonlyArray<readonly [RegExp, string]> = [
  // The hour changes no day, and neither does the day of the week.
  [/(?:上午|中午|下午|晚上|凌晨)?\d{1,2}(?:[时点](?:\d{1,2}分|半|整)?|:\d\d)/g, ""],
  [/\((?:周|星期|礼拜).\)/g, ""],
  [/(?<=\d{4}年)(?=[底末])/g, "12月"],
  [/(?<=\d年)半|(?<![上下])半年/g, "6个月"],
  [/(?<=\d个)半月/g, "月15日"],
  [/半个?月/g, "15日"],
  // "3月1日至15日"
  [/(\d{1,2}月)(\d{1,2})[日号]?([至到~、和及-])(?=\d{1,2}[日号])/g, "$1$2日$3$1"],
  // "3月2日（送达次日）起", "次日（3月2日）起"
  [/(?<=[日号])\([^()]*次日\)起/g, "起算"],
  [/次日[,(即]*([^,()起]*[日号])\)?起/g, "$1起算"]
]

/** Figures for numbers, and one spelling for each day and period. */
export const plainDeadline = (phrase: string): string => {
  const text = phrase
    // oxlint-disable-next-line no-restricted-properties -- Once for each deadline, of which an answer has few.
    .normalize("NFKC")
    // A blank beside a Chinese character means nothing, but in "2026-04-20 09:00" it does.
    .replace(/\s+/g, (blank, at: number, whole: string) =>
      /^[!-~]{2}$/.test(whole.charAt(at - 1) + whole.charAt(at + blank.length)) ? " " : ""
    )
    .replace(YEAR_IN_CHARACTERS, (year) => Array.from(year, (digit) => parseChineseNumber(digit)).join(""))
    .replace(NUMBER, (number) => String(parseChineseNumber(number) ?? number))
  return SPELLINGS.reduce((words, [spelling, same]) => words.replace(spelling, same), text)
}
