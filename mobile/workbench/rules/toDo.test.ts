import { expect, it } from "vitest"
import {
  allTodoItems,
  filterTodoGroups,
  NOTHING_TICKED,
  todoCounts,
  todoSubrowText,
  type WorkbenchTodoFilter,
  type WorkbenchTodoGroups
} from "./toDo"
import { type Entry, eventFixture, itemsOf, taskFixture, titlesOf, today } from "./workbench.testing"

const { kept: none } = NOTHING_TICKED

const days = { today, lastOfWeek: "2026-05-17" }

const FILTERS = ["overdue", "thisWeek", "undated"] as const

const groupOf = (groups: WorkbenchTodoGroups) =>
  (["urgent", "recent", "undated"] as const).find((group) => groups[group].length > 0) ?? null

it.each<[string, Entry, ReturnType<typeof groupOf>, ReadonlyArray<WorkbenchTodoFilter>]>([
  ["a to-do that is a year late", taskFixture("2025-05-13"), "urgent", ["overdue"]],
  ["a to-do for today", taskFixture(today), "recent", ["thisWeek"]],
  ["one for Sunday", taskFixture("2026-05-17"), "recent", ["thisWeek"]],
  ["one for Monday", taskFixture("2026-05-18"), "recent", []],
  ["one without a date", taskFixture(null), "undated", ["undated"]],
  ["a hearing whose date only people can read", eventFixture("12月底", "hearing"), "undated", ["undated"]],
  ["a deadline in three days", eventFixture("2026-05-16", "deadline"), "urgent", ["thisWeek"]],
  [
    "a deadline of last month that nobody can tick",
    eventFixture("2026-04-13", "deadline", { readOnly: true }),
    "urgent",
    ["overdue"]
  ],
  ["one before that", eventFixture("2026-04-12", "deadline", { recurring: true }), null, []],
  ["one that can be ticked", eventFixture("2025-04-12", "deadline"), "urgent", ["overdue"]],
  ["a deadline in four days", eventFixture("2026-05-17", "deadline"), "recent", ["thisWeek"]],
  ["a hearing that took place a month ago", eventFixture("2026-04-13", "hearing"), "urgent", ["overdue"]],
  ["one before that", eventFixture("2026-04-12", "hearing"), null, []],
  ["today's hearing", eventFixture("2026-05-13T09:30", "hearing"), null, []],
  [
    "last week's weekly meeting, which nobody can tick",
    eventFixture("2026-05-06", "meeting", { recurring: true }),
    null,
    []
  ],
  ["what is done", taskFixture(today, { status: "done" }), null, []]
])("%s", (_, entry, group, filters) => {
  const groups = allTodoItems(itemsOf(entry), today, none)
  expect(groupOf(groups)).toBe(group)
  expect(FILTERS.filter((filter) => groupOf(filterTodoGroups(groups, filter, days)) !== null)).toEqual(
    filters
  )
  const counts = todoCounts(groups, days)
  expect(FILTERS.filter((filter) => counts[filter] === 1)).toEqual(filters)
  expect(counts.all).toBe(group === null ? 0 : 1)
})

it("what is due first stands first, however its computer sent it", () => {
  const dates = ["2026-05-20", "2026-05-14", "2026-05-18"]
  const items = itemsOf(...dates.map((date) => taskFixture(date, { title: date })))
  expect(titlesOf(allTodoItems(items, today, none).recent)).toEqual(dates.toSorted())
})

it("what is ticked stays in its row while it can be taken back, and no longer counts", () => {
  const titles = ["a", "b", "c"]
  const items = itemsOf(
    ...titles.map((title) => taskFixture(today, { title, status: title === "c" ? "open" : "done" }))
  )
  const kept = new Map(items.filter(({ title }) => title === "b").map((item) => [item.id, item]))
  // Some computers no longer list what is done.
  for (const listed of [items, items.filter(({ completed }) => !completed)]) {
    const groups = allTodoItems(listed, today, kept)
    expect(titlesOf(groups.recent)).toEqual(["b", "c"])
    expect(todoSubrowText(todoCounts(groups, days), false)).toBe("1 件 · 1 件本周到期")
  }
})
