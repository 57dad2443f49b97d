import { addDays, type CalendarDate, formatDateDisplay } from "../../theme/time/calendarDate"
import { CASE_KEY, type PracticePrompt } from "./practicePrompts"

/** The values of a template's blanks, by the blank's name. */
export type SlotValues = ReadonlyMap<string, string>

/** Fills in the blanks of a template. A blank without a value keeps its brackets. */
export const fillPracticeTemplate = (template: string, values: SlotValues): string =>
  // A function, because `replace` would interpret "$" in a case's name.
  template.replace(/\[([^\]]+)\]/g, (slot, key: string) => values.get(key)?.trim() || slot)

const caseOr = (key: string, caseTitle: string | null, otherwise: string): string =>
  (key === CASE_KEY && caseTitle?.trim()) || otherwise

/** What stands in the fields of a template that is opened. */
export const openedSlotValues = ({ slots }: PracticePrompt, caseTitle: string | null): SlotValues =>
  new Map(slots.map(({ defaultValue, key }) => [key, caseOr(key, caseTitle, defaultValue)]))

/** These words are sent as dates: the message may wait for its computer past midnight. */
const SPOKEN_DAYS = ["今天", "昨天", "前天"]

const dayOf = (value: string, today: CalendarDate): string => {
  const ago = SPOKEN_DAYS.indexOf(value)
  return ago < 0 ? value : formatDateDisplay(addDays(today, -ago))
}

/** The values that are sent for the fields. An empty field gets its proposed value. */
export const resolveSlotValues = (
  { slots }: PracticePrompt,
  written: SlotValues,
  caseTitle: string | null,
  today: CalendarDate
): SlotValues =>
  new Map(
    slots.map(({ defaultValue, key }) => [
      key,
      dayOf(written.get(key)?.trim() || caseOr(key, caseTitle, defaultValue), today)
    ])
  )
