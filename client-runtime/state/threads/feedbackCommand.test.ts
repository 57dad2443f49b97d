import * as Cause from "effect/Cause"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import { expect, it } from "vitest"
import { parseCodexFeedbackCommand, submitCodexFeedback } from "./feedbackCommand.ts"

it.each([
  [" /feedback ", {}],
  ["/FEEDBACK  太慢 了 ", { reason: "太慢 了" }],
  ["/feedback\n\n第一行\n第二行", { reason: "第一行\n第二行" }],
  ["/feedbacks x", null],
  ["请 /feedback", null]
])("reads %j", (text, expected) => {
  expect(parseCodexFeedbackCommand(text)).toEqual(expected)
})

it.each([
  ["sent", AsyncResult.success({ feedbackId: "f" })],
  ["failed", AsyncResult.failure(Cause.fail("no"))],
  ["interrupted", AsyncResult.failure(Cause.interrupt())]
])("ends as %s", async (status, result) => {
  const steps: Array<string> = []
  await submitCodexFeedback({
    submission: {},
    onUpdate: (update) => steps.push(update.status),
    clearDraft: () => steps.push("cleared"),
    upload: () => {
      steps.push("sending")
      return Promise.resolve(result as AsyncResult.AsyncResult<{ readonly feedbackId: string }>)
    }
  })
  expect(steps).toEqual(["uploading", "cleared", "sending", status])
})
