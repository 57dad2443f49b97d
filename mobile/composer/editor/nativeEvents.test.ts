import { expect, it } from "vitest"
import {
  acknowledgeComposerNativeEvent,
  assumeComposerControlledState,
  isComposerNativeEcho,
  type PendingEvents,
  pruneAcknowledgedComposerNativeEvents,
  resolveComposerControlledEventCount
} from "./nativeEvents"

const event = (eventCount: number, value: string) => ({
  eventCount,
  value,
  selection: { start: value.length, end: value.length }
})

const TYPED: PendingEvents = [event(1, "案"), event(2, "案件"), event(3, "案件号")]

it.each([
  ["repeats the newest", "案件号", 3, true],
  ["is two letters behind", "案", 1, false],
  ["says something of its own", "", 3, false]
])("an owner that %s", (_, value, answers, isEcho) => {
  expect(resolveComposerControlledEventCount(value, null, 3, TYPED)).toBe(answers)
  expect(isComposerNativeEcho(value, null, 3, TYPED)).toBe(isEcho)
})

it("never moves the caret by a selection alone", () => {
  expect(resolveComposerControlledEventCount("案件号", { start: 0, end: 0 }, 3, TYPED)).toBe(2)
})

it("may go back to an older text once it has caught up, and typing after its own text outdates that", () => {
  const caughtUp = pruneAcknowledgedComposerNativeEvents(TYPED, 3)
  expect(resolveComposerControlledEventCount("案", null, 3, caughtUp)).toBe(3)
  const taken = [...assumeComposerControlledState(caughtUp, 3, "案"), event(4, "案卷")]
  expect(resolveComposerControlledEventCount("案", null, 4, taken)).toBe(3)
})

it("takes events in order or not at all", () => {
  expect([3, 4, 2, 2.5, Number.NaN].map((count) => acknowledgeComposerNativeEvent(3, count))).toEqual([
    3,
    4,
    null,
    null,
    null
  ])
})
