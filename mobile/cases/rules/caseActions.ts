import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraCaseAction, VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import type { Decision } from "../../mailbox/decision"
import { isAheadOf } from "../../mailbox/decisions"
import {
  type CalendarDate,
  dayLabel,
  dayNumber,
  withWeekday,
  writtenDate
} from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"
import { isBegunAt, writtenTime } from "../../theme/time/clockTime"
import { isBygone } from "../../workbench/rules/toDo"
import type { WorkbenchDueLabel } from "../../workbench/rules/tones"
import type { WorkbenchItem } from "../../workbench/rules/workbenchItems"
import { clockHere, withoutZone } from "./dayHere"
import { beginningOfItem, withNode } from "./presentDates"

// What an overview lists for the lawyer to do. Dates and to-dos are the workbench's own, and are ticked like there.

type Todo = Extract<VeskoraCaseAction, { readonly kind: "event" | "task" }>

/** Leaves out suggestions, which have a place of their own. */
const filterOverviewActions = (
  actions: ReadonlyArray<VeskoraCaseAction>
): ReadonlyArray<Exclude<VeskoraCaseAction, { readonly kind: "suggestions" }>> =>
  actions.filter((action) => action.kind !== "suggestions")

type Begun = Pick<Extract<VeskoraCaseAction, { readonly startsAt: string }>, "startsAt" | "title">

/** The workbench's item for a date of an overview. Some parts of an overview give no id, but only its name and time. */
const knownDate = (
  { eventId, startsAt, title }: Begun & { readonly eventId?: string },
  ofCase: ReadonlyArray<WorkbenchItem>
): WorkbenchItem | undefined => {
  const first = writtenDate(startsAt)
  const alike = ofCase.filter(
    (item) =>
      item.kind === "event" &&
      (item.severalDays?.first ?? item.date) === first &&
      (eventId === undefined ? item.title === title : item.eventId === eventId)
  )
  // A court may sit in the morning, and again in the afternoon.
  return alike.length > 1
    ? alike.find((item) => clockHere(beginningOfItem(item)) === clockHere(withoutZone(startsAt)))
    : alike[0]
}

interface Tickable {
  readonly kind?: string
  readonly eventId?: string | null
  readonly taskId?: string | null
  readonly completed?: boolean
}

/**
 * Whether a to-do is done, if the lawyer has ticked it or opened it again. Undefined if she has not. What the workbench says of
 * it comes first: somebody may have changed it at the computer since.
 */
const lastTick = (todo: Tickable = {}, decisions: ReadonlyArray<Decision>): boolean | undefined => {
  const ticks = decisions.flatMap(({ op, payload }) => {
    const isMeant =
      (op === "workbench.completeTask" && payload.taskId === todo.taskId) ||
      (op === "workbench.completeEvent" && payload.eventId === todo.eventId)
    return isMeant ? [payload.completed] : []
  })
  return ticks.length === 0 ? undefined : (todo.completed ?? ticks.at(-1))
}

/** The workbench's item for an action of an overview. */
const itemOf = (
  action: VeskoraCaseAction,
  ofCase: ReadonlyArray<WorkbenchItem>
): WorkbenchItem | undefined => {
  if (action.kind === "milestone") return knownDate(action, ofCase)
  if (action.kind === "event") return ofCase.find(({ eventId }) => eventId === action.eventId)
  return action.kind === "task" ? ofCase.find(({ taskId }) => taskId === action.taskId) : undefined
}

/** Whether an action was ticked since the overview was asked for. */
export const isActionTicked = (
  action: VeskoraCaseAction,
  decisions: ReadonlyArray<Decision>,
  ofCase: ReadonlyArray<WorkbenchItem>
): boolean => lastTick(itemOf(action, ofCase) ?? action, decisions) ?? false

const isSame = (added: Todo, listed: VeskoraCaseAction): boolean =>
  (added.kind === "task" && listed.kind === "task" && listed.taskId === added.taskId) ||
  (added.kind === "event" && listed.kind === "event" && listed.eventId === added.eventId) ||
  ("title" in listed &&
    listed.title === added.title &&
    (added.kind === "task"
      ? listed.kind === "task" && writtenDate(listed.dueOn) === added.dueOn
      : "startsAt" in listed && isBegunAt(listed.startsAt, added.startsAt)))

