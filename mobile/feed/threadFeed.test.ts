import type {
  OrchestrationLatestTurn,
  OrchestrationMessage,
  OrchestrationSession,
  OrchestrationThreadActivity
} from "@quarnix/contracts/orchestration/threadContents"
import { describe, expect, it } from "vitest"
import { buildThreadFeed } from "./threadFeed"

const at = (second: number) => `2026-03-01T08:00:${String(second).padStart(2, "0")}.000Z`

const message = (id: string, second: number, more: object = {}) =>
  ({ id, role: "assistant", text: id, createdAt: at(second), ...more }) as OrchestrationMessage

let lastId = 0
const activity = (kind: string, second: number, payload: object = {}, more: object = {}) =>
  ({
    id: `a${++lastId}`,
    kind,
    payload,
    tone: "tool",
    summary: kind,
    turnId: "turn",
    createdAt: at(second),
    ...more
  }) as OrchestrationThreadActivity
const tool = (toolCallId: string, status: string, second: number, detail?: string) =>
  activity(`tool.${status === "running" ? "updated" : "completed"}`, second, {
    toolCallId,
    status,
    title: `用 ${toolCallId}`,
    detail
  })

const feedOf = (
  messages: ReadonlyArray<OrchestrationMessage>,
  activities: ReadonlyArray<OrchestrationThreadActivity>,
  session: object | null = null,
  latestTurn: object | null = null
) =>
  buildThreadFeed({
    messages,
    activities,
    session: session as OrchestrationSession | null,
    latestTurn: latestTurn as OrchestrationLatestTurn | null
  })
const working = { status: "running", activeTurnId: "turn" }

const linesOf = (
  activities: ReadonlyArray<OrchestrationThreadActivity>,
  session?: object,
  latestTurn?: object
) =>
  feedOf([], activities, session, latestTurn).map(
    (entry) =>
      entry.type === "activity" && [entry.activity.summary, entry.activity.detail, entry.activity.status]
  )

describe("the order", () => {
  it("is that of time, with messages before steps, and without replies that say nothing", () => {
    const feed = feedOf(
      [
        message("问题", 1, { role: "user" }),
        message("  ", 2),
        message("回答", 9),
        message("提示", 9, { role: "system" })
      ],
      [tool("b", "completed", 9), tool("a", "completed", 3)]
    )
    expect(feed.map((entry) => (entry.type === "message" ? entry.id : entry.activity.summary))).toEqual([
      "问题",
      "用 a",
      "回答",
      "用 b"
    ])
  })

  it("is kept around a message whose time cannot be read", () => {
    const messages = [message("一", 4), message("二", 5, { createdAt: "昨天" }), message("三", 9)]
    const feed = feedOf(messages, [tool("a", "completed", 1), tool("b", "completed", 6)])
    expect(feed.map((entry) => (entry.type === "message" ? entry.id : entry.activity.summary))).toEqual([
      "用 a",
      "一",
      "二",
      "用 b",
      "三"
    ])
  })

  it("keeps a reply without words that brings a file", () => {
    const file = message("", 1, { id: "m", veskora: { artifacts: [{ id: "f" }] } })
    expect(feedOf([file], [])).toHaveLength(1)
  })
})

describe("a step", () => {
  it("stands where it began, and says how it ended", () => {
    const activities = [
      tool("a", "running", 1),
      tool("b", "running", 2),
      tool("a", "completed", 3, " 三份\n材料 "),
      activity("tool.progress", 4),
      activity("tool.completed", 5, { agentId: "helper" })
    ]
    expect(linesOf(activities, working)).toEqual([
      ["用 a", "三份 材料", "success"],
      ["用 b", null, "running"]
    ])
    // Nobody is at it any more.
    expect(linesOf(activities)[1]).toEqual(["用 b", null, "neutral"])
  })

  it("tells a failure in Chinese or not at all", () => {
    const failed = (summary: string, text: string) =>
      activity("runtime.error", 1, { message: text }, { tone: "error", summary })
    expect(linesOf([failed("Runtime error", "socket hang up"), failed("模型出错", "余额不足")])).toEqual([
      ["运行出错了", null, "failure"],
      ["模型出错", "余额不足", "failure"]
    ])
  })

  it("says why the agent broke off, once", () => {
    const session = { status: "error", lastError: "余额不足", updatedAt: at(9) }
    const step = activity("runtime.error", 8, { message: "余额不足" }, { tone: "error", summary: "模型出错" })
    expect(linesOf([], session)).toEqual([["余额不足", null, "failure"]])
    expect(linesOf([step], session)).toEqual([["模型出错", "余额不足", "failure"]])
    expect(linesOf([], { ...session, status: "running" })).toEqual([])
    const silent = { ...session, lastError: null }
    expect(linesOf([], silent)).toEqual([["这次运行出错了。", null, "failure"]])
    expect(linesOf([step], silent, { turnId: "turn" })).toEqual([["模型出错", "余额不足", "failure"]])
  })

  it("says that an answer is not whole", () => {
    const stopped = { status: "ready", lastError: null, updatedAt: at(9) }
    const restarted = { status: "interrupted", lastError: "电脑重新启动，任务已中断。", updatedAt: at(9) }
    const turn = { state: "interrupted" }
    expect(linesOf([], stopped, turn)).toEqual([["运行已停止，回答不完整", null, "neutral"]])
    expect(linesOf([], restarted, turn)).toEqual([["电脑重新启动，任务已中断。", null, "neutral"]])
    expect(linesOf([], stopped, { state: "completed" })).toEqual([])
    expect(linesOf([], working, turn)).toEqual([])
  })

  it("holds a request and what the user said to it", () => {
    const asked = activity("user-input.requested", 1, { requestId: "q" })
    const answers = { tone: "协商", claims: ["本金", "利息"], more: { answers: ["七天"] } }
    const answered = activity("user-input.answer-submitted", 2, { requestId: "q", answers })
    const over = activity("user-input.resolved", 3, { requestId: "q" })
    const leave = activity("approval.requested", 4, { requestId: "l" }, { summary: "创建日程" })
    const given = activity("approval.resolved", 5, { requestId: "l" })
    expect(linesOf([asked, leave])).toEqual([
      ["等待回答", null, "neutral"],
      ["创建日程", "等你批准", "neutral"]
    ])
    expect(linesOf([asked, answered, over, leave, given])).toEqual([
      ["已回答", "协商 · 本金、利息 · 七天", "neutral"],
      ["创建日程", "已结束", "neutral"]
    ])
    expect(linesOf([asked, over])).toEqual([["提问已结束", null, "neutral"]])
    const passedOn = [message("async-answer:q", 2, { role: "user" })]
    expect(feedOf(passedOn, [asked, answered])).toHaveLength(1)
    expect(feedOf(passedOn, [asked])).toHaveLength(2)
  })
})

it("changes one entry when a reply grows, and one when a step goes on", () => {
  const [question, reply] = [message("问题", 1, { role: "user" }), message("回", 9)]
  const steps = [tool("a", "completed", 2), tool("b", "running", 3)]
  const before = feedOf([question, reply], steps, working)
  const kept = (after: typeof before) => after.map((entry, index) => entry === before[index])

  expect(kept(feedOf([question, { ...reply, text: "回答" }], steps, working))).toEqual([
    true,
    true,
    true,
    false
  ])
  const further = [...steps, tool("b", "completed", 4)]
  expect(kept(feedOf([question, reply], further, working))).toEqual([true, true, false, true])
})
