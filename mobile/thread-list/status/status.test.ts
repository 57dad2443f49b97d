import { expect, it } from "vitest"
import {
  caseConversationSummary,
  formatCaseThreadTime,
  conversationRowSubline
} from "../../docket/conversationStatus"
import { threadOf } from "../../docket/thread.testing"
import { countByStatusFilter } from "./statusFilter"

it.each([
  ["working", "张某诉李某", "家里", "运行中 · 张某诉李某 · 刚刚 · 家里"],
  ["broken", "张某诉李某", null, "没有写完 · 张某诉李某 · 刚刚"],
  ["ready", "张某诉李某", null, "张某诉李某 · 刚刚"],
  ["ready", "", "", "刚刚"]
] as const)("says of a %s conversation", (status, projectTitle, computer, line) => {
  const shown = { status, projectTitle, timeLabel: "刚刚", environmentLabel: computer }
  expect(conversationRowSubline(shown).join("")).toBe(line)
})

it("counts a conversation that has failed, was stopped or is out of reach with all others, and as nothing else", () => {
  const threads = [
    threadOf("failed", { session: { status: "error" } }),
    threadOf("asks", { hasPendingApprovals: true, session: { status: "running" } }),
    threadOf("starts", { session: { status: "starting" } }),
    threadOf("asleep", { session: { status: "running" }, isOutOfReach: true }),
    threadOf("stopped", { session: { status: "ready" }, latestTurn: { state: "interrupted" } }),
    threadOf("rests")
  ]
  expect(countByStatusFilter(threads)).toEqual({ all: 6, attention: 1, working: 1, done: 1 })
})

it.each([
  [{ session: { status: "error", lastError: "额度用完了" } }, "额度用完了"],
  [{ session: { status: "error", lastError: "the socket was closed" } }, "失败"],
  [{ session: { status: "running" }, planProgress: { step: "核对证据" } }, "核对证据"],
  [{ session: { status: "running" } }, "正在写"],
  [{ planProgress: { step: "核对证据" } }, "已完成"],
  [{ session: { status: "stopped" }, latestTurn: { state: "error" } }, "已停止，没有写完"],
  [
    { session: { status: "running" }, planProgress: { step: "核对证据" }, isOutOfReach: true },
    "电脑离线前还在写"
  ],
  [{ latestTurn: { state: "interrupted" } }, "待发送", true],
  [{}, "待发送", true],
  [{ session: { status: "running" } }, "正在写", true]
])("says in its case how a conversation goes: %j", (given, text, hasQueuedMessages = false) => {
  expect(caseConversationSummary(threadOf("one", given), hasQueuedMessages)).toBe(text)
})

it.each([
  [new Date(2026, 2, 10, 0, 30), "17小时前"],
  [new Date(2026, 2, 9, 23, 30), "昨天"],
  [new Date(2026, 2, 8, 12, 0), "03/08"],
  [new Date(2025, 2, 8, 12, 0), "2025/03/08"],
  [new Date(2026, 2, 11, 12, 0), "刚刚"],
  ["上周", "刚刚"]
])("says when it was by the day here: %s", (at, text) => {
  const written = typeof at === "string" ? at : at.toISOString()
  expect(formatCaseThreadTime(written, new Date(2026, 2, 10, 18, 0).getTime())).toBe(text)
})
