import { expect, it } from "vitest"
import { parseChineseNumber } from "./deadline/plainDeadline"
import { defaultCalendarDate, resolveDeadlineDate } from "./deadlineDate"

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

/** A Tuesday. */
const MARCH = new Date(2026, 2, 10, 12)
const JANUARY = new Date(2026, 0, 31, 23, 30)

it.each<[phrase: string, expected: string | null, now?: Date]>([
  // A day of its own.
  ["2026年3月15日", "2026-03-15"],
  ["三月十五日开庭", "2026-03-15"],
  ["4月20日（星期一）上午9:30在浦东新区人民法院第五法庭开庭", "2026-04-20"],
  ["开庭（4月20日 14:00，第三法庭）", "2026-04-20"],
  ["4月20日提交证据", "2026-04-20"],
  ["4月20日庭前会议", "2026-04-20"],
  ["3月1日收到传票，4月20日开庭", "2026-04-20"],
  // A last day.
  ["２０２６年 3月15 日之前提交", "2026-03-15"],
  ["二〇二七年一月五日前", "2027-01-05"],
  ["2026-3-15前", "2026-03-15"],
  ["①3月15日前答辩", "2026-03-15"],
  ["4月20日17:00前（含当日）交费，逾期不予受理", "2026-04-20"],
  ["不得迟于4月20日提交", "2026-04-20"],
  ["举证期限至4月20日，逾期1日不予采纳", "2026-04-20"],
  ["截止日期：4月20日", "2026-04-20"],
  ["查封4月20日到期", "2026-04-20"],
  ["3月底前提交", "2026-03-31"],
  ["2028年2月底前", "2028-02-29"],
  ["2026年底前", "2026-12-31"],
  // It is named beside its period.
  ["收到起15日内，即2026年4月13日届满", "2026-04-13"],
  ["2026年3月16日前（收到判决书之日起15日内）", "2026-03-16"],
  // It took the place of another.
  ["原定4月10日的开庭改期至4月20日", "2026-04-20"],
  ["举证期限由4月10日延长至4月20日", "2026-04-20"],
  ["举证期限自3月5日起至3月20日止", "2026-03-20"],

  // Counted from the day on which it was written.
  ["明天上午提交立案材料", "2026-03-11"],
  ["周五下班前", "2026-03-13"],
  ["下周三开庭", "2026-03-18"],
  ["下月5日前", "2026-04-05"],
  ["月底前", "2026-03-31"],
  ["明年1月5日前", "2027-01-05"],
  ["周一前", null],
  ["上周五前", null],
  ["下下周一前", null],
  ["每周五前", null],
  ["去年12月31日前", null],
  ["自声明日起15日内", null],

  // Periods whose beginning is known.
  ["自二〇二六年三月一日收到裁定之日起三十日内", "2026-03-31"],
  ["2026年3月1日送达，15日内上诉", "2026-03-16"],
  ["3月1日收到判决书，上诉15日", "2026-03-16"],
  ["3月1日宣判，3月5日签收判决书，15日内上诉", "2026-03-20"],
  ["送达日3月1日，15日内上诉", "2026-03-16"],
  ["昨天收到判决书，15日内上诉", "2026-03-24"],
  ["自3月6日起5个工作日内", "2026-03-13"],
  ["2025年8月31日生效，六个月内申请再审", "2026-02-28", JANUARY],
  // No other beginning will do.
  ["收到判决书之日起十五日内", null],
  ["15日内", null],
  ["3月20日送达，15日内上诉", null],
  ["3月1日判决，15日内上诉", null],
  ["3月1日收到判决书，判决生效后10日内履行", null],
  ["3月1日送达判决生效后10日内", null],
  ["3月1日送达判决书，3月5日对方签收，15日内上诉", null],
  // The last day is a Saturday: an appeal has until Monday, a seizure has not.
  ["2026年2月27日送达，15日内上诉", null],

  // Back from a day.
  ["4月20日开庭，庭前3日提交证据", "2026-04-17"],
  ["5月8日开庭前3个工作日提交", "2026-04-30"],
  ["合同5月1日到期，提前一个月通知", "2026-04-01"],
  ["4月20日开庭前3日内提交", null],

  // It may be another day, or none.
  ["原定4月20日开庭取消", null],
  ["4月20日开庭延期，时间另行通知", null],
  ["举证期限4月20日届满，可申请延期至4月30日", null],
  ["4月20日前不要联系对方", null],
  ["如4月20日前未付款，则起诉", null],
  ["4月20日前（不含当日）", null],
  ["4月20日零时前", null],
  ["4月20日（周五）前", null],
  ["审阅4月20日生效的新规", null],
  ["4月20日前后", null],
  ["4月20日起诉前提交", null],
  ["利息计算至4月20日", null],
  ["4月10日前举证，4月15日前答辩", null],
  ["4月20日开庭，7日内提交代理词", null],
  ["4月15日、20日开庭", null],
  ["4月20日至22日开庭", null],
  ["3至5日内", null],
  ["28日开庭", null],
  ["2月30日前", null],
  ["13月底前", null],
  ["国庆后15日内", null],
  ["尽快", null],
  // Numbers of something else.
  ["（2026）京01民初123号案4月20日前缴费12.5万元", "2026-04-20"],
  ["按年利率12.5%计算至清偿", null],
  ["第12.1条", null],

  // Without its year, a day is near, and to come.
  ["12月31日前", null, JANUARY],
  ["12月31日前", "2027-12-31", new Date(2027, 4, 20)],
  ["1月15日前", "2027-01-15", new Date(2026, 11, 20)],
  ["3月1日前", null, new Date(2026, 4, 20)],
  ["2月29日前", "2028-02-29", new Date(2027, 11, 20)],
  ["2025年12月20日立案，1月5日前举证", "2026-01-05", new Date(2025, 11, 25)],
  ["12月20日收到判决书，上诉15日", "2027-01-04", new Date(2026, 11, 25)]
])("%s means %s", (phrase, expected, now = MARCH) => {
  expect(resolveDeadlineDate(phrase, now)).toBe(expected)
})

it.each([
  ["明天前", "2026-03-11"],
  [null, "2026-03-10"],
  ["开庭前", ""]
])("for %s, %j is chosen at first", (phrase, chosen) => {
  expect(defaultCalendarDate(phrase, MARCH)).toBe(chosen)
})

it("counts from the day of an older reply, and offers no day that has been", () => {
  const written = new Date(2026, 2, 6)
  expect(defaultCalendarDate("下周三前", MARCH, written)).toBe("2026-03-11")
  expect(defaultCalendarDate("明天前", MARCH, written)).toBe("")
})
