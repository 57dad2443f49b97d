import type { NamedDay, NamedPeriod } from "./deadlineWords"

// What the words around a day or a period say of it.

/** "4月20日前" */
const isCutOff = ({ after }: NamedDay): boolean => /^(?:当[日天])?(?:下班)?[之以]?前(?!\d)/.test(after)

/** "4月20日届满", "至4月20日" */
const isExpiry = ({ after, before }: NamedDay): boolean =>
  /^\D*(?:止|届满|期满|到期)/.test(after) ||
  /(?:(?:期限|届满|期满|截止|到期)日?期?[为是:]*|[至即]|(?<![收接])到|最[迟晚]|[迟晚]于)$/.test(before)

export const isLastDay = (day: NamedDay): boolean => isCutOff(day) || isExpiry(day)

const isWithin = ({ after }: NamedPeriod): boolean => /^[之以]?内/.test(after)

/** "期满前15日", "届满七日前" */
export const countsBack = ({ after, before }: NamedPeriod): boolean =>
  before.endsWith("前") || /^[之以]?前/.test(after)

/** "届满前30日内" may mean the first of these days, or the last. */
export const isWindow = (period: NamedPeriod): boolean => countsBack(period) && isWithin(period)

/** "15日内", "自送达起15日", "上诉期15日". Neither "逾期1日" nor "预计2天" leads to a deadline. */
export const isDeadline = (period: NamedPeriod): boolean =>
  !/(?:逾期|超过|每)$/.test(period.before) &&
  (isWithin(period) ||
    countsBack(period) ||
    /(?:起|算|[期限效]|期间)[的第满经过为是:共]*$/.test(period.before))

/** "15日", "判决后10日": only where no other period is surer. */
export const mayBeDeadline = ({ before }: NamedPeriod): boolean => /^$|(?<!最)后[的第满]*$/.test(before)

/** What periods begin with, in the order in which it happens in a case. */
const [PAPERS, HEARING, DECISION, EFFECT, EXPIRY] = [0, 1, 2, 3, 4]
type Events = ReadonlyArray<number>
const ANY_EVENT: Events = [PAPERS, HEARING, DECISION, EFFECT, EXPIRY]
/** What is merely received may be the one or the other. */
const ARRIVAL: Events = [PAPERS, DECISION]

const DELIVERY = /收到|送达|签收|接到|领取/

/** "3月5日送达", "送达日3月5日" */
export const isDelivery = ({ after, before }: NamedDay): boolean =>
  DELIVERY.test(after) || DELIVERY.test(before)

/** The first that fits: "举证期限届满" is about an end, "收到开庭传票" about papers. */
const EVENTS: ReadonlyArray<readonly [words: RegExp, events: Events]> = [
  [/生效|法律效力/, [EFFECT]],
  [/届满|期满|到期/, [EXPIRY]],
  [/传票|副本|起诉状|应诉|举证|答辩|管辖/, [PAPERS]],
  [/(?<![法当])庭/, [HEARING]],
  [/判决|宣判|裁定|裁决|上诉/, [DECISION]],
  [DELIVERY, ARRIVAL]
]

const eventsIn = (text: string): Events | undefined => EVENTS.find(([words]) => words.test(text))?.[1]

const share = (some: Events, others: Events): boolean => some.some((event) => others.includes(event))

const eventsOfDay = (day: NamedDay): Events | undefined => {
  if (isExpiry(day)) return [EXPIRY]
  return isCutOff(day) ? [] : (eventsIn(day.after) ?? eventsIn(day.before))
}

/** Said before it, or by what has to be done: an appeal follows a decision, evidence the papers. */
const eventsOfPeriod = ({ after, before }: NamedPeriod): Events | undefined => {
  const task = eventsIn(after)
  return eventsIn(before) ?? (task !== undefined && share(task, ARRIVAL) ? task : undefined)
}

/** "4月20日开庭，庭后7日内" */
export const beginsWith = (period: NamedPeriod, day: NamedDay): boolean =>
  share(eventsOfPeriod(period) ?? [], eventsOfDay(day) ?? [])

/** Nothing is said against it: "3月1日立案，15日内答辩". */
export const mayBeginWith = (period: NamedPeriod, day: NamedDay): boolean =>
  share(eventsOfPeriod(period) ?? ANY_EVENT, eventsOfDay(day) ?? ARRIVAL)

/** "收到传票后15日内举证，4月20日开庭". Null for a period that doesn't say what it begins with. */
export const beginsBefore = (period: NamedPeriod, day: NamedDay): boolean | null => {
  const events = eventsOfPeriod(period)
  return events === undefined ? null : Math.min(...events) < Math.min(...(eventsOfDay(day) ?? [HEARING]))
}
