import { expect, it } from "vitest"
import { eventFixture, itemsOf } from "../../workbench/rules/workbench.testing"
import { isActionTicked, severalDaysOf } from "./caseActions"

const tick = (id: string, completed: boolean, op = "workbench.completeTask") =>
  ({ op, payload: { [op.endsWith("Task") ? "taskId" : "eventId"]: id, completed } }) as never

const task = { kind: "task", taskId: "a" } as never
const event = { kind: "event", eventId: "a" } as never

it.each([
  ["nothing was decided", task, [], false],
  ["it was ticked", task, [tick("a", true)], true],
  ["it was opened again", task, [tick("a", true), tick("a", false)], false],
  ["another was ticked", task, [tick("b", true)], false],
  ["an event of the same id was ticked", task, [tick("a", true, "workbench.completeEvent")], false],
  ["an event was ticked", event, [tick("a", true, "workbench.completeEvent")], true],
  ["it cannot be ticked", { kind: "suggestions" } as never, [tick("a", true)], false]
])("an action counts as done: %s", (_, action, decisions, expected) => {
  expect(isActionTicked(action, decisions)).toBe(expected)
})

it("a hearing of several days is not late on its second", () => {
  const title = "仲裁庭审"
  const items = itemsOf(eventFixture("2026-05-12T09:30", "hearing", { title, endsAt: "2026-05-14T17:00" }))
  const days = severalDaysOf({ title, startsAt: "2026-05-12T09:30:00+08:00" }, items)
  expect(days).toEqual({ date: "2026-05-13", label: "5月12日至14日" })
  expect(severalDaysOf({ title: "调解", startsAt: "2026-05-12" }, items)).toBeNull()
})
