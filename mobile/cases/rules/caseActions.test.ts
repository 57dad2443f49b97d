import { expect, it } from "vitest"
import { eventFixture, itemsOf, taskFixture, today } from "../../workbench/rules/workbench.testing"
import { addedActions, caseActionItem, isActionTicked, openActions, severalDaysOf } from "./caseActions"
import { buildCaseStatCells } from "./caseStats"
import { buildTimelineNodes } from "./caseTimeline"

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

it("what was added stands there until its computer has made it", () => {
  const payload = { projectId: "case", title: "补交鉴定申请", dueOn: today }
  const added = [{ id: "new", op: "workbench.createTask", payload }] as never
  const shown = (taskId: string) => addedActions(added, itemsOf(taskFixture(today, { ...payload, taskId })))
  expect([shown("new"), shown("made")]).toMatchObject([[{ taskId: "new", dueOn: today }], []])
})

it("a hearing of several days is not late on its second", () => {
  const title = "仲裁庭审"
  const items = itemsOf(eventFixture("2026-05-12T09:30", "hearing", { title, endsAt: "2026-05-14T17:00" }))
  const days = severalDaysOf({ title, startsAt: "2026-05-12T09:30:00+08:00" }, items)
  expect(days).toEqual({ date: "2026-05-13", label: "5月12日至14日" })
  expect(severalDaysOf({ title: "调解", startsAt: "2026-05-12" }, items)).toBeNull()
  const timeline = [
    { at: "2026-05-12T09:30", kind: "event", label: title, completedAt: null },
    { at: "2026-05-20", kind: "event", label: "调解", completedAt: null }
  ]
  const [node] = buildTimelineNodes({ milestone: null, timeline }, today, items)
  expect(node).toMatchObject({ variant: "upcoming", subtitle: "5月12日至14日" })
  const [next] = buildCaseStatCells({ amountInDisputeCents: null, timeline }, today, items)
  expect(next).toMatchObject({ label: title, value: "今天" })
})

it("lists no date for ever that nobody can tick, and shows no box for one that is still listed", () => {
  const dates = [
    eventFixture("2026-04-12", "deadline", { title: "long ago", readOnly: true }),
    eventFixture("2026-04-13", "deadline", { title: "lately", readOnly: true }),
    eventFixture("2025-04-13", "deadline", { title: "to be ticked" })
  ]
  const ofCase = itemsOf(...dates)
  const actions = [...dates, eventFixture("2025-01-01", "deadline", { title: "unknown" })].map(
    ({ eventId, startsAt, title }) =>
      ({ kind: "event", key: title, eventId: eventId!, startsAt, title, overdueDays: 0 }) as const
  )
  const given = { environmentId: ofCase[0]!.environmentId, online: true, checkable: true, completed: false }
  const shown = openActions(actions, [], ofCase, today).flatMap((action) =>
    action.kind === "event" ? [caseActionItem(action, { ...given, today, ofCase })] : []
  )
  expect(shown.map(({ checkable, showCheckbox, title }) => [title, showCheckbox, checkable])).toEqual([
    ["lately", false, false],
    ["to be ticked", true, true],
    ["unknown", true, true]
  ])
})
