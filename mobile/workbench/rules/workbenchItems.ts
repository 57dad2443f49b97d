import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type {
  VeskoraWorkbenchEvent,
  VeskoraWorkbenchSnapshot,
  VeskoraWorkbenchTask
} from "@quarnix/contracts/product/workbenchMethods"
import { compareText } from "@quarnix/shared/compareText"
import { entryOf } from "@quarnix/shared/entryOf"
import { plainTitle, withPlace } from "../../connection/caseNames"
import {
  type CalendarDate,
  addDays,
  dayNumber,
  dayLabel,
  formatDateDisplay,
  monthDayLabel,
  writtenDate,
  yearOf
} from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"
import { type ClockTime, writtenTime } from "../../theme/time/clockTime"

// Dates and to-dos of all computers, in one form that every list shows.

/** What one computer contributes. */
export interface WorkbenchSource {
  readonly environmentId: EnvironmentId
  readonly label: string
  readonly online: boolean
  /** True if the computer takes decisions while it is away. */
  readonly offlineWriteSupported: boolean
  readonly snapshot: VeskoraWorkbenchSnapshot | null
  /** What tells cases of the same name apart, by the id of the case. */
  readonly sharedCases?: Readonly<Record<string, string>>
  /** To-dos that the computer has not made yet: it could not tick them. */
  readonly toBeMade: ReadonlyArray<string>
}

interface Days {
  readonly first: CalendarDate
  readonly last: CalendarDate
}

/** The days of an event that lasts longer than one. */
interface SeveralDays extends Days {
  /** The first and the last day, such as "5月12日至14日". */
  readonly label: string
  /** When the event begins on its first day. For the other days that is not known. */
  readonly firstStartTime: ClockTime | null
}

type WorkbenchEventKind = "hearing" | "deadline" | "meeting" | "errand" | "other"

export interface WorkbenchItem {
  /** Unique over all computers. */
  readonly id: string
  readonly kind: "event" | "task"
  /** Null for a to-do. */
  readonly eventKind: WorkbenchEventKind | null
  readonly environmentId: EnvironmentId
  readonly eventId: string | null
  readonly taskId: string | null
  readonly tag: string
  readonly title: string
  readonly projectTitle: string | null
  /** Where there is another case of the same name: the computer, or the folder, that tells them apart. */
  readonly place: string | null
  /** The case's name with its `place`, as lists show it. */
  readonly caseName: string | null
  readonly location: string | null
  /** What stands below the title. The time is not in it, because it has a place of its own in every row. */
  readonly subtitle: string
  /** Null for a to-do, and for an event that takes the whole day. */
  readonly startTime: ClockTime | null
  /** YYYY-MM-DD. Of several days, the one that counts today: the first, then each as it comes, and the last for good. */
  readonly date: string | null
  readonly severalDays: SeveralDays | null
  readonly dateLabel: string | null
  readonly countdown: string | null
  readonly showCheckbox: boolean
  /** True if the box can be ticked now. */
  readonly checkable: boolean
  readonly completed: boolean
  readonly offline: boolean
  /** The case that the item belongs to. */
  readonly target: { readonly environmentId: EnvironmentId; readonly projectId: string } | null
}

export const ALL_DAY = "全天"

/** A past date that still has to be ticked. */
const TO_REVIEW = "待核对"

/** For how many days after its date an event waits to be ticked as having taken place. */
export const WORKBENCH_REVIEW_LOOKBACK_DAYS = 30

const EVENT_TAGS: Readonly<Record<WorkbenchEventKind, string>> = {
  hearing: "开庭",
  deadline: "期限",
  meeting: "会见",
  errand: "办事",
  other: "其他"
}

const ISSUES: ReadonlyMap<string, string> = new Map([
  ["blocked", "受阻"],
  ["failed", "失败"],
  ["cancelled", "已取消"]
])

const normalizeEventKind = (kind: string): WorkbenchEventKind =>
  Object.hasOwn(EVENT_TAGS, kind) ? (kind as WorkbenchEventKind) : "other"

