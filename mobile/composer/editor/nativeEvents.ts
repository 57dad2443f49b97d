export interface TextSelection {
  readonly start: number
  readonly end: number
}

/** The field's text and caret after something that the user did there, numbered by the field. */
export interface ComposerNativeEvent {
  readonly eventCount: number
  readonly value: string
  readonly selection: TextSelection | null
}

/**
 * The user types into the field, and the field's owner answers with the text that it made of that, maybe late. What the
 * field reported is kept, so that an answer is known for what it is: an echo, an old state that must not overwrite newer
 * typing, or a change of the owner's own.
 */
export type PendingEvents = ReadonlyArray<ComposerNativeEvent>

/** The event's number, or null for an event that is older than the last one and must be ignored. */
export const acknowledgeComposerNativeEvent = (lastCount: number, eventCount: number): number | null =>
  Number.isSafeInteger(eventCount) && eventCount >= lastCount ? eventCount : null

const isSame = (a: TextSelection, b: TextSelection) => a.start === b.start && a.end === b.end

/** Which event the owner's text answers. One below `renderedCount` is out of date, and the field ignores it. */
export const resolveComposerControlledEventCount = (
  value: string,
  selection: TextSelection | null,
  renderedCount: number,
  pending: PendingEvents
): number => {
  const ofText = pending.filter((event) => event.value === value)
  const answered = ofText.findLast(
    (event) => selection === null || event.selection === null || isSame(event.selection, selection)
  )
  if (answered !== undefined) return answered.eventCount
  const newest = ofText.at(-1)
  return newest !== undefined && renderedCount > 0
    ? Math.min(newest.eventCount, renderedCount - 1)
    : renderedCount
}

/** Whether the owner only repeats what the field said last. */
export const isComposerNativeEcho = (
  value: string,
  selection: TextSelection | null,
  renderedCount: number,
  pending: PendingEvents
): boolean =>
  pending.some(
    (event) =>
      event.eventCount === renderedCount &&
      event.value === value &&
      (selection === null || (event.selection !== null && isSame(event.selection, selection)))
  )

/** The field is about to take the owner's text: from then on that is its state at this number. */
export const assumeComposerControlledState = (
  pending: PendingEvents,
  eventCount: number,
  value: string
): PendingEvents => [
  { eventCount, value, selection: null },
  ...pending.filter((event) => event.eventCount > eventCount)
]

/** Drops events that the owner has answered. Only the newest of them is kept, because the owner may still repeat it. */
export const pruneAcknowledgedComposerNativeEvents = (
  pending: PendingEvents,
  renderedCount: number
): PendingEvents => {
  const newest = pending.findLast((event) => event.eventCount <= renderedCount)
  return pending.filter((event) => event.eventCount > renderedCount || event === newest)
}
