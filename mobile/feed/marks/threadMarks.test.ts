import type {
  OrchestrationLatestTurn,
  OrchestrationSession
} from "@quarnix/contracts/orchestration/threadContents"
import { expect, it } from "vitest"
import { activity, at, completed, message } from "../scriptedRun.testing"
import {
  brokenTurnOf,
  hasFailedToStart,
  NO_MARKS,
  tellingDecisions,
  withBrokenTurn,
  withDecision,
  withLatestTurn
} from "./threadMarks"

const turn = (state: string) => ({ ...completed(9), state }) as OrchestrationLatestTurn
const session = (status: string, lastError: string | null = null) =>
  ({ status, lastError, updatedAt: at(10) }) as OrchestrationSession

it.each([
  ["ended by itself", turn("completed"), session("ready"), null],
  ["was stopped", turn("interrupted"), session("ready"), { state: "interrupted", reason: null }],
  [
    "broke off, for a reason in English",
    turn("interrupted"),
    session("interrupted", "host went away"),
    { state: "interrupted", reason: "这次运行中断了。" }
  ],
  [
    "broke off with its computer",
    turn("interrupted"),
    session("stopped"),
    { state: "interrupted", reason: "这次运行中断了。" }
  ],
  ["is asked again", turn("interrupted"), session("running"), null],
  ["failed", turn("error"), session("error", "余额不足"), { state: "error", reason: "余额不足" }],
  ["failed in English", turn("error"), session("error", "socket hang up"), { state: "error", reason: null }],
  [
    "never began",
    turn("completed"),
    session("error", "余额不足"),
    { turnId: `session:${at(10)}`, state: "error" }
  ]
])("knows a turn that %s", (_, latestTurn, ofSession, broken) => {
  const found = brokenTurnOf(latestTurn, ofSession)
  if (broken === null) expect(found).toBeNull()
  else expect(found).toMatchObject(broken)
})

it("keeps the reason when the session forgets it", () => {
  const marks = withBrokenTurn(NO_MARKS, brokenTurnOf(turn("error"), session("error", "余额不足"))!)
  expect(withBrokenTurn(marks, brokenTurnOf(turn("error"), session("idle"))!)).toBe(marks)
  expect(marks.brokenTurns).toMatchObject([{ turnId: "t1", reason: "余额不足" }])
})

it.each([
  ["as its computer tells", null],
  ["though the phone that asked is ahead", 60],
  ["though the phone that asked is behind", -60]
])("knows that an agent could not even start at the question after a failed turn, %s", (_, ahead) => {
  const ask = (text: string, second: number) =>
    ahead === null
      ? message("user", text, second, { createdAt: at(second - 1) })
      : message("user", text, second + ahead)
  const messages = [ask("一", 1), ask("二", 11), ask("三", 20)]
  const failed = (second: number) => ({ ...session("error", "余额不足"), updatedAt: at(second) })
  const hasFailed = (second: number, count: number) =>
    hasFailedToStart(
      turn("error"),
      failed(second),
      { activities: [], messages: messages.slice(0, count) },
      NO_MARKS
    )
  // That stays known once the next question is asked.
  expect([hasFailed(14, 2), hasFailed(14, 3)]).toEqual([true, true])
  // The error came before the second question, or was only repeated for the first.
  expect([hasFailed(9, 2), hasFailed(14, 1)]).toEqual([false, false])
  const { brokenTurns } = withLatestTurn(NO_MARKS, turn("error"), failed(14), true)
  expect(brokenTurns).toMatchObject([{ turnId: `session:${at(14)}` }])
})

it("forgets that a turn failed which has gone on since, and ended by itself", () => {
  const marks = withLatestTurn(NO_MARKS, turn("error"), session("error", "网络不通"))
  expect(marks.brokenTurns).toHaveLength(1)
  expect(withLatestTurn(marks, turn("running"), session("running")).brokenTurns).toHaveLength(1)
  expect(withLatestTurn(marks, turn("completed"), session("ready")).brokenTurns).toEqual([])
})

it("still knows that the user has stopped a turn once the computer lets go of its agent", () => {
  const marks = withLatestTurn(NO_MARKS, turn("interrupted"), session("interrupted"))
  expect(withLatestTurn(marks, turn("interrupted"), session("stopped"))).toBe(marks)
})

it("tells no decision that did not reach the agent: somebody else may have refused since", () => {
  const marks = withDecision(NO_MARKS, "a", "accept")
  const failed = activity("provider.approval.respond.failed", 1, { requestId: "a", detail: "timed out" })
  const ended = activity("approval.resolved", 2, { requestId: "a" })
  expect(tellingDecisions([failed, ended], marks)).toEqual([failed, ended])
})

it("tells a decision where the computer does not, and changes nothing else", () => {
  const ends = ["a", "b"].map((requestId, index) => activity("approval.resolved", index, { requestId }))
  const marks = withDecision(NO_MARKS, "a", "decline")
  const told = tellingDecisions(ends, marks)
  expect(told[0]!.payload).toEqual({ requestId: "a", decision: "decline" })
  expect(told[1]).toBe(ends[1])
  expect(tellingDecisions(ends, marks)).toBe(told)
  expect(tellingDecisions([...ends], marks)[0]).toBe(told[0])
})
