import * as Schema from "effect/Schema"
import { type CalendarDate, addDays, localDateKey } from "../../theme/time/calendarDate"

// The forms of both sheets. What is typed there is kept until it is sent.

const Day = Schema.String.check(Schema.isPattern(/^\d{4}-\d{2}-\d{2}$/))
const Time = Schema.String.check(Schema.isPattern(/^\d{2}:\d{2}$/))

/** The case in which something is filed. */
const ChosenCase = Schema.Struct({
  environmentId: Schema.String,
  projectId: Schema.String,
  title: Schema.String,
  /** One character that shows what kind of case it is. */
  badge: Schema.NullOr(Schema.String)
})
export type ChosenCase = typeof ChosenCase.Type

/** The kinds of events, in the order in which the form offers them. */
export const EVENT_KINDS = [
  { value: "hearing", label: "开庭" },
  { value: "deadline", label: "期限" },
  { value: "meeting", label: "会议" },
  { value: "errand", label: "事务" },
  { value: "other", label: "其他" }
] as const

/** The day on which something was last typed or chosen. */
const LastTouch = Schema.optionalKey(Day)

const EventForm = Schema.Struct({
  touchedOn: LastTouch,
  text: Schema.String,
  kind: Schema.Literals(EVENT_KINDS.map(({ value }) => value)),
  /** Null until the lawyer chooses a time. Until then, the form shows the next full hour. */
  when: Schema.NullOr(Schema.Struct({ date: Day, time: Time })),
  allDay: Schema.Boolean,
  place: Schema.String,
  /** The chosen case, or null for "no case". Absent until the lawyer has chosen. */
  picked: Schema.optionalKey(Schema.NullOr(ChosenCase))
})
type EventForm = typeof EventForm.Type

export const isEventForm = Schema.is(EventForm)

export const NEW_EVENT: EventForm = { text: "", kind: "other", when: null, allDay: false, place: "" }

/** How long after midnight a form still belongs to the day before, because some lawyers work late. */
const NIGHT_ENDS_AFTER_MS = 4 * 3_600_000

/**
 * The form as it is shown now. One that was left on an earlier day without a title is empty again: the next date may be
 * another client's, and would get the case, the day and the place of that one.
 */
const formNow =
  <Form extends Pick<EventForm, "text" | "touchedOn">>(empty: Form) =>
  (now: number, form: Form): Form => {
    const isOfToday = [now, now - NIGHT_ENDS_AFTER_MS].some(
      (time) => localDateKey(new Date(time)) === form.touchedOn
    )
    return form.text === "" && !isOfToday ? empty : form
  }

export const eventFormAt = formNow(NEW_EVENT)

const TodoForm = Schema.Struct({
  touchedOn: LastTouch,
  text: Schema.String,
  dueOn: Schema.NullOr(Day),
  /** True if the date was chosen in the calendar, which stays open then. */
  isFromCalendar: Schema.Boolean,
  picked: Schema.optionalKey(Schema.NullOr(ChosenCase))
})
type TodoForm = typeof TodoForm.Type

export const isTodoForm = Schema.is(TodoForm)

export const NEW_TODO: TodoForm = { text: "", dueOn: null, isFromCalendar: false }

export const todoFormAt = formNow(NEW_TODO)

type TodoDue = "today" | "tomorrow" | "pick" | "none"

/** What was due tomorrow is due today once a night has passed over the form. */
export const todoDue = (
  { dueOn, isFromCalendar }: Pick<TodoForm, "dueOn" | "isFromCalendar">,
  today: CalendarDate
): TodoDue => {
  if (dueOn === null) return "none"
  if (isFromCalendar) return "pick"
  return dueOn === today ? "today" : dueOn === addDays(today, 1) ? "tomorrow" : "pick"
}

/** The form with another due date. The calendar starts with the previous date. */
export const withTodoDue = (form: TodoForm, due: TodoDue, today: CalendarDate): TodoForm => ({
  ...form,
  dueOn: { today, tomorrow: addDays(today, 1), pick: form.dueOn ?? today, none: null }[due],
  isFromCalendar: due === "pick",
  touchedOn: today
})