/** An item of the workbench, in the form in which an overview lists it. */
const asTodo = (item: WorkbenchItem): Todo => {
  const { date, eventId, kind, taskId, title } = item
  if (kind === "event") {
    const key = eventId ?? ""
    return { kind, key, eventId: key, title, startsAt: beginningOfItem(item), overdueDays: 0 }
  }
  const key = taskId ?? ""
  const unknown = { code: null, overdueDays: null, origin: null, issue: null }
  return { ...unknown, kind, key, taskId: key, title, dueOn: date, priority: "normal", status: "open" }
}

/**
 * Whether an overview does not show a decision yet. It lacks a new date for as long as the workbench has that only from this phone,
 * under the decision's own id.
 */
export const isLackedBy = (
  overview: Parameters<typeof isAheadOf>[1],
  decision: Decision,
  ofCase: ReadonlyArray<WorkbenchItem>
): boolean =>
  isAheadOf(decision, overview) ||
  ofCase.some(({ eventId, taskId }) => eventId === decision.id || taskId === decision.id)

/**
 * Dates and to-dos that were added or opened again since the overview was asked for, and that it lacks. A sleeping computer does
 * not list them for days. They are as the workbench has them now: by then they may be done, moved or deleted.
 */
export const addedActions = (
  decisions: ReadonlyArray<Decision>,
  { actions, projectId }: Pick<VeskoraCaseOverview, "actions" | "projectId">,
  ofCase: ReadonlyArray<WorkbenchItem>
): ReadonlyArray<Todo> => {
  const isAdded = ({ kind, title }: WorkbenchItem) =>
    decisions.some(
      ({ op, payload }) =>
        "title" in payload &&
        payload.projectId === projectId &&
        payload.title === title &&
        (op === "workbench.createTask") === (kind === "task")
    )
  return ofCase
    .filter((item) => !item.completed && (isAdded(item) || lastTick(item, decisions) === false))
    .map(asTodo)
    .filter((added) => !actions.items.some((listed) => isSame(added, listed)))
}

/** The actions that still wait for the lawyer, without those ticked since, and those that are long over and can't be ticked. */
export const openActions = (
  actions: ReadonlyArray<VeskoraCaseAction>,
  decisions: ReadonlyArray<Decision>,
  ofCase: ReadonlyArray<WorkbenchItem>,
  today: CalendarDate
): ReturnType<typeof filterOverviewActions> =>
  filterOverviewActions(actions).filter((action) => {
    const known = "startsAt" in action ? knownDate(action, ofCase) : undefined
    return !isActionTicked(action, decisions, ofCase) && !(known && isBygone(known, today))
  })

/** The dates of a case, with what was ticked, opened again or added since its overview was asked for. */
export const presentTimeline = (
  overview: Pick<VeskoraCaseOverview, "actions" | "projectId" | "timeline">,
  decisions: ReadonlyArray<Decision>,
  ofCase: ReadonlyArray<WorkbenchItem>
): VeskoraCaseOverview["timeline"] => {
  const known = overview.timeline.map((node) => {
    const isDone = lastTick(knownDate({ startsAt: node.at, title: node.label }, ofCase), decisions)
    return isDone === undefined
      ? node
      : { ...node, completedAt: isDone ? node.completedAt || "pending" : null }
  })
  return addedActions(decisions, overview, ofCase).reduce<VeskoraCaseOverview["timeline"]>((nodes, added) => {
    if (added.kind === "task") return nodes
    const { startsAt, title } = added
    if (nodes.some(({ at, label }) => label === title && isBegunAt(at, startsAt))) return nodes
    return withNode(nodes, { at: startsAt, label: title, kind: "event", completedAt: null })
  }, known)
}

