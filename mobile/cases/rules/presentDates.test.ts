import { expect, it } from "vitest"
import { eventFixture, itemsOf, taskFixture, today } from "../../workbench/rules/workbench.testing"
import { hasOtherDates, withPresentDates } from "./presentDates"

const hearing = (startsAt: string, title = "开庭") =>
  eventFixture(startsAt, "hearing", { key: startsAt, title })

const node = (at: string, label = "开庭") => ({ at, label, kind: "event", completedAt: null })

const BEFORE = "2026-05-20T09:30"

it.each([
  ["stands where it did", [hearing(BEFORE)], BEFORE, [BEFORE]],
  ["was moved", [hearing("2026-05-18T14:00")], "2026-05-18T14:00", ["2026-05-18T14:00"]],
  [
    "was moved to an hour of its day",
    [hearing("2026-05-20T14:00")],
    "2026-05-20T14:00",
    ["2026-05-20T14:00"]
  ],
  [
    "is followed by one that is new",
    [hearing(BEFORE), hearing("2026-07-01")],
    BEFORE,
    [BEFORE, "2026-07-01"]
  ],
  [
    "comes after one that is new",
    [hearing("2026-05-14", "质证"), hearing(BEFORE)],
    BEFORE,
    ["2026-05-14", BEFORE]
  ],
  ["has another name there", [hearing(BEFORE, "一审开庭")], BEFORE, [BEFORE]],
  [
    "was called off, and another was set",
    [hearing("2026-05-18", "证据交换")],
    BEFORE,
    ["2026-05-18", BEFORE]
  ],
  ["is not known", [], BEFORE, [BEFORE]]
])("a hearing of an older overview %s", (_, known, next, ahead) => {
  const date = { title: "开庭", startsAt: BEFORE }
  const held = "2026-05-02"
  const overview = {
    milestone: date,
    actions: { items: [{ kind: "milestone", ...date }, { kind: "readFailures" }] },
    timeline: [node(held), { ...node(today, "今天"), kind: "now" }, node(BEFORE)]
  }
  const present = withPresentDates(overview as never, itemsOf(...known), today)
  expect(present.milestone).toMatchObject({ startsAt: next })
  expect(present.actions.items[0]).toMatchObject({ startsAt: next })
  expect(present.timeline.map(({ at }) => at)).toEqual([held, today, ...ahead])
})

const JUNE = "2026-06-10"
const JULY = "2026-07-01"

it.each([
  ["both were moved", ["2026-05-27", "2026-06-17"], "2026-05-27", "2026-06-17"],
  ["the later one was moved to before the other", [BEFORE, "2026-05-14"], BEFORE, "2026-05-14"],
  ["the later one was moved to where the other was", [JULY, BEFORE], BEFORE, BEFORE],
  ["the later one is not known", ["2026-05-27"], "2026-05-27", JUNE]
])("of two hearings of one name, %s", (_, [first, second], next, later) => {
  const known = [first, second].flatMap((at, index) =>
    at === undefined ? [] : [{ ...hearing(at), key: `${index}`, eventId: `${index}` }]
  )
  const overview = {
    milestone: null,
    actions: {
      items: [
        { kind: "milestone", title: "开庭", startsAt: BEFORE },
        { kind: "event", eventId: "1", title: "开庭", startsAt: JUNE }
      ]
    },
    timeline: [node(BEFORE), node(JUNE)]
  }
  const { actions, timeline } = withPresentDates(overview as never, itemsOf(...known), today)
  expect(actions.items).toMatchObject([{ startsAt: next }, { startsAt: later }])
  expect(timeline.map(({ at }) => at)).toEqual([first, second ?? JUNE].toSorted())
})

