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

/** A Tuesday, nearly everywhere on earth. */
const MARCH = new Date("2026-03-10T10:30Z")
const JANUARY = new Date(2026, 0, 31, 23, 30)

it.each<[phrase: string, expected: string | null, now?: Date]>([
  // A single day.
  ["2026年3月15日", "2026-03-15"],
  ["三月十五日开庭", "2026-03-15"],
  ["4月20日（星期一）上午9:30在浦东新区人民法院第五法庭开庭", "2026-04-20"],
  ["开庭（4月20日 14:00，第三法庭）", "2026-04-20"],
  ["仲裁开庭时间：2026年4月20日14时30分；地点：第八法庭", "2026-04-20"],
  ["第三审判庭，4月20日上午九点半到庭", "2026-04-20"],
  ["4月20日提交证据", "2026-04-20"],
  ["4月20日庭前会议", "2026-04-20"],
  ["3月1日收到传票，4月20日开庭", "2026-04-20"],
  ["定于2026年4月8日上午9:30在第五法庭开庭，请准时到庭", "2026-04-08"],
  ["2026-04-08 09:30 开庭", "2026-04-08"],
  ["2026-04-08T09:30", "2026-04-08"],
  ["2026.4.8日开庭", "2026-04-08"],
  ["劳动仲裁4月20日14:30开庭", "2026-04-20"],
  // A last day.
  ["２０２６年 3月15 日之前提交", "2026-03-15"],
  ["二〇二七年一月五日前", "2027-01-05"],
  ["二○二七年一月五日前", "2027-01-05"],
  ["2026-3-15前", "2026-03-15"],
  ["①3月15日前答辩", "2026-03-15"],
  ["2026-04-03 17:00前提交质证意见", "2026-04-03"],
  ["26年4月20日前缴纳案件受理费8,250元", "2026-04-20"],
  ["上诉期最后一日为3月18日", "2026-03-18"],
  ["冻结至2027年1月11日", "2027-01-11"],
  ["起诉期限到3月13日", "2026-03-13"],
  ["4月20日17:00前（含当日）交费，逾期不予受理", "2026-04-20"],
  ["不得迟于4月20日提交", "2026-04-20"],
  ["举证期限至4月20日，逾期1日不予采纳", "2026-04-20"],
  ["截止日期：4月20日", "2026-04-20"],
  ["查封4月20日到期", "2026-04-20"],
  ["2026年4月20日诉讼时效届满", "2026-04-20"],
  ["最迟不超过4月20日提交代理词", "2026-04-20"],
  ["3月底前提交", "2026-03-31"],
  ["2028年2月底前", "2028-02-29"],
  ["2026年底前", "2026-12-31"],
  // The last day is named beside its period.
  ["收到起15日内，即2026年4月13日届满", "2026-04-13"],
  ["2026年3月16日前（收到判决书之日起15日内）", "2026-03-16"],
  // The day replaces an earlier one.
  ["原定4月10日的开庭改期至4月20日", "2026-04-20"],
  ["原定4月10日开庭，改到4月20日", "2026-04-20"],
  ["举证期限由4月10日延长至4月20日", "2026-04-20"],
  ["举证期限自3月5日起至3月20日止", "2026-03-20"],
  ["保全期限：2025年3月21日至2026年3月20日", "2026-03-20"],

  // Counted from the day on which the words were written.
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
  // The month, week or year isn't this one, or the calendar is another.
  ["收到发票次月15日前付款", null],
  ["交房当月底前付清尾款", null],
  ["正月十五日前提交", null],
  ["农历三月十五日前还款", null],
  ["立案次周五前缴费", null],
  ["次年底前履行完毕", null],
  ["自声明日起15日内", null],

  // With other words around the day, as in the replies of assistants and the messages of courts.
  ["4月20日（上诉期最后一日）", "2026-04-20"],
  ["4月20日前（举证期限届满前）提出", "2026-04-20"],
  ["4月20日9:30开庭，请提前30分钟到庭", "2026-04-20"],
  ["如需上诉，请在4月20日前提交上诉状", "2026-04-20"],
  ["3月5日送达，上诉期15日，3月20日届满", "2026-03-20"],
  ["上诉期15日，应于4月20日前提交上诉状", "2026-04-20"],
  ["判决书已于3月5日送达，上诉期15日", "2026-03-20"],
  ["收到判决书之日起15日内上诉（3月5日收到）", "2026-03-20"],
  ["判决生效后10日内付款（3月5日送达）", null],
  ["举证期限15日，4月20日开庭", null],
  ["上诉期从3月5日算起，15日内", null],
  ["3月5日送达被退回，15日内答辩", null],
  ["3月5日公告送达判决书，15日内上诉", null],
  ["3月5日邮寄送达，15日内上诉", null],
  ["3月5日通知领取判决书，15日内上诉", null],
  ["若3月5日送达，则3月20日届满", null],
  // The 15th of March, or fifteen days.
  ["3月9日收到传票，15日", null],
  // The two years for enforcement begin when payment was due, and not when the judgment was served.
  ["3月5日送达判决，二年内申请执行", null],
  ["履行期4月20日届满，申请强制执行", null],

  // The deadline lies some time before or after the day that is named.
  ["届满前7日申请续封（4月20日届满）", null],
  ["提前至少7日申请续封（4月20日届满）", null],
  ["查封4月20日到期，应提前申请续封", null],
  ["交割前5个工作日通知（6月30日前交割）", null],
  ["交房后15日内付款（4月20日前交房）", null],

  // Periods whose beginning is known.
  ["自二〇二六年三月一日收到裁定之日起三十日内", "2026-03-31"],
  ["2026年3月1日送达，15日内上诉", "2026-03-16"],
  ["3月1日收到判决书，上诉15日", "2026-03-16"],
  ["3月1日宣判，3月5日签收判决书，15日内上诉", "2026-03-20"],
  ["送达日3月1日，15日内上诉", "2026-03-16"],
  ["昨天收到判决书，15日内上诉", "2026-03-24"],
  ["自3月6日立案起5个工作日内", "2026-03-13"],
  ["3月9日收到缴费通知，次日起七日内缴纳", "2026-03-16"],
  ["2025年8月31日生效，六个月内申请再审", "2026-02-28", JANUARY],
  // The beginning of the period isn't known, or isn't sure.
  ["收到判决书之日起十五日内", null],
  ["15日内", null],
  ["3月16日送达，15日内上诉", null],
  ["3月1日判决，15日内上诉", null],
  ["3月1日收到判决书，判决生效后10日内履行", null],
  ["3月1日送达判决生效后10日内", null],
  ["3月1日判决生效之日起10日内履行", null],
  ["3月1日寄出签收后7日内付款", null],
  // The first day may be counted already.
  ["自3月6日起5个工作日内", null],
  ["3月1日送达判决书，3月5日对方签收，15日内上诉", null],
  // The last day is a Saturday: an appeal has until Monday, a seizure has not.
  ["2026年2月27日送达，15日内上诉", null],
  // Nobody knows yet which Mondays of 2028 are holidays.
  ["2027年12月19日送达，15日内上诉", null, new Date(2027, 11, 20)],
  // The day on which the period begins isn't known.
  ["1月底收到裁定，两个月内申请", null],

  // Counted back from a day.
  ["4月20日开庭，庭前3日提交证据", "2026-04-17"],
  ["5月8日开庭前3个工作日提交", "2026-04-30"],
  ["合同5月1日到期，提前一个月通知", "2026-04-01"],
  ["4月20日开庭前3日内提交", null],
  ["4月20日开庭前3日以内提交", null],

  // The words may mean another day, or none.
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
  ["利息计至4月20日", null],
  ["社保缴纳至4月20日", null],
  ["欠付租金截至4月20日", null],
  ["欠款截止4月20日", null],
  ["物业费交至4月20日止", null],
  ["调取4月20日前银行流水", null],
  ["法官休假至4月20日", null],
  ["4月20日前法官休假", null],
  ["法官估计4月20日前宣判", null],
  ["4月20日拟开庭", null],
  ["4月20日凌晨前", null],
  ["5月1日前立案适用旧标准", null],
  ["今天提交了立案材料", null],
  ["今天开庭，4月20日宣判", null],
  ["4月10日前举证，4月15日前答辩", null],
  ["4月20日开庭，7日内提交代理词", null],
  ["4月15日、20日开庭", null],
  ["4月20日至22日开庭", null],
  ["庭审期间4月15日至4月17日", null],
  ["开庭日期：4月15日至4月17日", null],
  ["庭审自4月15日至4月17日", null],
  ["3至5日内", null],
  ["28日开庭", null],
  ["2月30日前", null],
  ["13月底前", null],
  ["国庆后15日内", null],
  ["尽快", null],
  // Numbers that aren't part of a date.
  ["（2026）京01民初123号案4月20日前缴费12.5万元", "2026-04-20"],
  ["按年利率12.5%计算至清偿", null],
  ["第12.1条", null],

  // A day without a year is the nearest one, if that is still to come.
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

it.each([
  ["明天提交证据", null],
  ["3月20日前提交证据", "2027-03-20"]
])("on a phone abroad that had another date when it was written, %s means %s", (phrase, expected) => {
  const written = Object.assign(new Date("2027-03-03T20:30+08:00"), { getDate: () => 4 })
  expect(resolveDeadlineDate(phrase, written)).toBe(expected)
})
