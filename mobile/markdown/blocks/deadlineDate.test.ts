import { expect, it } from "vitest"
import { parseChineseNumber } from "./deadline/plainDeadline"
import { countsFromToday, defaultCalendarDate, resolveDeadlineDate } from "./deadlineDate"

it.each([
  ["十", 10],
  ["二十五", 25],
  ["一百零五", 105],
  ["三千二百", 3200],
  ["015", 15],
  ["两", 2],
  ["1十", null],
  ["三五", null],
  ["", null]
])("%s is the number %s", (text, expected) => {
  expect(parseChineseNumber(text)).toBe(expected)
})

const MARCH = new Date(2026, 2, 10, 12)
const JANUARY = new Date(2026, 0, 31, 23, 30)

it.each<[phrase: string, expected: string | null, now?: Date]>([
  // A period beside the day of something else decides, and a day that has been begins it.
  ["收到传票后15日内举证，4月20日开庭", "2026-03-25"],
  ["2026年3月1日送达，15日内上诉", "2026-03-16"],
  ["4月20日开庭，庭审预计2天", "2026-04-20"],
  ["举证期限至4月20日，逾期1日不予采纳", "2026-04-20"],
  ["3月20日开庭，庭后7日内提交", "2026-03-27"],
  ["一年零六个月", "2027-09-10"],
  ["第15日", null],
  ["冻结2026年12月1日到期，期满前15日申请续封", "2026-11-16"],

  // What begins the period is said in the same breath, elsewhere, or by what has to be done.
  ["4月20日开庭，15日内举证", "2026-03-25"],
  ["4月20日二审开庭，收到上诉状副本后15日内答辩", "2026-03-25"],
  ["3月15日送达，15日内上诉", "2026-03-30"],
  ["2月1日立案，3月1日送达，15日内答辩", "2026-03-16"],
  ["3月1日送达，3月3日缴费，15日内上诉", "2026-03-16"],
  ["15日内（2026年3月1日送达）", "2026-03-16"],
  // What is delivered counts from then.
  ["12月10日判决，12月20日送达，15日内上诉", "2026-01-04", JANUARY],
  ["3月1日宣判，3月5日签收判决书，15日内上诉", "2026-03-20"],
  ["3月1日送达判决书，3月5日对方签收，15日内上诉", null],
  ["2026年1月31日履行期限届满，二年内申请执行", "2028-01-31"],
  ["保证期间六个月，自2026年3月1日起", "2026-09-01"],
  ["2026年3月1日送达后第15日", "2026-03-16"],
  ["2025年12月20日送达，15日内上诉", "2026-01-04"],
  ["2025年8月31日生效，六个月内申请再审", "2026-02-28"],
  // The first day that counts, and not the one before it.
  ["3月1日送达，自3月2日起算，15日内上诉", "2026-03-16"],
  ["自3月2日（送达次日）起15日内", "2026-03-16"],
  ["自送达次日（3月2日）起15日内", "2026-03-16"],

  // Back from a day.
  ["4月20日开庭，庭前3日提交证据", "2026-04-17"],
  // Five days before would be two days too late; the holiday of May makes it more.
  ["4月20日开庭，庭前5个工作日提交证据", "2026-04-13"],
  ["5月8日开庭前3个工作日提交", "2026-04-30"],
  ["保全2026年12月1日届满，应于届满七日前申请续行", "2026-11-24"],
  ["合同5月1日到期，提前一个月通知", "2026-04-01"],

  // The day is the end of the period that stands beside it.
  ["3月5日收到判决，上诉期限15天，至3月20日止", "2026-03-20"],
  ["查封期限三年，自2026年3月1日起至2029年2月28日止", "2029-02-28"],
  ["2026年3月16日前（收到判决书之日起15日内）", "2026-03-16"],
  ["2月28日送达，上诉期15日，3月15日届满，顺延至3月16日", "2026-03-16"],
  ["举证期限由4月10日延长至4月20日", "2026-04-20"],
  ["举证期限为3月5日至20日", "2026-03-20"],
  ["3月1日收到传票，4月20日（星期一）上午9:30开庭", "2026-04-20"],
  ["2025年12月20日立案，1月5日前举证", "2026-01-05"],

  // Two readings are none.
  ["4月20日开庭，7日内提交代理词", null],
  ["3月12日开庭，收到传票后15日内举证", null],
  ["4月20日开庭，判决后15日内上诉", null],
  ["3月1日收到判决书，判决生效后10日内履行", null],
  ["收到判决书15日内上诉，收到裁定书10日内上诉", null],
  ["收到判决书后15日内上诉，4月20日前缴费", null],
  ["4月10日前举证，4月15日前答辩", null],
  ["4月15日、20日开庭", null],
  ["4月20日至22日开庭", null],
  ["3至5日内", null],
  ["4月20日开庭，15日前举证", null],
  ["2026年12月1日届满，届满前30日内申请续行", null],
  ["明年3月1日前", null],
  ["4月内", null],
  ["国庆后15日内", null],

  // Periods count from today, or from the date that the words name.
  ["收到判决书之日起十五日内", "2026-02-15", JANUARY],
  ["一审判决后 10 日审查，自送达起15日", "2026-02-15", JANUARY],
  ["两个月内", "2026-03-31", JANUARY],
  ["1个月", "2026-02-28", JANUARY],
  ["二年", "2028-01-31", JANUARY],
  ["二十个工作日内", "2026-02-20", JANUARY],
  ["一周内", "2026-02-07", JANUARY],
  ["自2026年3月1日起十五日内", "2026-03-16", JANUARY],
  ["自二〇二六年三月一日收到裁定之日起三十日内", "2026-03-31", JANUARY],
  // Dates stand for themselves, with or without a word for "before".
  ["2026年3月15日", "2026-03-15", JANUARY],
  ["2026年 3月15 日之前提交", "2026-03-15", JANUARY],
  ["三月十五日开庭", "2026-03-15", JANUARY],
  ["2026-3-5前", "2026-03-05", JANUARY],
  ["12月31日前", "2025-12-31", JANUARY],
  ["3月1日立案，3月15日前举证", "2026-03-15", JANUARY],
  ["收到起15日内，即2026年2月13日届满", "2026-02-13", JANUARY],
  ["3月底前提交", "2026-03-31", JANUARY],
  ["二月末", "2026-02-28", JANUARY],
  ["2028年2月底前", "2028-02-29", JANUARY],
  ["2026年底前", "2026-12-31", JANUARY],
  // Rather no date than a wrong one.
  ["2月30日前", null, JANUARY],
  ["13月底前", null, JANUARY],
  ["月底前", null, JANUARY],
  ["本月15日", null, JANUARY],
  ["15日前", null, JANUARY],
  ["开庭前三日", null, JANUARY],
  ["1十日内", null, JANUARY],
  ["尽快", null, JANUARY],
  // A date without its year is near.
  ["12月31日前", "2026-12-31", new Date(2027, 0, 2)],
  ["12月31日前", "2027-12-31", new Date(2027, 4, 20)],
  ["1月15日前", "2027-01-15", new Date(2026, 11, 20)],
  ["3月1日前", "2026-03-01", new Date(2026, 4, 20)],
  ["2月29日前", "2028-02-29", new Date(2027, 11, 20)]
])("%s means %s", (phrase, expected, now = MARCH) => {
  expect(resolveDeadlineDate(phrase, now)).toBe(expected)
})

it.each([
  ["4月20日开庭", "2026-04-20"],
  [null, "2026-03-10"],
  ["尽快", "2026-03-10"],
  ["明天前", ""],
  ["元旦前", ""],
  ["节后提交", ""],
  ["举证环节后", "2026-03-10"],
  ["4月10日前举证，4月15日前答辩", ""]
])("for %s, %j is chosen at first", (phrase, chosen) => {
  expect(defaultCalendarDate(phrase, MARCH)).toBe(chosen)
})

it.each([
  ["收到判决书之日起十五日内", true],
  ["收到传票后15日内举证，4月20日开庭", true],
  ["2026年3月1日送达，15日内上诉", false],
  ["4月20日前", false],
  ["4月20日开庭，7日内提交代理词", false]
])("%s: counted from an unknown day is %s", (phrase, expected) => {
  expect(countsFromToday(phrase, MARCH)).toBe(expected)
})
