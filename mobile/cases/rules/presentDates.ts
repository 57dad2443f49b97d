import type { VeskoraCaseAction, VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import type { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import { writtenDate } from "../../theme/time/calendarDate"
import type { WorkbenchItem } from "../../workbench/rules/workbenchItems"
import { clockHere, withoutZone } from "./dayHere"

type Timeline = VeskoraCaseOverview["timeline"]
type Node = Timeline[number]

const joined = (date: string | null, clock: string | null) => [date, clock].filter(Boolean).join("T")

const beginningOf = (startsAt: string) => joined(writtenDate(startsAt), clockHere(withoutZone(startsAt)))

/** When a date of the workbench begins, as computers write it. */
export const beginningOfItem = ({ date, severalDays, startTime }: WorkbenchItem): string =>
  severalDays === null ? joined(date, startTime) : joined(severalDays.first, severalDays.firstStartTime)

const isAt = (title: string, startsAt: string) => {
  const beginning = beginningOf(startsAt)
  return (item: WorkbenchItem) => item.title === title && beginningOfItem(item) === beginning
}

/** Whether a case has other dates ahead than the workbench knows of: a hearing may have been moved, set or called off since. */
export const hasOtherDates = (
  { projectId, timeline, today }: Pick<VeskoraCaseOverview, "projectId" | "timeline" | "today">,
  { events }: Pick<VeskoraWorkbenchSnapshot, "events">
): boolean => {
  const listed = timeline.filter(({ kind }) => kind === "event")
  const known = events
    .filter((event) => event.projectId === projectId)
    .map(({ completedAt, startsAt }) => ({ at: startsAt, completedAt }))
  const [ofCase, ofWorkbench] = [listed, known].map((dates) =>
    dates.flatMap(({ at, completedAt }) => (completedAt || at < today ? [] : at)).toSorted()
  )
  return ofCase!.join() !== ofWorkbench!.join()
}

/** Inserts a date before whatever comes later. Dates that are done early may stand above today, but never one that is ahead. */
export const withNode = (nodes: Timeline, node: Node): Timeline => {
  const now = nodes.findIndex(({ kind }) => kind === "now")
  const isAhead = now !== -1 && node.at.slice(0, 10) >= nodes[now]!.at.slice(0, 10)
  const later = nodes.findIndex(({ at }, index) => at > node.at && (!isAhead || index > now))
  return nodes.toSpliced(later === -1 ? nodes.length : later, 0, node)
}

const nodeOf = (item: WorkbenchItem): Node => ({
  at: beginningOfItem(item),
  label: item.title,
  kind: "event",
  completedAt: item.completed ? "done" : null
})

/**
 * Puts the workbench's dates into an older overview: since then, a court may have moved or set a hearing, and the lawyer may have
 * ticked one. A date is known by its id or else by its name, which several dates of a case may share. Dates that the workbench
 * does not know stay.
 */
export const withPresentDates = (
  overview: VeskoraCaseOverview,
  ofCase: ReadonlyArray<WorkbenchItem>,
  today: string
): VeskoraCaseOverview => {
  const { actions, milestone, timeline } = overview
  const dates = ofCase.filter(({ date, kind }) => kind === "event" && date !== null)
  const listed = actions.items.filter((action) => action.kind === "event")
  const idOf = ({ at, label }: Node) =>
    listed.find(({ startsAt, title }) => title === label && startsAt === at)?.eventId
  const byId = (id: string | undefined) => {
    const [item, ...others] = dates.filter(({ eventId }) => eventId === id)
    // All dates of a recurring event have the same id.
    return others.length === 0 ? item : undefined
  }
  // On the day on which the computer made the overview, it listed all that was ahead. Any other date since that day was moved
  // or set later, even if it is over by now.
  const overviewDay = writtenDate(overview.today) ?? today
  const isSince = (item: WorkbenchItem) => beginningOfItem(item) >= overviewDay
  const isOpen = ({ at, completedAt }: Node) => !completedAt && beginningOf(at) >= today

  const events = timeline.filter(({ kind }) => kind === "event")
  const itemOf = new Map<Node, WorkbenchItem>()
  // Dates that are ahead come first: the lawyer must not miss one because another of its name is over.
  const isAhead = (item: WorkbenchItem) => !item.completed && beginningOfItem(item) >= today
  const left = new Set([...dates.filter(isAhead), ...dates])
  // How to tell for which date of the workbench a node stands, the surest sign first.
  const signs: ReadonlyArray<(node: Node) => (item: WorkbenchItem) => boolean> = [
    ({ at, completedAt, label }) => {
      const isHere = isAt(label, at)
      // A date that was entered twice may be ticked only once.
      return (item) => isHere(item) && item.completed === Boolean(completedAt)
    },
    ({ at, label }) => isAt(label, at),
    (node) => {
      const known = node.completedAt ? undefined : byId(idOf(node))
      return (item) => item === known
    },
    (node) => {
      const isGone = idOf(node) !== undefined && byId(idOf(node)) === undefined
      const mayHaveMoved = isOpen(node) && !isGone
      return (item) => mayHaveMoved && item.title === node.label && isSince(item)
    }
  ]
  for (const signOf of signs) {
    for (const node of events.filter((each) => !itemOf.has(each))) {
      const item = [...left].find(signOf(node))
      if (item === undefined) continue
      itemOf.set(node, item)
      left.delete(item)
    }
  }

  // In its overviews, a computer may call its dates otherwise. Even then, no date may stand there twice.
  const unknown = events.filter((node) => isOpen(node) && !itemOf.has(node))
  // A computer may list some dates, such as errands, only among the actions.
  const isNoNode = ({ eventId }: WorkbenchItem) =>
    listed.some((action) => action.eventId === eventId) && !events.some((node) => idOf(node) === eventId)
  const isNews = (item: WorkbenchItem) =>
    isAhead(item) &&
    !isNoNode(item) &&
    !unknown.some(({ at }) => beginningOf(at) === beginningOfItem(item)) &&
    (item.eventKind === "hearing" ||
      item.eventKind === "deadline" ||
      timeline.some(({ label }) => label === item.title))

  const present = <Dated extends { readonly startsAt: string; readonly title: string }>(
    dated: Dated,
    item: WorkbenchItem | undefined
  ): Dated =>
    item === undefined || isAt(dated.title, dated.startsAt)(item)
      ? dated
      : { ...dated, title: item.title, startsAt: beginningOfItem(item) }
  const itemOfMilestone = ({ startsAt, title }: { readonly startsAt: string; readonly title: string }) => {
    const items = events.flatMap((node) =>
      node.label === title && beginningOf(node.at) === beginningOf(startsAt) ? (itemOf.get(node) ?? []) : []
    )
    return items.find(({ completed }) => !completed) ?? items[0]
  }
  const open = actions.items.flatMap((action): ReadonlyArray<VeskoraCaseAction> => {
    if (action.kind === "task") {
      const task = ofCase.find(({ taskId }) => taskId === action.taskId)
      if (task === undefined) return [action]
      return task.completed ? [] : [{ ...action, dueOn: task.date }]
    }
    if (action.kind !== "event" && action.kind !== "milestone") return [action]
    const item = action.kind === "event" ? byId(action.eventId) : itemOfMilestone(action)
    return item?.completed === true ? [] : [present(action, item)]
  })

  const isInPlace = (node: Node) => {
    const item = itemOf.get(node)
    return item === undefined || isAt(node.label, node.at)(item)
  }
  const coming = [
    ...events.flatMap((node) => (isInPlace(node) ? [] : itemOf.get(node)!)),
    ...[...left].filter(isNews)
  ]
  return {
    ...overview,
    milestone: milestone && present(milestone, itemOfMilestone(milestone)),
    actions: { total: actions.total - actions.items.length + open.length, items: open },
    timeline: coming.map(nodeOf).reduce(
      withNode,
      timeline.filter(isInPlace).map((node) => {
        const { completed = Boolean(node.completedAt) } = itemOf.get(node) ?? {}
        return { ...node, completedAt: completed ? node.completedAt || "done" : null }
      })
    )
  }
}
