import { expect, it } from "vitest"
import { nextWorking, type Working } from "./workingSince"

/** The phone's clock is three hours ahead. */
const NOW = Date.parse("2026-03-01T11:00:00.000Z")
const BEGUN = "2026-03-01T08:00:00.000Z"
const resting = (isLive: boolean): Working => ({ startedAt: null, since: null, isLive })

it.each([
  ["begins before the user's eyes", resting(true), true, "2026-03-01T11:00:00.000Z"],
  ["was under way when the conversation was opened", null, true, BEGUN],
  ["began while the phone was not connected", resting(false), true, BEGUN],
  ["is only known from before", resting(true), false, BEGUN],
  [
    "goes on",
    { startedAt: BEGUN, since: "2026-03-01T10:59:00.000Z", isLive: true },
    true,
    "2026-03-01T10:59:00.000Z"
  ]
])("work that %s", (_, before, isLive, since) => {
  expect(nextWorking(before, { startedAt: BEGUN, isLive }, NOW)).toEqual({ startedAt: BEGUN, since, isLive })
})
