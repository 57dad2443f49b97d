import type { OrchestrationThreadActivity } from "@quarnix/contracts/orchestration/threadContents"
import { describe, expect, it } from "vitest"
import { derivePendingRequests } from "./pendingRequests"

const activity = (kind: string, payload: unknown, minute = 0) =>
  ({
    id: `${kind}-${minute}`,
    kind,
    payload,
    createdAt: `2026-03-01T08:${String(minute).padStart(2, "0")}:00.000Z`
  }) as OrchestrationThreadActivity

const approval = (payload: object, minute = 0) =>
  activity("approval.requested", { requestId: "r1", ...payload }, minute)
const approvalsOf = (...activities: ReadonlyArray<OrchestrationThreadActivity>) =>
  derivePendingRequests(activities).approvals

const question = { id: "q", header: "期限", question: "几天？", options: [] }
const asked = (payload: object, minute = 0) =>
  activity("user-input.requested", { requestId: "r1", questions: [question], ...payload }, minute)
const questionsOf = (...activities: ReadonlyArray<OrchestrationThreadActivity>) =>
  derivePendingRequests(activities).userInputs

describe("a request for leave", () => {
  it.each([
    [
      "says itself what kind it is",
      { requestKind: "file-read", requestType: "apply_patch_approval" },
      "file-read"
    ],
    ["is known by its type", { requestType: "apply_patch_approval" }, "file-change"],
    ["counts as a command otherwise", { requestType: "unknown" }, "command"]
  ])("%s", (_, payload, requestKind) => {
    expect(approvalsOf(approval(payload))).toMatchObject([{ requestKind }])
  })

  it.each(["tool_user_input", "auth_tokens_refresh"])("is none when its type is %s", (requestType) => {
    expect(approvalsOf(approval({ requestType }))).toEqual([])
  })

  it("keeps only what can be shown and chosen", () => {
    const accept = { decision: "accept", label: "允许" }
    const options = [{ decision: "maybe", label: "也许" }, { decision: "decline", label: "" }, accept, null]
    expect(approvalsOf(approval({ options, detail: " ls ", appName: "", veskora: [] }))).toEqual([
      {
        requestId: "r1",
        requestKind: "command",
        createdAt: expect.any(String),
        detail: " ls ",
        options: [accept],
        failedAnswers: 0
      }
    ])
    expect(approvalsOf(approval({ options: [{}] }))[0]).not.toHaveProperty("options")
  })

  it("shows the signs that would turn a command around for its reader", () => {
    const [shown] = approvalsOf(approval({ detail: "打开 判决书\u202efdp.exe" }))
    expect(shown?.detail).toBe("打开 判决书\\u202efdp.exe")
  })

  it("hides nothing below empty lines", () => {
    const [shown] = approvalsOf(approval({ detail: "ls\n\n \r\n\nrm -rf 证据\n  ls" }))
    expect(shown?.detail).toBe("ls\nrm -rf 证据\n  ls")
  })

  it("is the latest of its id, and the oldest stands first", () => {
    const requests = approvalsOf(
      approval({ detail: "one" }, 1),
      approval({ requestId: "r2" }, 2),
      approval({ detail: "two" }, 3)
    )
    expect(requests.map(({ detail, requestId }) => [requestId, detail])).toEqual([
      ["r2", undefined],
      ["r1", "two"]
    ])
  })

  const failed = (detail: unknown) =>
    activity("provider.approval.respond.failed", { requestId: "r1", detail }, 1)
  it.each([
    ["once it is resolved", activity("approval.resolved", { requestId: "r1" }, 1), 0],
    ["once nobody waits for it", failed("Sorry: STALE pending approval request r1."), 0],
    ["not when an answer merely failed", failed("The request timed out."), 1],
    ["not when an answer failed without a word", failed(undefined), 1],
    ["not with a question of the same id", activity("user-input.resolved", { requestId: "r1" }, 1), 1]
  ])("closes: %s", (_, closing, open) => {
    expect(approvalsOf(approval({}), closing)).toHaveLength(open)
    expect(approvalsOf(closing, approval({}))).toHaveLength(open)
  })

  it("says how often the agent did not hear the answer", () => {
    expect(approvalsOf(approval({}), failed("timed out"), failed(undefined))).toMatchObject([
      { failedAnswers: 2 }
    ])
  })
})

describe("a request with questions", () => {
  it("reads the questions that can be answered", () => {
    const option = { label: "协商", description: "留有余地", value: "soft", recommended: true }
    const questions = [
      { ...question, multiSelect: "yes", extra: 1 },
      { ...question, id: "closed", allowCustomAnswer: false },
      {
        ...question,
        id: "choice",
        allowCustomAnswer: false,
        options: [option, { label: "诉讼" }, "都不", { description: "没有名称" }],
        multiSelect: true
      },
      { ...question, id: 7 },
      "?"
    ]
    expect(questionsOf(asked({ questions, reason: " 请确认 ", responseMode: "message" }))).toEqual([
      {
        requestId: "r1",
        createdAt: expect.any(String),
        reason: "请确认",
        dismissible: true,
        failedAnswers: 0,
        questions: [
          { ...question, multiSelect: false },
          {
            ...question,
            id: "choice",
            allowCustomAnswer: false,
            options: [option, { label: "诉讼", description: "" }, { label: "都不", description: "" }],
            multiSelect: true
          }
        ]
      }
    ])
  })

  it("is none without a question, and cannot be closed unanswered unless it says so", () => {
    expect(questionsOf(asked({ questions: [{}] }))).toEqual([])
    const [plain] = questionsOf(asked({ reason: " " }))
    expect(plain).toMatchObject({ dismissible: false })
    expect(plain).not.toHaveProperty("reason")
  })

  it("closes when it is resolved, or when nobody waits for it", () => {
    const failed = (detail: string) =>
      activity("provider.user-input.respond.failed", { requestId: "r1", detail }, 1)
    expect(questionsOf(asked({}), activity("user-input.resolved", { requestId: "r1" }))).toEqual([])
    expect(questionsOf(asked({}), failed("unknown pending user input request"))).toEqual([])
    const retried = questionsOf(asked({}), failed("timed out"), failed("unknown pending approval request"))
    expect(retried).toMatchObject([{ failedAnswers: 2 }])
  })
})

it("skips what it cannot read", () => {
  const unreadable = [null, [], "text", {}, { requestId: "" }].map((payload) =>
    activity("approval.requested", payload)
  )
  expect(derivePendingRequests(unreadable)).toEqual({ approvals: [], userInputs: [] })
})
