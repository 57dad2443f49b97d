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
