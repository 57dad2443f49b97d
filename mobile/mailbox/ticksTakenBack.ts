import type { Decision } from "./decision"
import { type ListedDates, tickedIdOf } from "./records/listedDates"
import { datesOf } from "./records/workbenchAnswers"

/** The dates and to-dos that the lawyer has ticked since the start, as they were listed before. */
const tickedItems = new Map<string, ListedDates>()

const keyOf = (tick: Decision) => `${tick.environmentId} ${tickedIdOf(tick)}`

/** Whether both tick the same date or to-do, or open it again. The later one counts. */
export const areOfOneItem = (one: Decision, other: Decision): boolean =>
  tickedIdOf(one) !== null && keyOf(one) === keyOf(other)

/**
 * The ticked date or to-do as its computer listed it last. Some computers no longer list what is done, and the lawyer may take
 * the tick back.
 */
export const listedBefore = (decision: Decision): ListedDates | undefined => tickedItems.get(keyOf(decision))

/** Call this before the computer is asked. Afterwards, the computer may no longer list the date or to-do. */
export const keepListed = (decision: Decision) => {
  const ticked = tickedIdOf(decision)
  if (ticked === null) return
  const { events, tasks } = datesOf(decision.environmentId)
  const listed = {
    events: events.filter(({ eventId }) => eventId === ticked),
    tasks: tasks.filter(({ taskId }) => taskId === ticked)
  }
  if (listed.events.length + listed.tasks.length > 0) tickedItems.set(keyOf(decision), listed)
}
