import { type CalendarDate, hasDateForm, isCalendarDate } from "../../theme/time/calendarDate"
import { CalculatorInputError } from "../sceneInput"

/** Checks a date from outside. Throws `malformed` for "2026-2-3", and `unreal` for "2026-02-30". */
export const readDate = (
  text: string,
  messages: { readonly malformed: string; readonly unreal: string }
): CalendarDate => {
  if (!hasDateForm(text)) throw new CalculatorInputError(messages.malformed)
  if (!isCalendarDate(text)) throw new CalculatorInputError(messages.unreal)
  return text
}
