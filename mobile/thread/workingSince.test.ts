import { expect, it } from "vitest"
import { nextWorking, type Working } from "./workingSince"

/** The phone's clock is three hours ahead. */
const NOW = Date.parse("2026-03-01T11:00:00.000Z")
const BEGUN = "2026-03-01T08:00:00.000Z"
const resting = (isLive: boolean): Working =>
  nextWorking(null, { startedAt: null, heardAt: null, isLive }, NOW)

it.each([
  ["begins before the user's eyes", resting(true), true, "2026-03-01T11:00:00.000Z"],
  ["was under way when the conversation was opened", null, true, BEGUN],
  ["began while the phone was not connected", resting(false), true, BEGUN],
  ["is only known from before", resting(true), false, BEGUN]
])("work that %s", (_, before, isLive, since) => {
  const begun = nextWorking(before, { startedAt: BEGUN, heardAt: BEGUN, isLive }, NOW)
  expect(begun.since).toBe(since)
  expect(nextWorking(begun, { startedAt: BEGUN, heardAt: BEGUN, isLive }, NOW + 5000).since).toBe(since)
})

it("of work that was under way, the next that happens on the computer shows how long it has taken", () => {
  const hears = (before: Working | null, heardAt: string, now: string) =>
    nextWorking(before, { startedAt: BEGUN, heardAt, isLive: true }, Date.parse(now))
  const opened = hears(null, BEGUN, "2026-03-01T11:10:00.000Z")
  const told = hears(opened, "2026-03-01T08:10:05.000Z", "2026-03-01T11:10:07.000Z")
  expect(told.since).toBe("2026-03-01T11:00:02.000Z")
  expect(hears(told, "2026-03-01T08:10:09.000Z", "2026-03-01T11:10:09.000Z").since).toBe(
    "2026-03-01T11:00:00.000Z"
  )
})

it("of two clocks that agree, the computer's tells it exactly", () => {
  const opened = nextWorking(null, { startedAt: BEGUN, heardAt: BEGUN, isLive: true }, Date.parse(BEGUN))
  const news = { startedAt: BEGUN, heardAt: "2026-03-01T08:10:00.000Z", isLive: true }
  expect(nextWorking(opened, news, Date.parse("2026-03-01T08:10:02.000Z")).since).toBe(BEGUN)
})
