import {
  addDays,
  type CalendarDate,
  chinaDateKey,
  localDateKey,
  plusMonths,
  yearOf
} from "../../theme/time/calendarDate"
import { coveredYears, isStatutoryWorkday } from "../../theme/time/holidays"
import { withDates } from "./deadline/deadlineWords"
import { plainDeadline } from "./deadline/plainDeadline"

// The day of a deadline stands preselected when it goes into a lawyer's calendar. An open day costs her one press, a wrong
// one a hearing. So a day is chosen only if the words as a whole have one of the shapes below; all others leave it open.
// To recognize another wording, add a shape. A word that changes the meaning of a shape belongs in `DOUBT`.

/** Words that leave the day open: with one of them, a deadline may mean another day than it names, or none. */
const DOUBT = new RegExp(
  [
    "[?不非未无没勿莫禁若如或否倘每逢逾暂待曾尚约另]",
    "已(?!定)|开始|原定|对方|假设|预计|估计|可能|大[概约致]|争取|力争|初[定步]|拟|最早|左右|上下|轮候|中断|中止|取消|超过|除非|除外",
    "延[期长后至到]|推迟|顺延|改[期为至到在于]|更改|变更[为至到]|调整[为至到]",
    // Words about what has been done, who is away, which law holds, or another calendar
    "了|[寄发送]来|休假|放假|休庭|出差|外出|国外|计息|适用|农历|阴历",
    // Nobody has received the paper yet: "11月3日公告送达", "11月3日送达被退回", "11月3日通知领取判决书"
    "(?:公告|寄)[^,;。]*送达|送达(?:公告|[^,;。]*[退败])|通知(?!书)[^,;。]*领取",
    // "11月3日收到传票，15日" may be the 15th of the month. A debt is enforced, for years, only after its last day.
    ",[于在]?\\d{1,2}日$|(?:年内|届满,|到期,)[^,;。]*申请(?:强制)?执行",
    // "利息计算至12月1日", "物业费交至12月1日止", "欠款截止12月1日", but not "付款截止12月1日"
    "(?:[计算][^,;。]*|[缴交付发])[至到]\\d|(?:[租息资金额]|(?<![付缴交还])款)截[至止](?!日|时)",
    // "12月1日签订的合同", "12月1日前期", "调取12月1日前银行流水"
    "\\d(?:[^,;。]*的|前(?:[妻台任期款述]|提是))",
    "(?:核[对实算]|结[清算]|调取|整理|提[供交]|汇总|梳理|统计|收集|支付|补缴|查[询阅明]|审[查核阅])[\\d-]+前[^,;。)]"
  ].join("|")
)
/** Words that contain a sign of doubt but express none, such as "不动产" and "非法". */
const NO_DOUBT =
  /[如若]果?(?:需|不服)|不服|不再续|不予(?:受理|立案)(?=通知|裁定|决定)|不动产|不正当|无效|无锡|未成年|非诉|非法|如期|如实|[违合租签续履解]约|约定|起诉|提起|一起|发起|诉前|前往|了解|草拟|拟定|会计|审计|已(?=(?:于?\d{4}-\d\d-\d\d)?(?:送达|收到|签收))/g

const DAY = "(\\d{4}-\\d\\d-\\d\\d)"
const PERIOD = "(\\d{1,3})(年|个月|个?工作日|个?自然日|[日天]|周|个?星期)"
/** Words that say nothing about time: `CLAUSE` within one clause, `WORDS` across several. */
const CLAUSE = "[^\\d年月日天周旬季节夜前后起早晚夕,;。]*"
const WORDS = "[^\\d年月日天周旬季节夜前后起早晚夕]*"
/** Events with which a period begins. */
const BEGINNING = "(?:收到|签收|送达|领取|接到|收悉|生效)"
/** The period in "11月3日送达，判决生效后10日内" begins with the second event, whose day nobody knows. */
const ONE_BEGINNING = `(?!.*${BEGINNING}.*${BEGINNING})`
/**
 * The event that begins a period has to have happened on the day named before it: "3月1日判决生效后10日" may begin later.
 * "自3月2日起15日" may count the 2nd already.
 */
