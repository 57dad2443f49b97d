import { expect, it } from "vitest"
import {
  type Entry,
  eventFixture,
  itemsOf,
  taskFixture as task,
  today
} from "../../workbench/rules/workbench.testing"
import { itemsByCase, nextEventForCase, openItemsOfCase, scheduledCases } from "./caseSchedule"

const event = (startsAt: string, kind: string, more: object = {}) =>
  eventFixture(startsAt, kind, { projectId: "case", ...more })

const tomorrow = event("2026-05-14T09:30", "hearing")

it.each<[string, ReadonlyArray<Entry>, string | undefined]>([
  ["today's says its hour", [event("2026-05-13T09:05", "hearing")], "今天 09:05 开庭 orange"],
  ["a whole day has none", [event("2026-05-13", "errand")], "今天 办事 orange"],
  ["what is late comes first", [tomorrow, task("2026-04-01", { title: "补材料" })], "逾期 42 天 补材料 red"],
  [
    "a hearing that nobody ticked long ago hides no other",
    [event("2026-03-05", "hearing"), tomorrow],
    "明天 开庭 orange"
  ],
  ["nor does such a deadline", [event("2026-03-05", "deadline"), tomorrow], "明天 开庭 orange"],
  ["which still waits to be ticked", [event("2026-03-05", "deadline")], "逾期 69 天 期限 red"],
  ["one of last week does", [event("2026-05-06", "meeting"), tomorrow], "逾期 7 天 待核对 red"],
  [
    "a weekly meeting is over with its day",
    [event("2026-05-06", "meeting", { recurring: true }), tomorrow],
    "明天 开庭 orange"
  ],
  [
    "nor does a monthly deadline hide it, which nobody can tick",
    [event("2026-05-06", "deadline", { recurring: true }), tomorrow],
    "明天 开庭 orange"
  ],
  [
    "what lasts for months hides no hearing",
    [event("2026-05-06", "other", { endsAt: "2027-05-06" }), tomorrow],
    "明天 开庭 orange"
  ],
  [
    "and alone it says until when",
    [event("2026-05-06", "other", { endsAt: "2026-11-06T17:00" })],
    "11月6日 其他 gray"
  ],
  ["a meeting keeps its colour", [event("2026-05-25", "meeting")], "5月25日 会见 violet"],
  [
    "a deadline says for what",
    [event("2026-05-17", "deadline", { title: "举证期限届满" })],
    "周日 举证期限 gray"
  ],
  ["what is done or undated does not count", [task("2026-05-14", { status: "done" }), task(null)], undefined]
])("what comes next in a case: %s", (_, entries, expected) => {
  const next = nextEventForCase(itemsOf(...entries), today)
  expect(next ? `${next.label} ${next.shortTitle} ${next.tone}` : undefined).toBe(expected)
})

it.each<[string, Entry, scheduled: boolean, urgent: boolean]>([
  ["a deadline tomorrow", event("2026-05-14", "deadline"), true, true],
  ["a hearing in ten days", event("2026-05-23", "hearing"), true, false],
  ["a hearing in fifteen days", event("2026-05-28", "hearing"), false, false],
  ["an event 31 days ago", event("2026-04-12", "hearing"), false, false],
  ["a to-do 40 days late", task("2026-04-03"), false, true],
  ["a bail that lasts for months", event("2026-05-06", "other", { endsAt: "2026-11-06" }), false, false],
  ["a bail that ends in two days", event("2025-11-06", "other", { endsAt: "2026-05-15T17:00" }), true, true],
  ["a journey of a week", event("2026-05-10", "errand", { endsAt: "2026-05-16T17:00" }), true, true]
])("%s puts its case where it belongs", (_, entry, scheduled, urgent) => {
  const { scheduledKeys, urgentKeys } = scheduledCases(itemsByCase(itemsOf(entry)), today)
  expect([scheduledKeys.has("office:case"), urgentKeys.has("office:case")]).toEqual([scheduled, urgent])
})

it("the page of a case leaves out a hearing that nobody ticked long ago, and keeps a deadline and a to-do without a date", () => {
  const items = itemsOf(
    event("2025-10-25", "hearing"),
    event("2025-10-26", "deadline"),
    event("2026-05-06", "hearing"),
    task(null)
  )
  expect(openItemsOfCase(items, today).map(({ date }) => date)).toEqual(["2025-10-26", "2026-05-06", null])
})
