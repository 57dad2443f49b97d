import type { ApprovalRequestId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import {
  approvalDetailLines,
  visibleApprovalOptions,
  fitsListCard,
  isLongApprovalDetail,
  pendingApprovalTitle,
  spokenApproval,
  veskoraApprovalInfo
} from "./approvalTexts"
import type { PendingApproval } from "./pendingRequests"

const approval = (more: Partial<PendingApproval>): PendingApproval => ({
  requestId: "r" as ApprovalRequestId,
  requestKind: "command",
  createdAt: "2026-03-01T08:00:00.000Z",
  failedAnswers: 0,
  ...more
})

const tool = { kind: "tool", label: " 创建日程 ", risk: "medium" }

it.each([
  ["the product's own tool", { veskora: tool, appName: "日历" }, "允许梧岚创建日程吗？"],
  ["a tool without a name", { veskora: { kind: "tool" }, appName: " 日历 " }, "日历"],
  ["what the product merely thought", { veskora: { ...tool, kind: "thought" } }, "执行操作"],
  ["a change of files", { requestKind: "file-change" }, "修改文件"],
  ["anything else", { requestKind: "file-read", appName: " " }, "需要你批准"]
] as const)("%s is asked for as: %s", (_, more, title) => {
  expect(pendingApprovalTitle(approval(more))).toBe(title)
})

it("says all of a request, with what it would do and the warning", () => {
  const detail = "读取 扫描件、并删除"
  const options = [{ decision: "accept", label: "", warning: "删除后无法找回" }] as const
  expect(spokenApproval(approval({ detail, options }))).toBe(
    `需要你批准：执行操作\n${detail}\n删除后无法找回`
  )
})

it("knows the risk of the product's tools, if it is one it has a word for", () => {
  expect(veskoraApprovalInfo(approval({ veskora: tool }))).toEqual({ label: "创建日程", risk: "medium" })
  expect(veskoraApprovalInfo(approval({ veskora: { ...tool, risk: "critical" } }))?.risk).toBeUndefined()
  expect(veskoraApprovalInfo(approval({}))).toBeNull()
})

it("offers no leave for more than this once, whatever the agent's program knows", () => {
  const options = (["accept", "acceptForSession", "decline", "cancel"] as const).map((decision) => ({
    decision,
    label: decision
  }))
  const offered = (more: Partial<PendingApproval>) =>
    visibleApprovalOptions(approval(more)).map(({ decision, label }) => `${decision} ${label}`)
  for (const given of [{ options }, {}]) expect(offered(given)).toEqual(["accept 批准", "decline 拒绝"])
})

it.each([
  ["x".repeat(180), false],
  ["x".repeat(181), true],
  ["1\r\n2\n3\n4", false],
  ["1\n2\n3\n4\n5", true]
])("a detail is long: %j", (detail, expected) => {
  expect(isLongApprovalDetail(detail)).toBe(expected)
  // On a phone, 180 characters take more lines than a long one shows at first.
  expect(approvalDetailLines(detail, false)).toBe(expected ? 4 : undefined)
})

it.each([
  ["把往来邮件移到归档文件夹", true],
  ["删".repeat(45), true],
  ["删".repeat(46), false],
  ["rm a\nrm b\nrm c", true],
  ["\n\n\nrm -rf 证据", false],
  [undefined, true]
])("a list's card shows all of %j: %s", (detail, expected) => {
  expect(fitsListCard(approval(detail === undefined ? {} : { detail }))).toBe(expected)
})