const ITS_EVENT = `(?!算?起|(?!${BEGINNING})${CLAUSE}${BEGINNING}${CLAUSE}[起后])`
/** Words between the beginning of a period and its length. */
const LEADING_TO = "[起后]?,?起?(?:应当?|须|需|请|在|于|上诉|答辩|举证|期限?|为|:)*"
const EXPIRY = "(?:止|截止|到期|届满|期满)"
const HEARING = "(?:开庭(?:审理)?|庭审|会议|证据交换|听证|调解|宣判|谈话|[到出]庭)"
const CASE = `(?:${CLAUSE}(?:案件?|仲裁|纠纷|争议|[一二再]审))?`
/** What else a court's message asks of the people it summons, such as "请携带身份证". */
const TO_BRING = "请?(?:准时|按时|携带|带[好齐上]|[到出]庭|参加)[^\\d年月日天周旬前后起]*"
const ERRAND =
  "(?:提交|递交|补充|补正|缴|交[付费纳齐给材]|[付还][款清给]|支付|寄|发[送出函给]|送[交给]|回复|答复|反馈|答辩|举证" +
  "|报价|立案|申请|办理|完成|领取|见面|面谈|会面|会见|阅卷)"
/** Advice that may follow a last day, such as "，请尽快申请". It must not contain "提前", which leaves the day open. */
const ADVICE = "(?:,(?:[^\\d年月日天周旬季节夜前后起早晚夕]|此前)*)?"
const RECEIPT = "(?:收到|签收|送达|领取|接到|收悉)"
const IS = "(?:日期?|时间)?[为是于至:(,]*"

const isCovered = (date: CalendarDate): boolean => coveredYears().includes(yearOf(date))

/** Counts from a day, backwards if `count` is negative. Null if that takes working days of a year whose holidays aren't known. */
const countFrom = (start: CalendarDate, count: number, unit: string): CalendarDate | null => {
  if (unit.endsWith("工作日")) {
    let day = start
    for (let left = Math.abs(count); left > 0; left -= isStatutoryWorkday(day) ? 1 : 0) {
      day = addDays(day, Math.sign(count))
    }
    return isCovered(start) && isCovered(day) ? day : null
  }
  if (unit === "年") return plusMonths(start, 12 * count)
  if (unit === "个月") return plusMonths(start, count)
  return addDays(start, /[日天]$/.test(unit) ? count : 7 * count)
}

type Reading = (groups: ReadonlyArray<string>, today: CalendarDate) => CalendarDate | null

const theDay: Reading = ([day]) => day!

/** The day on which a period begins isn't counted. It must not lie ahead, as an event that is still to come may be late. */
const endOfPeriod: Reading = ([start, count, unit], today) => {
  const end = start! > today ? null : countFrom(start!, Number(count), unit!)
  // On a day of rest an appeal has time until the next workday, and a seizure has not.
  return end !== null && isCovered(end) && isStatutoryWorkday(end) ? end : null
}

const SHAPES: ReadonlyArray<readonly [shape: string, reading: Reading]> = [
  // "12月1日", "二审12月1日开庭", "一审案件定于12月1日在浦东法院开庭", "开庭（12月1日，第三法庭）", "12月1日提交证据". Not the
  // last day of several: "开庭日期：12月1日至12月3日"
  [DAY, theDay],
  [`${CASE},?(?:已?定?于|在)?${DAY},?${CLAUSE}${HEARING}(?:,${TO_BRING})?`, theDay],
  [`${CASE}${HEARING}${IS}(?<!至)${DAY}(?:[,;(]${WORDS})?\\)?`, theDay],
  [`${DAY}(?!${CLAUSE}${BEGINNING})${CLAUSE}${ERRAND}${CLAUSE}`, theDay],
  // "12月1日前提交证据", "最迟12月1日提交证据"
  [`${WORDS}${DAY}前${WORDS}`, theDay],
  [`${WORDS}最迟[于在]?${DAY}${WORDS}`, theDay],
  // "举证期限至12月1日", "截止日期：12月1日", "冻结12月1日到期", "12月1日诉讼时效届满"
  [`${WORDS}(?:(?:期限?|时效|封|冻结|扣押|保全|截)[至到]|期限|${EXPIRY})${IS}${DAY}${EXPIRY}?`, theDay],
  [`${WORDS}${DAY}${EXPIRY}${ADVICE}`, theDay],
  [`${DAY}(?!${CLAUSE}${BEGINNING})${CLAUSE}${EXPIRY}${ADVICE}`, theDay],
  // "上诉期15日，12月1日届满", "上诉期15日，应于12月1日前提交上诉状"
  [
    `${CLAUSE}(?:期限?|时效)${CLAUSE}${PERIOD},(?:(?:将?[于至])?${DAY}${EXPIRY}${ADVICE}|[应须需请]当?[于在]?${DAY}前${CLAUSE})`,
    ([, , end, last]) => end ?? last!
  ],
  // "收到判决书之日起15日内上诉（11月3日收到）"
  [
    `(?!.*生效)${CLAUSE}${RECEIPT}${CLAUSE}[起后]${CLAUSE}${PERIOD}(?:内${CLAUSE})?[,(]于?${DAY}${RECEIPT}\\)?`,
    ([count, unit, start], today) => endOfPeriod([start!, count!, unit!], today)
  ],
  // "收到判决书之日起15日内，即12月1日前", "上诉期15日（12月1日届满）". Not the end of another thing, as in "提前至少7日申请续封
  // （12月1日届满）" and "交房后7日内付款（12月1日前交房）"
  ...[`(?:\\(|,)?即[于至]*${DAY}(?:前|${EXPIRY})\\)?`, `\\(${DAY}(?:前|${EXPIRY})\\)`].map(
    (end): readonly [string, Reading] => [
      `[^\\d前早]*${PERIOD}(?:内${WORDS})?${end}${WORDS}`,
      ([, , day]) => day!
    ]
  ),
  // "自11月3日收到判决书之日起15日内上诉", "11月3日收到判决书，上诉期15日", "送达日11月3日，15日内上诉"
  ...[
    `${DAY}${ITS_EVENT}${CLAUSE}(?=起)`,
    `${DAY}${ITS_EVENT}${CLAUSE}${BEGINNING}${CLAUSE}`,
    `${BEGINNING}${IS}${DAY}`
  ].map(
    (start) =>
      [`${ONE_BEGINNING}${CLAUSE}${start}${LEADING_TO}${PERIOD}(?:内${WORDS})?`, endOfPeriod] as const
  ),
  // "12月1日开庭，庭前3日提交证据", "合同12月1日到期，提前30日通知"
  [
    `${CLAUSE}${DAY}(?:开庭,?(?:开?庭)?|${EXPIRY},?(?:${EXPIRY}|提)?)前${PERIOD}(?![之以]?[内上])${WORDS}`,
    ([end, count, unit]) => countFrom(end!, -Number(count), unit!)
  ]
]

