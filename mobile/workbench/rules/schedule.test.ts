import { expect, it } from "vitest"
import { workbenchHeaderTitle, workbenchSubrowModel } from "./headings"
import { findNextTodayEvent, othersOfDay, workbenchDayScheduleItems } from "./schedule"
import { dotsByDay } from "./tones"
import { type Entry, eventFixture, itemsOf, taskFixture, titlesOf, today } from "./workbench.testing"

const [hearing, meeting] = [eventFixture(today, "hearing"), eventFixture(today, "meeting")]

it("dots tell what is open on each day, and the day's schedule has the same", () => {
  const friday = ["deadline", "hearing", "meeting", "errand"].map((kind) => eventFixture("2026-05-15", kind))
  const items = itemsOf(
    ...friday,
    taskFixture("2026-05-11"),
    taskFixture("2026-05-14", { status: "done" }),
    // The 31st of April does not exist.
    eventFixture("2026-04-31T09:00", "hearing", { title: "hearing" }),
    taskFixture("2026-05-18")
  )
  const dotsOf = dotsByDay(items, today)
  const days = ["2026-05-01", "2026-05-11", "2026-05-14", "2026-05-15", "2026-05-18"]
  expect(days.map((day) => dotsOf(day).join(" "))).toEqual(["red", "red", "", "orange blue violet", "gray"])
  expect(titlesOf(workbenchDayScheduleItems(items, "2026-05-01"))).toEqual(["hearing"])
})

it.each([
  [today, "week", "5月13日 今天", "周三 · 1 场开庭 · 2 件要办"],
  [today, "month", "2026年5月", "周三 · 1 场开庭 · 2 件要办"],
  ["2026-05-14", "week", "5月14日 周四", "1 项安排"],
  ["2027-03-01", "month", "2027年3月", "3月1日 周\u2060一 · 没有安排"]
] as const)("%s by the %s is headed %s", (selectedDate, mode, title, summary) => {
  const items = itemsOf(
    eventFixture(today, "hearing"),
    eventFixture(today, "hearing", { title: "over", completedAt: "2026-05-13T10:00:00Z" }),
    taskFixture("2026-05-14")
  )
  const { primary, secondary } = workbenchHeaderTitle(selectedDate, today, mode)
  expect([primary, ...(secondary === null ? [] : [secondary])].join(" ")).toBe(title)
  expect(workbenchSubrowModel({ items, isAllKnown: true, actionCount: 2, selectedDate, today, mode })).toBe(
    summary
  )
})

it("all that is due today is told, whatever is late stands above it", () => {
  const items = itemsOf(
    eventFixture("2026-05-13T09:30", "hearing", { title: "hearing" }),
    eventFixture(today, "deadline", { title: "appeal" }),
    eventFixture(today, "deadline", { title: "in a row" }),
    eventFixture(today, "deadline", { title: "done", completedAt: "2026-05-13" }),
    taskFixture(today, { title: "fee" }),
    taskFixture(today, { title: "paid", status: "done" })
  )
  const shown = items.filter(({ title }) => title === "in a row")
  expect(titlesOf(othersOfDay(workbenchDayScheduleItems(items, today), shown))).toEqual([
    "appeal",
    "fee",
    "hearing"
  ])
})

it.each<[string, ReadonlyArray<Entry>, string]>([
  ["an appointment beside a hearing", [hearing, meeting], "周三 · 1 场开庭 · 1 项其他安排"],
  ["one that takes all day", [meeting], "周三 · 1 项安排"],
  ["one that is done, which leaves no free day", [{ ...meeting, completedAt: "2026-05-13" }], "周三"],
  ["nothing", [], "周三 · 今天没有安排"]
])("the line on today counts %s", (_, entries, summary) => {
  const given = { isAllKnown: true, actionCount: 0, selectedDate: today, today, mode: "week" } as const
  expect(workbenchSubrowModel({ items: itemsOf(...entries), ...given })).toBe(summary)
})

it.each([
  [today, "week", "周三"],
  ["2026-05-15", "week", ""],
  ["2026-05-15", "month", "5月15日 周\u2060五"]
] as const)(
  "%s is not called free in a %s while a computer has not told of it",
  (selectedDate, mode, summary) => {
    const items = itemsOf(eventFixture("2026-05-20", "hearing"))
    expect(
      workbenchSubrowModel({ items, isAllKnown: false, actionCount: 0, selectedDate, today, mode })
    ).toBe(summary)
  }
)

it.each([
  ["at midnight", 0, "09:30", 570, 0],
  ["a minute before it begins", 569, "09:30", 1, 569 / 570],
  ["when it begins", 570, "14:00", 270, 570 / 840],
  ["after the last", 840, undefined, undefined, undefined]
])("what comes next today, %s", (_, nowMinutes, time, remainingMinutes, progress) => {
  const next = findNextTodayEvent(
    itemsOf(
      eventFixture("2026-05-14T08:00", "hearing"),
      eventFixture("2026-05-13T14:00", "meeting"),
      eventFixture("2026-05-13T09:30", "hearing"),
      eventFixture("2026-05-13T09:00", "hearing", { completedAt: "2026-05-12T10:00:00Z" }),
      eventFixture("2026-05-13", "errand")
    ),
    today,
    nowMinutes
  )
  expect([next?.item.startTime, next?.remainingMinutes, next?.progress]).toEqual([
    time,
    remainingMinutes,
    progress
  ])
})
