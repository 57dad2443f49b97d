import { expect, it } from "vitest"
import { threadOf } from "../thread.testing"
import { conversationRowSubline } from "./conversationStatus"
import { countByStatusFilter } from "./statusFilter"

it.each([
  ["working", "张某诉李某", "家里", "运行中 · 刚刚 · 家里"],
  ["ready", "张某诉李某", null, "张某诉李某 · 刚刚"],
  ["ready", "", "", "刚刚"]
] as const)("says of a %s conversation", (status, projectTitle, computer, line) => {
  const shown = { status, projectTitle, timeLabel: "刚刚", environmentLabel: computer }
  expect(conversationRowSubline(shown)).toBe(line)
})

it("counts a failed conversation with all others, and as nothing else", () => {
  const threads = [
    threadOf("failed", { session: { status: "error" } }),
    threadOf("asks", { hasPendingApprovals: true, session: { status: "running" } }),
    threadOf("starts", { session: { status: "starting" } }),
    threadOf("rests")
  ]
  expect(countByStatusFilter(threads)).toEqual({ all: 4, attention: 1, working: 1, done: 1 })
})
