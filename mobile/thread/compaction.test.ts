import type {
  OrchestrationLatestTurn,
  OrchestrationSession
} from "@quarnix/contracts/orchestration/threadContents"
import { expect, it } from "vitest"
import { activity, at, message } from "../feed/scriptedRun.testing"
import { isCompacting } from "./compaction"

const [before, during, after] = [1, 2, 3]

const situation = (more: {
  text?: string
  asked?: number
  status?: string
  state?: string
  isDone?: boolean
}) => {
  const request = message("user", more.text ?? " /Compact ", more.asked ?? after)
  return {
    session: { status: more.status ?? "running" } as OrchestrationSession,
    latestTurn: { requestedAt: at(during), state: more.state ?? "running" } as OrchestrationLatestTurn,
    messages: [request],
    activities: [
      activity("context-compaction", after, { requestId: more.isDone === true ? request.id : "other" })
    ]
  }
}

it.each([
  ["while it was just asked to", {}, true],
  ["in the turn of the request", { asked: during }, true],
  ["not after that turn", { asked: during, state: "completed" }, false],
  ["not for an earlier request", { asked: before }, false],
  ["not once it is done", { isDone: true }, false],
  ["not while nobody works", { status: "ready" }, false],
  ["not for a text that only names it", { text: "/compact 是什么" }, false]
])("the agent makes room: %s", (_, more, expected) => {
  expect(isCompacting(situation(more))).toBe(expected)
})
