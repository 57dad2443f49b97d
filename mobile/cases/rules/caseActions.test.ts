import { expect, it } from "vitest"
import { eventFixture, itemsOf, taskFixture, today } from "../../workbench/rules/workbench.testing"
import {
  addedActions,
  caseActionItem,
  isActionTicked,
  isLackedBy,
  openActions,
  presentTimeline,
  severalDaysOf
} from "./caseActions"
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
  expect(isActionTicked(action, decisions, [])).toBe(expected)
})

it("what was added stands in its case until the overview has it, and as the workbench has it by now", () => {
  const toDo = { projectId: "case", title: "补交鉴定申请", dueOn: today }
  const hearing = { projectId: "case", title: "开庭", date: today, time: "09:30" }
  const decisions = [
    { op: "workbench.createTask", payload: toDo },
    { op: "workbench.createTask", payload: { ...toDo, projectId: "other", title: "寄材料" } },
    { op: "workbench.createEvent", payload: hearing }
  ] as never
  const present = [taskFixture(today, toDo), eventFixture(`${today}T09:30`, "hearing", hearing)]
  const beside = (items: ReadonlyArray<object>, ofCase = present) => {
    const known = itemsOf(...ofCase, taskFixture(today, { title: "寄材料" }))
    return addedActions(decisions, { projectId: "case", actions: { items } } as never, known).map((added) =>
      added.kind === "task" ? added.dueOn : added.startsAt
    )
  }
  const another = { kind: "milestone", title: "开庭", startsAt: `${today} 14:30` }
  expect(beside([another, { kind: "task", title: toDo.title, dueOn: null }])).toEqual([
    today,
    `${today}T09:30`
  ])
  const made = { ...another, startsAt: `${today} 09:30` }
  expect(beside([made, { kind: "task", title: toDo.title, dueOn: today }])).toEqual([])
  const done = taskFixture(today, { ...toDo, status: "done" })
  expect(beside([], [done, eventFixture("2026-05-20", "hearing", hearing)])).toEqual(["2026-05-20"])
})

it("what only this phone knows after a new start is missing in an overview that is later than the dates, too", () => {
  const decidedAt = `${today}T08:00:00Z`
  const added = { id: "added", op: "workbench.createTask", decidedAt, doneAt: 0 } as never
  const overview = { askedAt: 0, fetchedAt: `${today}T08:01:00Z` }
  expect(isLackedBy(overview, added, itemsOf(taskFixture(today, { taskId: "added" })))).toBe(true)
  expect(isLackedBy(overview, added, itemsOf(taskFixture(today, { taskId: "listed" })))).toBe(false)
})

it("what was ticked and opened again is back in its case, though the overview has it as done", () => {
  const [toDo, hearing] = [taskFixture(today), eventFixture(`${today}T09:30`, "hearing")]
  const at = { at: hearing.startsAt, label: hearing.title, kind: "event", completedAt: today }
  const overview = { projectId: "case", actions: { total: 0, items: [] }, timeline: [at] }
  const decisions = [
    tick(toDo.taskId, true),
    tick(toDo.taskId, false),
    tick(hearing.eventId!, false, "workbench.completeEvent")
  ]
  const ofCase = itemsOf(toDo, hearing, taskFixture("2026-05-20"))
  expect(addedActions(decisions, overview, ofCase)).toMatchObject([
    { taskId: toDo.taskId },
    { eventId: hearing.eventId }
  ])
  expect(presentTimeline(overview, decisions, ofCase)).toEqual([{ ...at, completedAt: null }])
  // The overview may list it again, with another day.
  const listed = { ...addedActions(decisions, overview, itemsOf(toDo))[0]!, dueOn: null } as const
  const actions = { total: 1, items: [listed] } as never
  expect(addedActions(decisions, { ...overview, actions }, itemsOf(toDo))).toEqual([])
})

