import { expect, it } from "vitest"
import { headlineDate } from "./headings"
import {
  buildWorkbenchSections,
  dayGroupLabel,
  dayHeaderParts,
  displayGroups,
  workbenchDayCardModel
} from "./sections"
import {
  type Entry,
  eventFixture as event,
  sourceFixture,
  taskFixture as task,
  titlesOf,
  today
} from "./workbench.testing"

const sectionsOf = (...entries: ReadonlyArray<Entry>) =>
  buildWorkbenchSections([sourceFixture(entries)], today)

it.each([
  ["2026-05-13", "今天", "13 今天", "5月13日 周三"],
  ["2026-05-14", "明天", "14 明天 · 周四", "5月14日 周四"],
  ["2026-06-01", "6月1日 周\u2060一", "1 周一", "6月1日 周一"]
])("%s is headed %s", (date, group, header, headline) => {
  expect(dayGroupLabel(date, today)).toBe(group)
  expect(Object.values(dayHeaderParts(date, today)).join(" ")).toBe(header)
  expect(Object.values(headlineDate(date, today)).join(" ")).toBe(headline)
})

it.each<[string, Entry, section: string | undefined]>([
  ["a to-do that is a year late", task("2025-05-13"), "urgent"],
  ["one for today", task(today), "upcoming"],
  ["one in six days", task("2026-05-19"), "upcoming"],
  ["one in a week", task("2026-05-20"), undefined],
  ["one without a date", task(null), "undatedTasks"],
  ["a deadline in three days", event("2026-05-16", "deadline"), "urgent"],
  ["one in four", event("2026-05-17", "deadline"), "upcoming"],
  ["tomorrow's hearing", event("2026-05-14", "hearing"), "upcoming"],
  ["a hearing of a month ago", event("2026-04-13", "hearing"), "urgent"],
  ["one before that", event("2026-04-12", "hearing"), undefined],
  ["last week's weekly meeting", event("2026-05-06", "meeting", { recurring: true }), undefined],
  ["yesterday's to-do, done", task("2026-05-12", { status: "done" }), "urgent"]
])("%s", (_, entry, section) => {
  const { undatedTotal, ...sections } = sectionsOf(entry)
  expect(Object.entries(sections).find(([, found]) => found.length > 0)?.[0]).toBe(section)
  expect(undatedTotal).toBe(section === "undatedTasks" ? 1 : 0)
})

const busy = sectionsOf(
  event("2026-05-15T09:00", "hearing", { title: "开庭" }),
  event("2026-05-15", "deadline", { title: "举证" }),
  event("2026-05-18", "hearing", { title: "下周开庭" }),
  task("2026-05-11", { title: "迟了" }),
  task("2026-05-12", { title: "昨天做完", status: "done" })
)

it("lists the days that come, and under today what lies behind", () => {
  expect(displayGroups(busy, today).map(({ date, items }) => [date, ...titlesOf(items)])).toEqual([
    [today, "迟了", "昨天做完"],
    ["2026-05-15", "举证", "开庭"],
    ["2026-05-18", "下周开庭"]
  ])
})

it.each([
  [today, "今天 · 1 件要处理", ["迟了"]],
  ["2026-05-15", "5月15日 · 2 件安排", ["举证", "开庭"]],
  ["2026-05-16", "5月16日 · 0 件安排", []]
])("the card of %s says %s", (date, headerTitle, titles) => {
  const { items, ...card } = workbenchDayCardModel(busy, date, today)
  expect(titlesOf(items)).toEqual(titles)
  expect(card).toMatchObject({ headerTitle, statsLabel: "本周开庭 1 · 期限 1" })
})