const isBlank = (text: string | null | undefined): boolean => (text ?? "").trim() === ""

const orNull = (text: string | null | undefined): string | null => (isBlank(text) ? null : text!)

const joined = (parts: ReadonlyArray<string | null | undefined>): string =>
  parts.filter((part) => !isBlank(part)).join(" · ")

const caseNameOf = (projectTitle: string | null | undefined, place: string | null): string | null => {
  const title = orNull(projectTitle)
  return title && withPlace(place, title)
}

const targetOf = ({ environmentId }: WorkbenchSource, projectId: string | null | undefined) =>
  projectId == null || projectId === "" ? null : { environmentId, projectId }

const MIDNIGHT = "00:00"

/** What takes the whole day may be written as its midnight: a deadline "今天 00:00" would pass for missed. */
const startTimeOf = ({ allDay, startsAt }: VeskoraWorkbenchEvent): ClockTime | null => {
  const time = writtenTime(startsAt)
  return allDay === true || time === MIDNIGHT ? null : time
}

/** What ends at midnight does not reach into the next day. Calendars write the end of whole days as the day after them. */
const lastDayOf = (event: VeskoraWorkbenchEvent, first: CalendarDate): CalendarDate => {
  const { endsAt, kind } = event
  const end = writtenDate(endsAt)
  // A deadline is the one day that it names.
  if (endsAt == null || end === null || end <= first || kind === "deadline") return first
  const isDayAfter = (writtenTime(endsAt) ?? (startTimeOf(event) === null ? MIDNIGHT : null)) === MIDNIGHT
  return isDayAfter ? addDays(end, -1) : end
}

/** On which days an event takes place. Null where its date cannot be read. */
export const daysOf = (event: VeskoraWorkbenchEvent): Days | null => {
  const first = writtenDate(event.startsAt)
  return first === null ? null : { first, last: lastDayOf(event, first) }
}

/** 5月12日至14日, 5月30日至6月2日, or 5月30日至2027年5月29日. */
const spanLabel = ({ first, last }: Days, today: CalendarDate): string => {
  const end = yearOf(first) === yearOf(last) ? monthDayLabel(last) : formatDateDisplay(last)
  const isSameMonth = first.slice(0, 7) === last.slice(0, 7)
  return `${dayLabel(first, today)}至${isSameMonth ? end.replace(/^.*月/, "") : end}`
}

/** How long an open matter still has, or how late it is. */
const countdownFor = (date: CalendarDate, now: number): string => {
  const left = dayNumber(date) - now
  if (left === 0) return "今天"
  return left < 0 ? `逾期 ${-left} 天` : `还剩 ${left} 天`
}

/** Today in both forms: turning one into the other is slow. */
interface Present {
  readonly today: CalendarDate
  readonly now: number
}

const eventItem = (
  source: WorkbenchSource,
  event: VeskoraWorkbenchEvent,
  { now, today }: Present,
  place: string | null
): WorkbenchItem => {
  const completed = !isBlank(event.completedAt)
  const eventKind = normalizeEventKind(event.kind)
  const showCheckbox = event.recurring !== true && event.readOnly !== true
  const caseName = caseNameOf(event.projectTitle, place)
  const location = orNull(event.location)?.trim() ?? null
  const undated: WorkbenchItem = {
    id: `${source.environmentId}:${event.key}`,
    kind: "event",
    eventKind,
    environmentId: source.environmentId,
    eventId: event.eventId,
    taskId: null,
    tag: EVENT_TAGS[eventKind],
    // Subscribed calendars have entries without a title.
    title: orNull(event.title) ?? (eventKind === "other" ? "日程" : EVENT_TAGS[eventKind]),
    projectTitle: orNull(event.projectTitle),
    place,
    caseName,
    location,
    // The app can't read the date, so the lawyer sees it as it is written.
    subtitle: joined([event.startsAt.trim(), caseName, location]),
    startTime: null,
    date: null,
    severalDays: null,
    dateLabel: null,
    countdown: null,
    showCheckbox,
    checkable: showCheckbox && (source.online || source.offlineWriteSupported),
    completed,
    offline: !source.online,
    target: targetOf(source, event.projectId)
  }
  const days = daysOf(event)
  if (days === null) return undated

  const { first, last } = days
  const date = last < today ? last : first < today ? today : first
  const day = dayNumber(date)
  const isToReview = showCheckbox && day < now && day >= now - WORKBENCH_REVIEW_LOOKBACK_DAYS
  const firstStartTime = startTimeOf(event)
  const severalDays = last > first ? { ...days, label: spanLabel(days, today), firstStartTime } : null
  const rolledOver = event.deadline?.rolledOver === true ? "已顺延" : null
  return {
    ...undated,
    tag: isToReview && !completed ? TO_REVIEW : EVENT_TAGS[eventKind],
    subtitle: joined([severalDays?.label, caseName, location, rolledOver]),
    startTime: date === first ? firstStartTime : null,
    date,
    severalDays,
    dateLabel: dayLabel(date, today),
    countdown: !completed && (isToReview || eventKind === "deadline") ? countdownFor(date, now) : null
  }
}

