import type { VeskoraCaseAction, VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { writtenDate } from "../../theme/time/calendarDate"
import type { WorkbenchItem } from "../../workbench/rules/workbenchItems"
import { clockHere, withoutZone } from "./dayHere"

type Timeline = VeskoraCaseOverview["timeline"]

const joined = (date: string | null, clock: string | null) => [date, clock].filter(Boolean).join("T")

const beginningOf = (startsAt: string) => joined(writtenDate(startsAt), clockHere(withoutZone(startsAt)))

const beginningOfItem = ({ date, severalDays, startTime }: WorkbenchItem) =>
  severalDays === null ? joined(date, startTime) : joined(severalDays.first, severalDays.firstStartTime)

const isAt = (title: string, startsAt: string) => {
  const beginning = beginningOf(startsAt)
  return (item: WorkbenchItem) => item.title === title && beginningOfItem(item) === beginning
}

/** Before whatever comes later. */
export const withNode = (nodes: Timeline, node: Timeline[number]): Timeline => {
  const later = nodes.findIndex(({ at }) => at > node.at)
  return nodes.toSpliced(later === -1 ? nodes.length : later, 0, node)
}

/**
 * An overview with its dates as the workbench has them, which was asked for later: a court may have moved a hearing in
 * between, or set another. Those that the overview lists by their ids are known by them, and the others by their names: a
 * case may have several of one name. What the workbench does not know stays.
 */
export const withPresentDates = (
  overview: VeskoraCaseOverview,
  ofCase: ReadonlyArray<WorkbenchItem>,
  today: string
): VeskoraCaseOverview => {
  const { actions, milestone, timeline } = overview
  const dates = ofCase.filter(({ date, kind }) => kind === "event" && date !== null)
  const listed = actions.items.filter((action) => action.kind === "event")
  const idOf = (title: string, startsAt: string) =>
    listed.find((action) => action.title === title && action.startsAt === startsAt)?.eventId
  const unlisted = dates.filter(
    (item) =>
      !item.completed &&
      beginningOfItem(item) >= today &&
      !listed.some(({ eventId }) => eventId === item.eventId) &&
      !timeline.some(({ at, label }) => isAt(label, at)(item))
  )
  /** Undefined for what stands where it did. */
  const moved = (title: string, startsAt: string, id = idOf(title, startsAt)): WorkbenchItem | undefined => {
    const beginning = beginningOf(startsAt)
    if (id === undefined)
      return beginning < today || dates.some(isAt(title, startsAt))
        ? undefined
        : unlisted.find((item) => item.title === title)
    const [known, ...others] = dates.filter(({ eventId }) => eventId === id)
    // Of what recurs, each has the same id.
    const isKnown = known !== undefined && others.length === 0 && !known.completed
    return isKnown && beginningOfItem(known) !== beginning ? known : undefined
  }
  const present = <Dated extends { readonly startsAt: string; readonly title: string }>(
    dated: Dated,
    id?: string
  ): Dated => {
    const item = moved(dated.title, dated.startsAt, id)
    return item === undefined ? dated : { ...dated, title: item.title, startsAt: beginningOfItem(item) }
  }
  const presentAction = (action: VeskoraCaseAction): VeskoraCaseAction => {
    if (action.kind === "event") return present(action, action.eventId)
    if (action.kind === "milestone") return present(action)
    const known = action.kind === "task" && ofCase.find(({ taskId }) => taskId === action.taskId)
    return known ? { ...action, dueOn: known.date } : action
  }

  const movedNode = ({ at, completedAt, kind, label }: Timeline[number]) =>
    kind === "event" && !completedAt ? moved(label, at) : undefined
  // A computer may call its dates otherwise in its overviews. Then none is to stand there twice.
  const areNamesAlike = timeline.every(
    ({ at, completedAt, kind, label }) =>
      kind !== "event" ||
      Boolean(completedAt) ||
      beginningOf(at) < today ||
      idOf(label, at) !== undefined ||
      dates.some(({ title }) => title === label)
  )
  const isNews = ({ eventKind, title }: WorkbenchItem) =>
    timeline.some(({ label }) => label === title) ||
    (areNamesAlike && (eventKind === "hearing" || eventKind === "deadline"))
  // Another of its name may have taken its place.
  const staying = timeline.filter(
    (node) => movedNode(node) === undefined || dates.some(isAt(node.label, node.at))
  )
  const coming = new Set([...timeline.flatMap((node) => movedNode(node) ?? []), ...unlisted.filter(isNews)])
  return {
    ...overview,
    milestone: milestone && present(milestone),
    actions: { ...actions, items: actions.items.map(presentAction) },
    timeline: [...coming]
      .filter((item) => !staying.some(({ at, label }) => isAt(label, at)(item)))
      .map((item) => ({ at: beginningOfItem(item), label: item.title, kind: "event", completedAt: null }))
      .reduce<Timeline>(withNode, staying)
  }
}
