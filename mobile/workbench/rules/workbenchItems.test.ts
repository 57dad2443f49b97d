import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { dotsByDay, isItemOverdue, workbenchDueLabel } from "./tones"
import {
  type Entry,
  eventFixture,
  itemsOf,
  sourceFixture,
  taskFixture,
  titlesOf,
  today
} from "./workbench.testing"
import { collectWorkbenchItems, itemsOfDay, startLabel, type WorkbenchItem } from "./workbenchItems"

const weekly = { recurring: true }
const done = { completedAt: "2026-05-12T18:00:00Z" }

it.each<[string, Entry, Partial<WorkbenchItem> & { readonly isOverdue?: boolean }]>([
  [
    "a hearing late at night stays on its day, whatever zone is written behind it",
    eventFixture("2026-05-13T23:30:00Z", "hearing"),
    { date: "2026-05-13", startTime: "23:30", tag: "开庭", countdown: null }
  ],
  [
    "a deadline on a day that there is not is due on the next",
    eventFixture("2026-06-31", "deadline"),
    { date: "2026-07-01", dateLabel: "7月1日", startTime: null, countdown: "还剩 49 天" }
  ],
  [
    "what takes the whole day has no time",
    eventFixture("2026-05-13T09:00", "errand", { allDay: true }),
    { startTime: null, tag: "办事" }
  ],
  [
    "a deadline at its day's first minute has the whole day",
    eventFixture("2026-05-13T00:00", "deadline"),
    { startTime: null, countdown: "今天" }
  ],
  [
    "yesterday's meeting waits for somebody to say that it took place",
    eventFixture("2026-05-12T09:00", "meeting"),
    { tag: "待核对", countdown: "逾期 1 天", isOverdue: true }
  ],
  [
    "once it is ticked, nothing waits",
    eventFixture("2026-05-12T09:00", "meeting", done),
    { tag: "会见", countdown: null, completed: true, isOverdue: false }
  ],
  [
    "a weekly meeting is simply over: nobody can tick it",
    eventFixture("2026-05-12T09:00", "meeting", weekly),
    { tag: "会见", countdown: null, checkable: false, isOverdue: false }
  ],
  [
    "a deadline that only the court can change is late all the same",
    eventFixture("2026-05-12", "deadline", { readOnly: true }),
    { tag: "期限", countdown: "逾期 1 天", isOverdue: true }
  ],
  [
    "a hearing without a title is called what it is",
    eventFixture("2026-05-14", "hearing", { title: " " }),
    { title: "开庭" }
  ],
  [
    "an unreadable date is none",
    taskFixture("2026-13-01"),
    { date: null, countdown: null, isOverdue: false }
  ],
  [
    "a date that only people can read is there to be read",
    eventFixture("12月底上午", "hearing"),
    { date: null, subtitle: expect.stringMatching(/^12月底上午/) }
  ],
  [
    "a kind that a newer computer knows",
    eventFixture("2026-05-14", "constructor"),
    { eventKind: "other", tag: "其他" }
  ]
])("%s", (_, entry, expected) => {
  const [item] = itemsOf(entry)
  expect({ ...item, isOverdue: isItemOverdue(item!, today) }).toMatchObject(expected)
})

it("are there although one says neither its kind nor its case", () => {
  const snapshot = Schema.decodeUnknownSync(VeskoraWorkbenchSnapshot)({
    events: [
      { ...eventFixture(today, "hearing"), kind: null },
      { ...eventFixture(today, "hearing"), startsAt: null }
    ],
    tasks: [{ ...taskFixture(today), projectId: null, status: null }]
  })
  const items = collectWorkbenchItems([sourceFixture([], { snapshot })], today)
  expect(items.map(({ completed, tag, target }) => [tag, completed, target])).toEqual([
    ["其他", false, null],
    ["待办", false, null]
  ])
})

it("are in the order of the days; within one, by the clock after what has no time", () => {
  const entries = [
    taskFixture(null, { title: "undated" }),
    eventFixture("2026-05-14T14:00", "hearing", { title: "at two" }),
    eventFixture("2026-05-14T09:30", "hearing", { title: "at half past nine" }),
    eventFixture("2026-05-14", "errand", { title: "whole day" }),
    taskFixture("2026-05-14", { title: "to-do" }),
    taskFixture("2025-12-31", { title: "last year" }),
    eventFixture("soon", "hearing", { title: "never" })
  ]
  const order = ["last year", "to-do", "whole day", "at half past nine", "at two", "never", "undated"]
  expect(titlesOf(itemsOf(...entries))).toEqual(order)
})

