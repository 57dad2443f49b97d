// Writes the words of a deadline in one way, so that fewer patterns have to recognize them.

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
/** A number before a unit of time. Others, such as the one in "一审", say nothing about a day. */
const NUMBER_OF_TIME =
  /[\d〇零一二两三四五六七八九十百千]+(?=个?(?:[年月日号天周时点]|星期|礼拜|工作日|自然日))/g

/** "月底" is the end of this month only if no word before it names another, as in "次月底" or "收到当月底". */
export const NOTHING_BEFORE = "(?<=^|[,;。:(于在至到请须应需迟止])"

/** An hour says nothing about the day, except "零时": "12月1日零时前" is the day before. */
const HOUR = "(?<!\\d)(?!0+[时点:])\\d{1,2}(?:[时点](?:\\d{1,2}分|半|整)?|:\\d\\d(?::\\d\\d)?)"
const PART_OF_DAY = "(?:凌晨(?!前)|早上|[上中下]午|晚上)"

/** Other ways to write the same, once numbers are figures. */
const SPELLINGS: ReadonlyArray<readonly [RegExp, string]> = [
  // Laws, cases, courtrooms and money have numbers of their own.
  [
    /《[^》]*》|\(\d{4}\)[^,;。()]{1,16}?号|第[\d一二三四五六七八九十]+(?:条|款|项|号?法庭|审判庭)|\d+(?:,\d{3})*(?:\.\d+)?万?元/g,
    ""
  ],
  [new RegExp(`[ T]?${PART_OF_DAY}?${HOUR}(?:[-至到~]${HOUR})?|${PART_OF_DAY}|下班(?=前)`, "g"), ""],
  [/[,;。]逾期[^,;。()]*/g, ""],
  // "请提前30分钟到庭"
  [/提前(?:[\d一二三四五十]+分钟|半个?小时|[1一]个?小时)(?=[到抵进签入])/g, "准时"],
  [/(?:最迟)?不得?超过|不得?[迟晚]于|最晚|至迟/g, "最迟"],
  [new RegExp(`(?<=[\\d今本明]年)[底末]|(?:${NOTHING_BEFORE}|(?<=年))年[底末]`, "g"), "12月底"],
  [/(?<!\d)(?=2\d年\d{1,2}月\d{1,2}[日号])/g, "20"],
  [/(?<=期限?)[内的]?最后1[天日]/g, "截止"],
  [/[之以]前/g, "前"],
  [/庭前(?=会议)|最后(?=期限)/g, ""],
  [/(?<![\d当])[之次]?日起/g, "起"],
  // "收到之日（12月1日）起"
  [/之日(?=\()/g, ""],
  // "12月1日（含）前", "12月1日前（收到后15日内）"
  [/\(含[^()]*\)|(?<=前)\([^()]*内[^()]*\)/g, ""],
  // "12月1日（上诉期最后一日）", "12月1日前（举证期限届满前）", "12月1日（收到之日起15日）"
  [/(?<=[日号]前?)\((?:[^\d()不原约暂]*期限?(?:内|届满前?|截止日?)|[^\d()]*[起后]\d+[日天])\)/g, ""]
]

/** Figures for the numbers of days and periods, and one spelling for the rest. */
export const plainDeadline = (phrase: string): string => {
  const text = phrase
    // A number in a circle would join the one behind it: "①1月8日前".
    .replace(/[①-⒛]/g, ",")
    // Courts also write "二○二六年" with a drawn circle.
    .replaceAll("○", "〇")
    // oxlint-disable-next-line no-restricted-properties -- Once for a calendar that opens.
    .normalize("NFKC")
    // A blank beside a Chinese character means nothing, but in "2026-04-20 09:00" it does.
    .replace(/\s+/g, (blank, at: number, whole: string) =>
      /^[!-~]{2}$/.test(whole.charAt(at - 1) + whole.charAt(at + blank.length)) ? " " : ""
    )
    .replace(YEAR_IN_CHARACTERS, (year) => Array.from(year, (digit) => parseChineseNumber(digit)).join(""))
    .replace(NUMBER_OF_TIME, (number) => String(parseChineseNumber(number) ?? number))
  return SPELLINGS.reduce((words, [spelling, same]) => words.replace(spelling, same), text)
}
