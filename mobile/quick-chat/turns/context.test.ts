import type { QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import { expect, it } from "vitest"
import { buildQuickChatSystemPrompt } from "../prompt/quickChatSystemPrompt"
import type { QuickStoredTurn, QuickTurnStatus } from "../store/quickConversations"
import { buildQuickContextMessages } from "./contextMessages"

const TIME = "2026-03-01T09:00:00.000Z"

const stored = (text: string, status: QuickTurnStatus = "completed"): QuickStoredTurn => ({
  status,
  turn: {
    id: text,
    conversationId: "c",
    ranOn: "phone",
    deviceId: "d",
    user: { text, createdAt: TIME, attachments: [] },
    answer: { text: `${text}的回答`, status: status === "running" ? "stopped" : status, completedAt: TIME },
    steps: []
  }
})

const context = (
  earlier: ReadonlyArray<QuickStoredTurn>,
  contextWindow: number,
  user: Partial<QuickTurn["user"]> = {}
) =>
  buildQuickContextMessages(
    earlier,
    { text: "现在问", createdAt: TIME, attachments: [], ...user },
    { id: "m", label: "m", supportsTools: true, supportsVision: false, contextWindow, maxOutputTokens: 1000 },
    "规则"
  ).map(({ content }) => content)

it("tells only what was answered to the end, and as much of it as the model can read", () => {
  const turns = [stored("一".repeat(30)), stored("三"), stored("现在问", "failed")]
  const long = "一".repeat(30)
  expect(context(turns, 64_000)).toEqual(["规则", long, `${long}的回答`, "三", "三的回答", "现在问"])
  // Ten characters need seven tokens, so they don't fit into six.
  const without = (count: number) => expect.stringMatching(new RegExp(`^规则\n\n这段对话较早的 ${count} 轮`))
  expect(context(turns, 1007)).toEqual([without(1), "三", "三的回答", "现在问"])
  expect(context(turns, 1006)).toEqual([without(2), "现在问"])
})

it("says that a question is missing whose answer was stopped, unless it was asked again", () => {
  const missing = expect.stringMatching(/^规则\n\n这段对话较早的 1 轮.*因回答中断没有附上/)
  const stopped = stored("停了", "stopped")
  expect(context([stopped, stored("三")], 64_000)).toEqual([missing, "三", "三的回答", "现在问"])
  expect(context([stopped, stored("停了")], 64_000)).toEqual(["规则", "停了", "停了的回答", "现在问"])
  // Questions that consist only of files all have the same text.
  const attachments = [{ kind: "file", name: "合同.pdf", ocrText: "甲方" }] as const
  expect(context([stored("现在问", "stopped")], 64_000, { attachments })[0]).toEqual(missing)
})

it("puts what was read in attachments behind the question", () => {
  const attachments = [
    { kind: "file", name: "合同.pdf", ocrText: "甲方" },
    { kind: "image", name: "空白.jpg" }
  ] as const
  expect(context([], 64_000, { text: "", attachments }).at(-1)).toBe("【文件：合同.pdf】\n甲方")
})

it("marks papers as the model is told to know them, because they may be the other side's", () => {
  for (const kind of ["file", "image"] as const) {
    const [mark] = /^【.+?：/.exec(
      context([], 64_000, { text: "", attachments: [{ kind, name: "甲", ocrText: "乙" }] }).at(-1)!
    )!
    expect(buildQuickChatSystemPrompt(new Date(TIME), false)).toContain(`「${mark}」`)
  }
})