describe("of several computers", () => {
  const task = taskFixture(today, { title: "答辩状", projectTitle: "陈某案" })
  const office = sourceFixture([task])
  const home = sourceFixture([task], {
    environmentId: EnvironmentId.make("home"),
    label: "家里的电脑",
    online: false
  })

  it("stand beside each other, with their computers where both have the case, and can be ticked where somebody takes the tick", () => {
    const collect = (...sources: Parameters<typeof collectWorkbenchItems>[0]) =>
      collectWorkbenchItems(sources, today).map(({ checkable, id, subtitle }) => [id, checkable, subtitle])
    expect(collect(office, home)).toEqual([
      ["home:答辩状", false, "家里的电脑 · 陈某案"],
      ["office:答辩状", true, "办公室电脑 · 陈某案"]
    ])
    expect(collect({ ...home, offlineWriteSupported: true })).toEqual([["home:答辩状", true, "陈某案"]])
    // The computer could not find it yet.
    expect(collect({ ...office, toBeMade: ["答辩状"] })).toEqual([["office:答辩状", false, "陈某案"]])
  })

  it("stay the same objects while nothing is said of them, so that a tick draws one row", () => {
    const other = taskFixture(today, { title: "质证意见" })
    const collect = (entries: Parameters<typeof sourceFixture>[0], day = today) =>
      collectWorkbenchItems([sourceFixture(entries), home], day)
    const before = collect([task, other])
    const after = collect([{ ...task, status: "done" }, other])
    expect(after.map((item, index) => item === before[index])).toEqual([true, false, true])
    expect(after[1]!.completed).toBe(true)
    // Past midnight everything is a day later.
    expect(collect([task, other], "2026-05-14").map(({ countdown }) => countdown)).toEqual(
      Array(3).fill("逾期 1 天")
    )
  })
})

it.each([
  ["2026-05-11", "逾期 2 天", true],
  ["2026-05-13", "今天", false],
  ["2026-05-14", "明天", false],
  ["2026-05-19", "周二", false],
  ["2026-05-20", "5月20日", false],
  ["2029-05-16", "2029年5月16日", false]
])("what is due on %s says %s", (dueOn, text, isRed) => {
  expect(workbenchDueLabel(itemsOf(taskFixture(dueOn))[0]!, today)).toMatchObject({ text, isRed })
})

it("says at which hour something ends today", () => {
  const [deadline] = itemsOf(eventFixture("2026-05-13T12:00", "deadline"))
  expect(workbenchDueLabel(deadline!, today)?.text).toBe("今天 12:00")
})

describe("what lasts several days", () => {
  const hearing = (startsAt: string, endsAt: string, more = {}) =>
    eventFixture(startsAt, "hearing", { endsAt, ...more })

  it.each<[string, Entry, string]>([
    ["three whole days, which end with the next", hearing("2026-05-12", "2026-05-15"), "12 13 14"],
    ["the same, as midnights", hearing("2026-05-12T00:00", "2026-05-15T00:00", { allDay: true }), "12 13 14"],
    ["from one hour to another", hearing("2026-05-12T09:30", "2026-05-14T17:00"), "12 13 14"],
    ["from an hour to a day", hearing("2026-05-12T09:30", "2026-05-14"), "12 13 14"],
    ["until midnight", hearing("2026-05-12T20:00", "2026-05-13T00:00"), "12"],
    ["one whole day", hearing("2026-05-13", "2026-05-14"), "13"],
    ["a deadline, which is one day", { ...hearing("2026-05-12", "2026-05-15"), kind: "deadline" }, "12"],
    ["an end before the beginning", hearing("2026-05-13T09:30", "2026-05-12T10:00"), "13"]
  ])("%s", (_, entry, days) => {
    const items = itemsOf(entry)
    const dotsOf = dotsByDay(items, today)
    const month = Array.from({ length: 31 }, (_day, index) => String(index + 1).padStart(2, "0"))
    const on = (has: (date: string) => boolean) => month.filter((day) => has(`2026-05-${day}`)).join(" ")
    expect(on((date) => itemsOfDay(items, date).length === 1)).toBe(days)
    expect(on((date) => dotsOf(date).length === 1)).toBe(days)
  })

  it("goes on until its last day is over, and is late only then", () => {
    const entry = hearing("2026-05-12T09:30", "2026-05-14T17:00", { location: "仲裁委" })
    const on = (day: string) => {
      const [item] = collectWorkbenchItems([sourceFixture([entry])], day)
      return [workbenchDueLabel(item!, day)!.text, startLabel(item!), item!.tag, isItemOverdue(item!, day)]
    }
    expect(["2026-05-11", "2026-05-12", "2026-05-13", "2026-05-14", "2026-05-15"].map(on)).toEqual([
      ["明天", "09:30", "开庭", false],
      ["今天 09:30", "09:30", "开庭", false],
      // For the following days, the hour at which the event goes on is not known.
      ["今天", "全天", "开庭", false],
      ["今天", "全天", "开庭", false],
      ["逾期 1 天", "全天", "待核对", true]
    ])
    expect(itemsOf(entry)[0]!.subtitle).toBe("5月12日至14日 · 仲裁委")
    const aYear = hearing("2026-05-12T09:30", "2027-05-11T17:00")
    expect(itemsOf(aYear)[0]!.subtitle).toBe("5月12日至2027年5月11日")
    expect(itemsOfDay(itemsOf(entry), "2026-05-12")[0]!.startTime).toBe("09:30")
  })
})