const taskItem = (
  source: WorkbenchSource,
  task: VeskoraWorkbenchTask,
  { now, today }: Present,
  place: string | null
): WorkbenchItem => {
  const date = writtenDate(task.dueOn)
  const completed = task.status === "done"
  const caseName = caseNameOf(task.projectTitle, place)
  return {
    id: `${source.environmentId}:${task.taskId}`,
    kind: "task",
    eventKind: null,
    environmentId: source.environmentId,
    eventId: null,
    taskId: task.taskId,
    tag: "待办",
    title: orNull(task.title) ?? "待办",
    projectTitle: orNull(task.projectTitle),
    place,
    caseName,
    location: null,
    subtitle: joined([caseName || task.code, ISSUES.get(task.issue ?? "")]),
    startTime: null,
    date,
    severalDays: null,
    dateLabel: date === null ? null : dayLabel(date, today),
    countdown: completed || date === null ? null : countdownFor(date, now),
    showCheckbox: true,
    checkable: (source.online || source.offlineWriteSupported) && !source.toBeMade.includes(task.taskId),
    completed,
    offline: !source.online,
    target: targetOf(source, task.projectId)
  }
}

/** Something that lasts at least this many days is no appointment of today. */
const MANY_DAYS = 8

/** Whether an event has been going on for a while, such as a bail or a seizure. It must not stand before tomorrow's hearing. */
export const isUnderWay = ({ eventKind, severalDays }: WorkbenchItem, today: CalendarDate): boolean => {
  if (severalDays === null || eventKind === "hearing") return false
  const { first, last } = severalDays
  return first < today && today < last && dayNumber(last) - dayNumber(first) + 1 >= MANY_DAYS
}

/** The title for a screen reader, which reads the button without the row around it. */
export const spokenTitle = ({ place, title }: WorkbenchItem): string =>
  place === null ? title : `${title}，${place}`

/** When an event begins, as lists say it. Null for a to-do, and where no day is known. */
export const startLabel = ({ date, kind, startTime }: WorkbenchItem): string | null => {
  if (startTime !== null) return clockLabel(startTime)
  return kind === "event" && date !== null ? ALL_DAY : null
}

/** The order within a day: to-dos and whole days first, then by the clock. */
export const compareWithinDay = (a: WorkbenchItem, b: WorkbenchItem): number =>
  compareText(a.startTime ?? "", b.startTime ?? "") ||
  compareText(a.title, b.title) ||
  compareText(a.id, b.id)

/** The item as it stands on a day; null where it is not on it. */
const onDay = (item: WorkbenchItem, day: CalendarDate): WorkbenchItem | null => {
  const { date, severalDays, startTime } = item
  if (severalDays === null || date === day) return date === day ? item : null
  const { first, firstStartTime, last } = severalDays
  if (day < first || day > last) return null
  const ofDay = day === first ? firstStartTime : null
  return ofDay === startTime ? item : { ...item, startTime: ofDay }
}

