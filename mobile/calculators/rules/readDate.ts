import { type CalendarDate, hasDateForm, isCalendarDate } from "../../theme/time/calendarDate"
import { CalculatorInputError } from "../sceneInput"

/** Checks a date that came from outside; the two messages say that it has no date's form, or names no real day. */
export const readDate = (
  text: string,
  messages: { readonly malformed: string; readonly unreal: string }
): CalendarDate => {
  if (!hasDateForm(text)) throw new CalculatorInputError(messages.malformed)
  if (!isCalendarDate(text)) throw new CalculatorInputError(messages.unreal)
  return text
}
