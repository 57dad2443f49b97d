import { expect, it } from "vitest"
import {
  blockActionFailureMessage,
  blockActionTransportMessage,
  normalizeBlockActionResponse
} from "./blockActions"
import { blockMarkLocalKey, parseBlockMarks } from "./blockMarks"
import { blockMarkTone, citationOfficialText, formatMarkTime } from "./markDisplay"

const mark = { id: "1", label: " 已加入 ", at: "2026-03-01T08:00:00Z" }

it("finds marks by message, block, action and item, and drops what it cannot read", () => {
  const marks = parseBlockMarks({
    marks: {
      "veskora.block-actions.case.msg.v1.m3.m0.task": mark,
      "veskora.block-actions.case.msg.m12.calendar.4": { ...mark, extra: null },
      "veskora.block-actions.case.msg.m13.calendar.4": mark,
      "veskora.block-actions.msg.m0.task": mark,
      "veskora.block-actions.case.msg.m0.4": mark,
      "veskora.other.case.msg.m0.task": mark,
      "veskora.block-actions.case.msg.m1.task": { ...mark, label: " " }
    }
  })
  const task = { messageId: "msg.v1.m3", blockOrdinal: 0, action: "task" }
  const calendar = { messageId: "msg", blockOrdinal: 12, action: "calendar", itemIndex: 4 }
  expect([...marks]).toEqual([
    [blockMarkLocalKey(task), { ...mark, label: "已加入" }],
    [blockMarkLocalKey(calendar), { ...mark, label: "已加入", extra: null }],
    [blockMarkLocalKey({ ...calendar, blockOrdinal: 13 }), { ...mark, label: "已加入" }]
  ])
})

it.each([
  ["no object", "ok", "操作没有完成，请稍后再试"],
  ["a success without a mark", { ok: true }, "操作没有完成，请稍后再试"],
  ["an unknown code", { ok: false, code: "toString", reason: "boom" }, "操作没有完成，请稍后再试"],
  [
    "English words",
    { ok: false, code: "not_found", reason: "no such block" },
    "没找到这块内容，可能已被修改"
  ],
  ["words for the user", { ok: false, code: "failed", reason: " 日历已满 " }, "日历已满"]
])("says what failed after %s", (_, reply, expected) => {
  const response = normalizeBlockActionResponse(reply)
  expect(response.ok ? null : blockActionFailureMessage(response.code, response.reason)).toBe(expected)
})

it.each([
  [{ _tag: "EnvironmentRpcUnavailableError", message: "x" }, "电脑没有连上，稍后再试"],
  [new Error("Request timed out"), "电脑没有连上，稍后再试"],
  [{ _tag: "EnvironmentAuthorizationError", message: "socket" }, "没有权限执行这个操作"],
  [null, "操作没有完成，请稍后再试"]
])("says why no answer came: %j", (failure, expected) => {
  expect(blockActionTransportMessage(failure)).toBe(expected)
})

it("shows the official text only where the quotation differs", () => {
  const checked = (status: string) => ({ ...mark, extra: { status, officialText: " 原文 " } })
  expect(
    ["differs", "not_found", "unavailable", "ok"].map((status) => blockMarkTone(checked(status)))
  ).toEqual(["warning", "danger", "neutral", "success"])
  expect(["differs", "not_found"].map((status) => citationOfficialText(checked(status)))).toEqual([
    "原文",
    null
  ])
})

it.each([
  [new Date(2026, 2, 5, 8, 5), "08:05"],
  [new Date(2026, 0, 2, 18, 30), "1月2日 18:30"],
  [new Date(2025, 2, 5, 8, 5), "2025年3月5日"],
  [null, ""]
])("tells the time of a mark as %s", (at, expected) => {
  expect(formatMarkTime(at?.toISOString() ?? "昨天", new Date(2026, 2, 5, 23))).toBe(expected)
})