it.each([
  [
    "was moved and is ticked",
    {},
    [{ ...hearing("2026-05-14"), completedAt: "then" }],
    [],
    ["2026-05-14 done"]
  ],
  [
    "was moved to a day that is over by now",
    { today: "2026-05-11" },
    [hearing("2026-05-12")],
    ["2026-05-12"],
    ["2026-05-12"]
  ],
  [
    "was moved, and another of its name is over by now",
    { today: "2026-05-11" },
    [{ ...hearing("2026-05-12"), completedAt: "then" }, hearing(JUNE)],
    [JUNE],
    [JUNE]
  ],
  [
    "had been ticked by mistake",
    { timeline: [{ ...node(BEFORE), completedAt: "then" }] },
    [hearing(BEFORE)],
    [BEFORE],
    [BEFORE]
  ],
  ["is ticked where it stood", {}, [{ ...hearing(BEFORE), completedAt: "then" }], [], [`${BEFORE} done`]],
  [
    "was entered twice, and one of them is ticked",
    { timeline: [{ ...node(BEFORE), completedAt: "then" }, node(BEFORE)] },
    [hearing(BEFORE), { ...hearing(BEFORE), key: "again", completedAt: "then" }],
    [BEFORE],
    [`${BEFORE} done`, BEFORE]
  ],
  [
    "has another name there, and the one after it does not",
    { timeline: [node(BEFORE), node(JUNE)] },
    [hearing(BEFORE, "一审开庭"), hearing(JUNE)],
    [BEFORE],
    [BEFORE, JUNE]
  ]
])("the next hearing of an older overview %s", (_, more, known, actions, nodes) => {
  const next = { kind: "milestone", title: "开庭", startsAt: BEFORE }
  const overview = {
    milestone: null,
    actions: { total: 3, items: [next] },
    timeline: [node(BEFORE)],
    ...more
  }
  const present = withPresentDates(overview as never, itemsOf(...known), today)
  expect(present.actions.items.map((action) => "startsAt" in action && action.startsAt)).toEqual(actions)
  // The computer did not send two of the actions.
  expect(present.actions.total - present.actions.items.length).toBe(2)
  expect(present.timeline.map(({ at, completedAt }) => (completedAt ? `${at} done` : at))).toEqual(nodes)
})

it("a hearing that was moved stands below today, and not above what was done before its day", () => {
  const done = { ...node(JUNE, "举证期限"), completedAt: "then" }
  const now = { ...node(today, "今天"), kind: "now" }
  const overview = { milestone: null, actions: { total: 0, items: [] }, timeline: [done, now, node(JULY)] }
  const { timeline } = withPresentDates(overview as never, itemsOf(hearing(BEFORE)), today)
  expect(timeline.map(({ at }) => at)).toEqual([JUNE, today, BEFORE])
})

it("a to-do of an older overview is due when the workbench says", () => {
  const task = { kind: "task", taskId: "a", dueOn: "2026-05-20" }
  const overview = { milestone: null, actions: { items: [task] }, timeline: [] }
  const known = itemsOf(taskFixture("2026-05-18", { taskId: "a" }))
  const { actions } = withPresentDates(overview as never, known, today)
  expect(actions.items).toEqual([{ ...task, dueOn: "2026-05-18" }])
})

it.each([
  ["has the same dates", [hearing(BEFORE), hearing(JUNE, "质证")], false],
  ["has a hearing on another day", [hearing(BEFORE), hearing(JULY)], true],
  ["still has one that was called off", [hearing(BEFORE), hearing(JUNE), hearing(JULY)], true],
  ["has one open that was ticked", [hearing(BEFORE), hearing(JUNE), hearing("2026-05-14")], true],
  ["has other cases, and what is over", [hearing(BEFORE), hearing(JUNE), hearing("2026-05-02")], false]
])("the workbench %s", (_, known, isOther) => {
  const ticked = { ...node("2026-05-14"), completedAt: "then" }
  const now = { ...node(today, "今天"), kind: "now" }
  const overview = { projectId: "case", today, timeline: [ticked, now, node(BEFORE), node(JUNE)] }
  const events = known.map((event) => ({ ...event, projectId: "case" }))
  const elsewhere = { ...hearing(JULY), projectId: "other" }
  expect(hasOtherDates(overview, { events: [elsewhere, ...events] })).toBe(isOther)
})