it("a hearing that was ticked, and one that was added, stand everywhere while the computer sleeps", () => {
  const held = eventFixture("2026-05-12T09:30", "hearing", { title: "一审开庭" })
  const { startsAt, title } = held
  const overview = {
    projectId: "case",
    amountInDisputeCents: 100_00,
    milestone: null,
    actions: { total: 1, items: [{ kind: "milestone", key: "next", title, startsAt, daysLeft: 3 }] },
    timeline: [
      { at: "2026-05-09", kind: "now", label: "今天", completedAt: null },
      { at: startsAt, kind: "event", label: title, completedAt: null },
      { at: "2026-06-20", kind: "event", label: "宣判", completedAt: null }
    ]
  } as const
  const added = { projectId: "case", title: "调解", date: "2026-05-14", time: "09:00" }
  const decisions = [
    tick(held.eventId!, true, "workbench.completeEvent"),
    { id: "1", op: "workbench.createEvent", payload: added } as never
  ]
  const mediation = eventFixture("2026-05-14T09:00", "other", { title: "调解" })
  expect(openActions(overview.actions.items, [], itemsOf(held, mediation), today)).toHaveLength(1)
  const ofCase = itemsOf({ ...held, completedAt: "pending" }, mediation)
  expect(openActions(overview.actions.items, decisions, ofCase, today)).toEqual([])
  const timeline = presentTimeline(overview, decisions, ofCase)
  expect(timeline.map(({ completedAt, label }) => [label, completedAt])).toEqual([
    ["今天", null],
    [title, "pending"],
    ["调解", null],
    ["宣判", null]
  ])
  expect(buildCaseStatCells({ ...overview, timeline }, today).map(({ label }) => label)).toEqual([
    "标的",
    "调解",
    "宣判"
  ])
})

it("once the morning's hearing is ticked, the one of the afternoon is still to come", () => {
  const [morning, afternoon] = ["09:30", "14:00"].map((time) =>
    eventFixture(`${today}T${time}`, "hearing", { key: time, eventId: time, title: "开庭" })
  )
  const timeline = [morning!, afternoon!].map(({ startsAt, title }) => ({
    at: startsAt,
    kind: "event",
    label: title,
    completedAt: null
  }))
  const ticked = (id: string, nodes = timeline, known = [morning!, afternoon!]) =>
    presentTimeline(
      { projectId: "case", actions: { total: 0, items: [] }, timeline: nodes },
      [tick(id, true, "workbench.completeEvent")],
      itemsOf(...known.map((each) => (each.eventId === id ? { ...each, completedAt: "pending" } : each)))
    ).map(({ completedAt }) => completedAt)
  expect([ticked("09:30"), ticked("14:00")]).toEqual([
    ["pending", null],
    [null, "pending"]
  ])
  // The workbench may know of another hour by now.
  const later = { ...afternoon!, startsAt: `${today}T15:00` }
  expect(ticked("14:00", timeline.slice(1), [later])).toEqual(["pending"])
})

it("what was ticked here, and changed at the computer since, stands as it is there", () => {
  const toDo = taskFixture(today)
  const hearing = eventFixture(`${today}T09:30`, "hearing", { completedAt: "then" })
  const { eventId, startsAt, title } = hearing
  const listed = { kind: "task", key: "a", taskId: toDo.taskId, title: toDo.title, dueOn: today } as never
  const overview = {
    projectId: "case",
    actions: { total: 1, items: [listed] },
    timeline: [{ at: startsAt, label: title, kind: "event", completedAt: "then" }]
  }
  const decisions = [tick(toDo.taskId, true), tick(eventId!, false, "workbench.completeEvent")]
  const ofCase = itemsOf(toDo, hearing)
  expect(openActions(overview.actions.items, decisions, ofCase, today)).toEqual([listed])
  expect(presentTimeline(overview, decisions, ofCase)).toEqual(overview.timeline)
})

it("a hearing that was opened again does not stand there twice if a court has moved it", () => {
  const hearing = eventFixture(`${today}T09:30`, "hearing")
  const { eventId, title } = hearing
  const startsAt = "2026-05-20T09:30"
  const actions = { total: 1, items: [{ kind: "event", key: "a", eventId, title, startsAt } as never] }
  const timeline = [{ at: startsAt, label: title, kind: "event", completedAt: null }]
  const overview = { projectId: "case", actions, timeline }
  const decisions = [true, false].map((isDone) => tick(eventId!, isDone, "workbench.completeEvent"))
  expect(addedActions(decisions, overview, itemsOf(hearing))).toEqual([])
  expect(presentTimeline(overview, decisions, itemsOf(hearing))).toEqual(timeline)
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

it("a bail and a seizure that last for months hide no hearing among the figures of a case", () => {
  const lasting = ["取保候审", "查封"].map((title) =>
    eventFixture("2026-04-01", "other", { title, endsAt: "2027-04-01" })
  )
  const timeline = [...lasting, eventFixture("2026-05-14T09:30", "hearing", { title: "开庭" })].map(
    ({ startsAt, title }) => ({ at: startsAt, kind: "event", label: title, completedAt: null })
  )
  const cells = buildCaseStatCells({ amountInDisputeCents: 100_00, timeline }, today, itemsOf(...lasting))
  expect(cells.map(({ label, value }) => label + value)).toEqual(["标的100", "开庭明天"])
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
