import type { VeskoraAssistantCard } from "@quarnix/contracts/product/assistantSnapshot"
import { VeskoraWorkbenchEvent, type VeskoraWorkbenchTask } from "@quarnix/contracts/product/workbenchMethods"
import * as Schema from "effect/Schema"
import type { Computer } from "../computer.ts"
import { Refused } from "../refusal.ts"
import { Workbench } from "../workbench/workbench.ts"

/** By the card: what the calendar lost and gained by it. */
const Entered = Schema.Record(
  Schema.String,
  Schema.Struct({ lost: Schema.Array(VeskoraWorkbenchEvent), gained: Schema.Array(VeskoraWorkbenchEvent) })
)

interface Payload {
  readonly op?: string
  readonly title?: string
  readonly dueDate?: string
  readonly from?: { readonly startsAt?: string }
  readonly to?: { readonly startsAt?: string }
  readonly location?: string
}

type Event = VeskoraWorkbenchEvent

const isDated = (startsAt: string | undefined): startsAt is string =>
  startsAt !== undefined && /^\d{4}-\d{2}-\d{2}(?:T\d{2}:\d{2})?$/.test(startsAt)

/** What the card wants of the calendar; nothing, if it is about something else. */
const changeOf = (
  { id, kind, payload, projectId, projectTitle }: VeskoraAssistantCard,
  events: ReadonlyArray<Event>
): (typeof Entered.Type)[string] | null => {
  const { dueDate, from, location, op, title = "日程", to } = (payload ?? {}) as Payload
  const gain = (eventKind: string, startsAt: string | undefined): ReadonlyArray<Event> => {
    if (!isDated(startsAt)) throw new Refused("这张卡片没有写明日期，请到电脑上确认。")
    const eventId = `steward-${id}`
    return [
      {
        key: eventId,
        eventId,
        title,
        kind: eventKind,
        startsAt,
        allDay: startsAt.length === 10,
        ...(projectId != null && { projectId }),
        ...(projectTitle != null && { projectTitle }),
        ...(location !== undefined && { location })
      }
    ]
  }
  if (kind === "deadline_add") return { lost: [], gained: gain("deadline", dueDate) }
  if (kind !== "schedule_change") return null
  const lost = events.filter(
    (event) => event.startsAt === from?.startsAt && (event.projectId ?? null) === (projectId ?? null)
  )
  switch (op) {
    case "create":
      return { lost: [], gained: gain("other", to?.startsAt) }
    case "reschedule":
      return { lost, gained: gain(lost[0]?.kind ?? "hearing", to?.startsAt) }
    case "cancel":
      return { lost, gained: [] }
    default:
      throw new Refused("这种改动要在电脑上确认。")
  }
}

type DatesComputer = Pick<Computer, "documents" | "orchestration">

const exchange = (
  computer: DatesComputer,
  taken: ReadonlyArray<Event>,
  given: ReadonlyArray<Event>
): void => {
  const workbench = new Workbench(computer)
  const { events, tasks } = workbench.snapshot()
  const isTaken = ({ eventId }: Event) => taken.some((event) => event.eventId === eventId)
  workbench.write([...events.filter((event) => !isTaken(event)), ...given], tasks)
}

const enteredOn = ({ documents }: DatesComputer) =>
  documents.readOr("steward-entered", Entered, (): typeof Entered.Type => ({}))

/** Writes the to-dos anew, with what the card has added, or without it. */
const writeToDos = (
  computer: DatesComputer,
  cardId: string,
  added?: Omit<VeskoraWorkbenchTask, "taskId">
) => {
  const workbench = new Workbench(computer)
  const { events, tasks } = workbench.snapshot()
  const taskId = `steward-${cardId}`
  const others = tasks.filter((task) => task.taskId !== taskId)
  workbench.write(events, added === undefined ? others : [...others, { taskId, ...added }])
}

/** Does in the calendar and among the to-dos what the lawyer has allowed. */
export const enterDates = (computer: DatesComputer, card: VeskoraAssistantCard): void => {
  if (card.kind === "evidence_gap") {
    const title = card.headline.map(({ text }) => text).join("")
    const ofCase = { projectId: card.projectId ?? "", projectTitle: card.projectTitle ?? null }
    return writeToDos(computer, card.id, { ...ofCase, title, dueOn: null, status: "open" })
  }
  const change = changeOf(card, new Workbench(computer).snapshot().events)
  if (change === null) return
  exchange(computer, change.lost, change.gained)
  computer.documents.write("steward-entered", Entered, { ...enteredOn(computer), [card.id]: change })
}

/** Leaves the calendar and the to-dos as they were before the card. */
export const withdrawDates = (computer: DatesComputer, cardId: string): void => {
  writeToDos(computer, cardId)
  const { [cardId]: change, ...others } = enteredOn(computer)
  if (change === undefined) return
  exchange(computer, change.gained, change.lost)
  computer.documents.write("steward-entered", Entered, others)
}