/** The workbench's item for a date that lasts several days. An overview only says when it begins. */
export const lastingItem = (
  { startsAt, title }: Begun,
  ofCase: ReadonlyArray<WorkbenchItem>
): WorkbenchItem | undefined => {
  const first = writtenDate(startsAt)
  return ofCase.find((item) => item.severalDays?.first === first && item.title === title)
}

/** For a date of several days: which of them counts today, and from when to when it lasts. */
export const severalDaysOf = (
  begun: Begun,
  ofCase: ReadonlyArray<WorkbenchItem>
): { readonly date: CalendarDate; readonly label: string } | null => {
  const known = lastingItem(begun, ofCase)
  return known?.date && known.severalDays ? { date: known.date, label: known.severalDays.label } : null
}

export const caseActionItem = (
  action: Todo,
  given: {
    readonly environmentId: EnvironmentId
    readonly online: boolean
    /** True if the computer is told of a tick, now or once it wakes. */
    readonly checkable: boolean
    readonly completed: boolean
    readonly today: CalendarDate
    /** The case's items on the workbench. */
    readonly ofCase: ReadonlyArray<WorkbenchItem>
  }
): WorkbenchItem => {
  const { checkable, completed, environmentId, ofCase, online, today } = given
  const { kind, title } = action
  const isTask = kind === "task"
  const tag = isTask ? "待办" : "日程"
  const known = isTask ? undefined : knownDate(action, ofCase)
  const days = isTask ? null : severalDaysOf(action, known === undefined ? ofCase : [known])
  const showCheckbox = known?.showCheckbox ?? true
  return {
    id: `${environmentId}:${isTask ? action.taskId : action.eventId}`,
    kind,
    eventKind: known?.eventKind ?? null,
    environmentId,
    eventId: isTask ? null : action.eventId,
    taskId: isTask ? action.taskId : null,
    tag,
    title: title.trim() === "" ? tag : title,
    projectTitle: null,
    place: null,
    caseName: null,
    location: null,
    subtitle: isTask ? "" : (days?.label ?? milestoneMoment(action.startsAt, today) ?? ""),
    // The line below the title already says the time.
    startTime: null,
    date: days?.date ?? writtenDate(isTask ? action.dueOn : action.startsAt),
    severalDays: null,
    dateLabel: null,
    countdown: null,
    showCheckbox,
    checkable: checkable && showCheckbox,
    completed,
    offline: !online,
    target: null
  }
}

const ORIGINS: ReadonlyMap<string, string> = new Map([
  ["manual", "手动创建"],
  ["evidence_gap", "来自证据缺口"],
  ["lead", "来自收案线索"],
  ["agent", "梧岚拆解"],
  ["conversation", "来自对话"]
])

/** Where a to-do comes from. */
export const taskOriginLabel = (origin: string | null): string | null =>
  ORIGINS.get(origin?.trim() ?? "") ?? null

/** When the date that the case is heading for is due. The computer's own count is from the day on which it was last heard. */
export const milestoneDueLabel = (
  {
    daysLeft,
    startsAt
  }: Pick<Extract<VeskoraCaseAction, { readonly kind: "milestone" }>, "daysLeft" | "startsAt">,
  today: CalendarDate
): WorkbenchDueLabel => {
  const date = writtenDate(startsAt)
  const left = date === null ? daysLeft : dayNumber(date) - dayNumber(today)
  if (left === null) return { text: startsAt.trim() || "日期没有读出", isRed: false, icon: null }
  if (left < 0) return { text: `逾期 ${-left} 天`, isRed: true, icon: "alarm" }
  return { text: left === 0 ? "今天" : `${left} 天后`, isRed: false, icon: null }
}

/** The day and the hour at which one has to be there. Null where no hour is set. */
export const milestoneMoment = (startsAt: string, today: CalendarDate): string | null => {
  const [date, clock] = [writtenDate(startsAt), writtenTime(startsAt)]
  // What lasts all day may be written as its midnight.
  return date === null || clock === null || clock === "00:00"
    ? null
    : `${withWeekday(dayLabel(date, today), date)} ${clockLabel(clock)}`
}
