import { expect, it } from "vitest"
import { saidDay } from "../rules/assistantTime"
import { recurringTaskMeta } from "./recurringTask"

const TASK = {
  id: "task",
  title: "盘点",
  frequency: "weekly",
  startsAt: "2026-12-14T08:30",
  status: "active",
  executionMode: "agent",
  scope: "case",
  projectTitle: "周砚秋案",
  nextDate: "2027-01-04"
}

const now = new Date(2026, 11, 29, 8).getTime()

it.each([
  ["in a case", {}, "每周 08:30 · 自动执行 · 周砚秋案 · 下次 1月4日"],
  [
    "without an hour or a case",
    { frequency: "daily", startsAt: "2026-12-14", executionMode: "remind", projectTitle: null },
    "每天 · 仅提醒 · 全局 · 下次 1月4日"
  ],
  ["paused", { status: "paused" }, "每周 08:30 · 自动执行 · 周砚秋案"],
  ["due today", { nextDate: "2026-12-28" }, "每周 08:30 · 自动执行 · 周砚秋案 · 下次 今天"],
  [
    "in words that are new",
    { frequency: "每两周", nextDate: "月底" },
    "每两周 08:30 · 自动执行 · 周砚秋案 · 下次 月底"
  ]
])("a task %s", (_, change, expected) => {
  expect(recurringTaskMeta({ ...TASK, ...change }, { today: "2026-12-28", now })).toBe(expected)
})

it("what was due on the day of an old answer is not due today", () => {
  expect([saidDay("2026-12-28", now), saidDay("2026-12-29", now)]).toEqual(["12月28日", "今天"])
  expect(recurringTaskMeta({ ...TASK, nextDate: "2026-12-28" }, { today: null, now })).toContain(
    "下次 12月28日"
  )
})
