import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { eventItem, taskItem, type WorkbenchItem } from "../../workbench/rules/workbenchItems"
import { itemsByCase, nextEventForCase, scheduledCases } from "./caseSchedule"

const TODAY = "2026-03-10"

const source = {
  environmentId: EnvironmentId.make("office"),
  label: "书房",
  online: true,
  offlineWriteSupported: false,
  snapshot: null,
  toBeMade: new Set<string>(),
  fetchedAt: null
}

const event = (title: string, kind: string, startsAt: string, given: object = {}): WorkbenchItem =>
  eventItem(source, { key: title, eventId: title, title, kind, projectId: "p", startsAt, ...given }, TODAY)!

const task = (title: string, dueOn: string | null, status = "open"): WorkbenchItem =>
  taskItem(source, { taskId: title, projectId: "p", title, dueOn, status }, TODAY)

const hearing = event("开庭", "hearing", "2026-03-11T09:30")

it.each<[string, ReadonlyArray<WorkbenchItem>, string | undefined]>([
  ["today's says its hour", [event("甲", "hearing", "2026-03-10T09:05")], "今天 09:05 开庭 orange"],
  ["a whole day has none", [event("甲", "errand", "2026-03-10")], "今天 办事 orange"],
  ["what is late comes first", [hearing, task("补材料", "2026-02-01")], "逾期 37 天 补材料 red"],
  [
    "a hearing that nobody ticked long ago hides no other",
    [event("甲", "hearing", "2026-01-05"), hearing],
    "明天 开庭 orange"
  ],
  ["one of last week does", [event("甲", "meeting", "2026-03-03"), hearing], "逾期 7 天 待核对 red"],
  ["a meeting keeps its colour", [event("甲", "meeting", "2026-03-20")], "3月20日 会见 violet"],
  ["a deadline says for what", [event("举证期限届满", "deadline", "2026-03-14")], "周六 举证期限 gray"],
  ["what is done or undated does not count", [task("甲", "2026-03-11", "done"), task("乙", null)], undefined]
])("what comes next in a case: %s", (_, items, expected) => {
  const next = nextEventForCase(items, TODAY)
  expect(next ? `${next.label} ${next.shortTitle} ${next.tone}` : undefined).toBe(expected)
})

it.each<[string, WorkbenchItem, scheduled: boolean, urgent: boolean]>([
  ["a deadline tomorrow", event("甲", "deadline", "2026-03-11"), true, true],
  ["a hearing in ten days", event("甲", "hearing", "2026-03-20"), true, false],
  ["a hearing in fifteen days", event("甲", "hearing", "2026-03-25"), false, false],
  ["an event 31 days ago", event("甲", "hearing", "2026-02-07"), false, false],
  ["a to-do 40 days late", task("甲", "2026-01-29"), false, true]
])("%s puts its case where it belongs", (_, item, scheduled, urgent) => {
  const { scheduledKeys, urgentKeys } = scheduledCases(itemsByCase([item]), TODAY)
  expect([scheduledKeys.has("office:p"), urgentKeys.has("office:p")]).toEqual([scheduled, urgent])
})
