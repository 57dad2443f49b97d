import { expect, it } from "vitest"
import { toThreadFeedActivity } from "../entries/feedActivity"
import { activity } from "../scriptedRun.testing"
import { deriveWorkLogEntries } from "../worklog/workLog"
import { workStepTexts } from "./workSteps"

it("a request says whether it was allowed", () => {
  const [refused] = deriveWorkLogEntries([
    activity("approval.requested", 1, { requestId: "r", requestKind: "command", detail: "rm 借条.pdf" }),
    activity("approval.resolved", 2, { requestId: "r", decision: "decline" })
  ])
  expect(workStepTexts(toThreadFeedActivity(refused!))).toMatchObject({
    title: "rm 借条.pdf",
    result: expect.stringMatching(/^已拒绝/)
  })
})

it("an output of megabytes shows its beginning, and says so", () => {
  const item = { command: "cat 聊天记录.txt", aggregatedOutput: "你好。\n".repeat(500_000) }
  const [step] = deriveWorkLogEntries([
    activity("tool.completed", 1, { itemType: "command_execution", data: { item } })
  ])
  const detail = workStepTexts(toThreadFeedActivity(step!)).getDetail()!
  expect(detail).toMatch(/^cat 聊天记录.txt\n\n你好。[^]*（内容太长，后面的请在电脑上看）$/)
  expect(detail.length).toBeLessThan(100_000)
})