/** What a day holds. Whatever lasts several days stands on each of them. */
export const itemsOfDay = (
  items: ReadonlyArray<WorkbenchItem>,
  day: CalendarDate
): ReadonlyArray<WorkbenchItem> => {
  const found: Array<WorkbenchItem> = []
  for (const item of items) {
    const here = onDay(item, day)
    if (here !== null) found.push(here)
  }
  return found
}

/** The order by date. Items without a date come last. */
export const compareByDate = (a: WorkbenchItem, b: WorkbenchItem): number => {
  if (a.date === b.date) return compareWithinDay(a, b)
  if (a.date === null || b.date === null) return a.date === null ? 1 : -1
  return compareText(a.date, b.date)
}

interface Made {
  readonly circumstances: string
  readonly item: WorkbenchItem
}

/** Items by the records that they were made from: an unchanged item stays the same object, and is not drawn again. */
const made = new WeakMap<VeskoraWorkbenchEvent | VeskoraWorkbenchTask, Made>()

const madeOnce = <Entry extends VeskoraWorkbenchEvent | VeskoraWorkbenchTask>(
  entry: Entry,
  circumstances: string,
  make: () => WorkbenchItem
): WorkbenchItem => {
  const before = made.get(entry)
  if (before?.circumstances === circumstances) return before.item
  const item = make()
  made.set(entry, { circumstances, item })
  return item
}

/**
 * How entries write the names of cases that several computers have. Each computer tells which cases it has, but that may come
 * later than its dates.
 */
const titlesOfSeveral = (sources: ReadonlyArray<WorkbenchSource>): ReadonlySet<string> => {
  if (sources.length < 2) return new Set()
  const written = sources.flatMap(({ environmentId, snapshot }) => {
    const titles = new Set(
      [...(snapshot?.tasks ?? []), ...(snapshot?.events ?? [])].map(({ projectTitle }) => projectTitle ?? "")
    )
    return Array.from(titles, (title) => ({ environmentId, title })).filter(({ title }) => !isBlank(title))
  })
  const ofSeveral = [...Map.groupBy(written, plainTitle).values()].filter((alike) =>
    alike.some(({ environmentId }) => environmentId !== alike[0]!.environmentId)
  )
  return new Set(ofSeveral.flat().map(({ title }) => title))
}

/** Everything that the computers know of, in the order of the days. */
export const collectWorkbenchItems = (
  sources: ReadonlyArray<WorkbenchSource>,
  today: string
): ReadonlyArray<WorkbenchItem> => {
  const present = { today, now: dayNumber(today) }
  const alike = titlesOfSeveral(sources)
  const items = new Map<string, WorkbenchItem>()
  const take = (item: WorkbenchItem) => {
    if (!items.has(item.id)) items.set(item.id, item)
  }
  for (const source of sources) {
    const { environmentId, label, offlineWriteSupported, online } = source
    const { sharedCases = {}, snapshot, toBeMade } = source
    /** The computer or folder of a case, where another case has the same name. */
    const placeOf = ({
      projectId,
      projectTitle
    }: Pick<VeskoraWorkbenchEvent, "projectId" | "projectTitle">) =>
      entryOf(sharedCases, projectId ?? "") ?? (alike.has(projectTitle ?? "") ? label : null)
    const circumstances = [environmentId, online, offlineWriteSupported, today].join()
    for (const task of snapshot?.tasks ?? []) {
      const place = placeOf(task)
      const ofTask = toBeMade.includes(task.taskId) ? `${circumstances},to be made` : circumstances
      take(madeOnce(task, `${ofTask},${place}`, () => taskItem(source, task, present, place)))
    }
    for (const event of snapshot?.events ?? []) {
      const place = placeOf(event)
      take(madeOnce(event, `${circumstances},${place}`, () => eventItem(source, event, present, place)))
    }
  }
  return [...items.values()].toSorted(compareByDate)
}