const READINGS = SHAPES.map(([shape, reading]) => [new RegExp(`^${shape}$`), reading] as const)

/** Matches the first of two days where only the second counts: "由12月1日改期至12月15日", "期限自12月1日至12月15日". */
const REPLACED_DAY = new RegExp(
  `(?:原定于?|由|从|将)?${DAY}的?${HEARING}?,?(?:改期?|变更|调整|延[期长]|顺延|推迟)[至到为在于](?=${DAY})` +
    `|(?:自|(?<=期限?[为:]?))${DAY}起?(?=至${DAY})`,
  "g"
)

/** A clause about an earlier event, as in "11月3日立案，12月1日前举证", but not in "若11月3日送达，则11月18日届满". */
const EARLIER_CLAUSE = new RegExp(
  `^${ONE_BEGINNING}(?![^,;。]*(?:[若如倘]|假设))${CLAUSE}${DAY}${CLAUSE}[,;。](?=.*${DAY})`
)
const BEGUN = new RegExp(BEGINNING)

const withoutPast = (text: string, today: CalendarDate): string => {
  const [clause = "", day] = EARLIER_CLAUSE.exec(text) ?? []
  // An event of today isn't over, unless a period begins with it.
  const isOver = day !== undefined && (day < today || (day === today && BEGUN.test(clause)))
  return isOver ? withoutPast(text.slice(clause.length), today) : text
}

const dayMeant = (phrase: string, today: CalendarDate): CalendarDate | null => {
  const dated = withDates(plainDeadline(phrase), today).replace(/^[,;。]+|[,;。!]+$/g, "")
  const text = withoutPast(dated.replace(REPLACED_DAY, "").replace(NO_DOUBT, "·"), today)
  if (DOUBT.test(text)) return null
  const [shape, reading] = READINGS.find(([known]) => known.test(text)) ?? []
  const date = reading?.(shape!.exec(text)!.slice(1), today) ?? null
  return date !== null && date >= today ? date : null
}

/**
 * The day that a deadline's words mean, if that is sure. They count from the day on which they were written. While a lawyer is
 * abroad, that can be one day for her phone and another for her office: then "明天" is not sure.
 */
export const resolveDeadlineDate = (phrase: string, written: Date): CalendarDate | null => {
  const date = dayMeant(phrase, localDateKey(written))
  return date === dayMeant(phrase, chinaDateKey(written)) ? date : null
}

/** The day that is preselected in the calendar: today without a deadline, and none if the deadline's words leave it open. */
export const defaultCalendarDate = (phrase: string | null, now: Date, written = now): CalendarDate | "" => {
  const today = localDateKey(now)
  const date = phrase === null ? today : resolveDeadlineDate(phrase, written)
  return date !== null && date >= today ? date : ""
}
