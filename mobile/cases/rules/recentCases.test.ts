import { expect, it } from "vitest"
import { recentCaseSubline, selectRecentCases, shouldShowRecentCases } from "./recentCases"

const entry = (day: number | null) => ({
  latestActivityAt: day === null ? null : `2026-03-0${day}T08:00:00.000Z`
})

it("the three cases that were worked on last stand first, where there is more than one", () => {
  const entries = [entry(1), entry(null), entry(4), entry(2), entry(3)]
  expect(selectRecentCases(entries)).toEqual([entry(4), entry(3), entry(2)])
  expect(selectRecentCases([entry(1)])).toEqual([])
})

it.each([
  ["a wide page", { caseCount: 2, contentWidth: 400, sideStrip: false }, true],
  ["a single case", { caseCount: 1, contentWidth: 400, sideStrip: false }, false],
  ["a narrow page", { caseCount: 2, contentWidth: 399, sideStrip: false }, false],
  ["a page beside the tabs", { caseCount: 2, contentWidth: 400, sideStrip: true }, false]
])("they are shown: %s", (_, page, expected) => {
  expect(shouldShowRecentCases(page)).toBe(expected)
})

it("a case in which nothing was said yet tells how many conversations it has", () => {
  const quiet = { latestActivityAt: null, threadCount: 2 }
  const hearing = { label: "明天", shortTitle: "开庭", tone: "red" } as never
  expect(recentCaseSubline(quiet, null, 0)).toEqual({ text: "2 个会话", overdue: false })
  expect(recentCaseSubline(quiet, hearing, 0)).toEqual({ text: "明天 开庭", overdue: true })
})
