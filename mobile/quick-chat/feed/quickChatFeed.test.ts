import type { QuickTurnStep } from "@quarnix/contracts/ai/quickConversation"
import { expect, it } from "vitest"
import type { QuickStoredTurn, QuickTurnStatus } from "../store/quickConversations"
import { earlierBrokenTurns } from "./brokenAnswers"
import { lastAttempts } from "./lastAttempts"
import { buildQuickChatFeed, mergeQuickTurns } from "./quickChatFeed"

const at = (seconds: number) => new Date(Date.UTC(2026, 2, 1, 9, 0, seconds)).toISOString()

const step = (detail: string): QuickTurnStep => ({ kind: "web_search", title: "搜索：利息", detail })

const stored = (
  id: number,
  text: string,
  status: QuickTurnStatus,
  steps = [step("找到 3 条")]
): QuickStoredTurn => ({
  status,
  turn: {
    id: `turn-${id}`,
    conversationId: "c",
    ranOn: "phone",
    deviceId: "d",
    user: { text: "问", createdAt: at(id * 10), attachments: [] },
    answer: { text, status: status === "running" ? "stopped" : status, completedAt: at(id * 10 + 5) },
    steps
  }
})

const grown = ({ status, turn }: QuickStoredTurn, text: string): QuickStoredTurn => ({
  status,
  turn: { ...turn, answer: { ...turn.answer, text } }
})

it("a piece of an answer makes one new entry, and leaves all others as they are", () => {
  const before = [stored(1, "答", "completed"), stored(2, "再答", "completed")]
  const live = stored(3, "正", "running")
  const feed = buildQuickChatFeed(mergeQuickTurns(before, live))
  const next = buildQuickChatFeed(mergeQuickTurns(before, grown(live, "正在")))
  expect(feed).toHaveLength(9)
  expect(next.filter((entry, index) => entry !== feed[index])).toEqual([
    expect.objectContaining({ id: "turn-3:assistant" })
  ])
})

it.each([
  ["running", "正在查询", ["user", "step", "assistant"]],
  ["stopped", "正在查询", ["user", "step"]],
  ["failed", "查询失败", ["user", "step"]]
] as const)("a turn that is %s and has said nothing", (status, detail, expected) => {
  const [question, steps, answer] = buildQuickChatFeed([
    stored(1, status === "running" ? "答" : "", status, [step(detail)])
  ])
  const kinds = [question, steps, answer].flatMap((entry) =>
    entry === undefined ? [] : [entry.type === "message" ? entry.message.role : "step"]
  )
  expect(kinds).toEqual(expected)
})

it.each([
  ["its new answer begins", [stored(1, "先看", "failed"), stored(2, "", "running")], [2]],
  ["the new answer ends sooner", [stored(1, "先看合同", "failed"), stored(2, "先", "failed")], [1]],
  ["it fails once more", [stored(1, "先看", "failed"), stored(2, "先看", "failed")], [2]],
  [
    "it is answered at last",
    [stored(1, "先看合同", "failed"), stored(2, "", "failed"), stored(3, "看", "completed")],
    [3]
  ],
  ["it was stopped before a word came", [stored(1, "", "stopped"), stored(2, "答", "completed")], [2]],
  ["it was stopped in its answer", [stored(1, "先看", "stopped"), stored(2, "答", "completed")], [1, 2]],
  ["its first answer was complete", [stored(1, "答", "completed"), stored(2, "再答", "completed")], [1, 2]]
] as const)("a question that is asked again, when %s", (_, turns, expected) => {
  expect(lastAttempts(turns).map(({ turn }) => turn.id)).toEqual(expected.map((id) => `turn-${id}`))
})

it("a question about the next paper does not hide the one whose answer failed, though both papers have one name", () => {
  const about = (id: number, ocrText: string, status: QuickTurnStatus): QuickStoredTurn => {
    const { turn } = stored(id, "", status)
    const attachments = [{ kind: "image", name: "图片.png", ocrText } as const]
    return { status, turn: { ...turn, user: { ...turn.user, attachments } } }
  }
  const turns = [about(1, "借条", "failed"), about(2, "借条", "failed"), about(3, "收条", "completed")]
  expect(lastAttempts(turns)).toEqual(turns.slice(1))
})

it("tells of each answer that broke off, but for the last one, which has its banner", () => {
  const turns = [
    stored(1, "先看", "stopped"),
    stored(2, "答", "completed"),
    stored(3, "先看", "failed"),
    stored(4, "再看", "stopped")
  ]
  expect([...earlierBrokenTurns(turns).values()]).toMatchObject([
    { turnId: "turn-1", state: "interrupted", reason: "本轮已停止，已保留已生成的内容。" },
    { turnId: "turn-3", state: "error", reason: "这一轮没能完成。" }
  ])
})
