import { OrchestrationDispatchCommandError } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { expect, it } from "vitest"
import {
  afterNotSent,
  afterSent,
  EMPTY_MESSAGE_DRAFT,
  type MessageDraft,
  nextAttempt,
  whileSending,
  withText
} from "./messageDraft"

let uuids = 0
const fresh = { uuid: () => `uuid-${++uuids}`, now: 0 }
const typed = (text: string) => withText(EMPTY_MESSAGE_DRAFT, text)
const sent = (draft: MessageDraft) => {
  const attempt = nextAttempt(draft, fresh)!
  return { attempt, draft: whileSending(draft, attempt) }
}

it("sends no blanks", () => {
  expect(nextAttempt(typed(" \n"), fresh)).toBeNull()
})

it("sends the same message again when nobody knows whether it arrived", () => {
  const { attempt, draft } = sent(typed("起草律师函 "))
  expect(attempt.text).toBe("起草律师函")
  const lost = afterNotSent(draft, attempt, new Error("socket closed"))
  expect(lost).toMatchObject({ text: "起草律师函 ", rejection: "和电脑的连接断了，连上后请再发一次。" })
  expect(nextAttempt(lost, fresh)).toBe(attempt)
  expect(nextAttempt(withText(lost, "起草律师函"), fresh)).toBe(attempt)
  expect(nextAttempt(withText(lost, "起草起诉状"), fresh)?.messageId).not.toBe(attempt.messageId)
})

it("sends a new message after a refusal", () => {
  const { attempt, draft } = sent(typed("起草律师函"))
  const refusal = new OrchestrationDispatchCommandError({ message: "会话已归档" })
  const refused = afterNotSent(draft, attempt, refusal)
  expect(refused.rejection).toBe("会话已归档")
  expect(nextAttempt(refused, fresh)?.commandId).not.toBe(attempt.commandId)
})

it.each([
  ["起草律师函", ""],
  [" 起草律师函\n再问一句", "再问一句"],
  ["请起草律师函", "请起草律师函"]
])("keeps what was typed while a message was under way: %j", (text, left) => {
  const { attempt, draft } = sent(typed("起草律师函"))
  expect(afterSent(withText(draft, text), attempt).text).toBe(left)
})

it("sends one message at a time", () => {
  expect(nextAttempt(sent(typed("起草律师函")).draft, fresh)).toBeNull()
})

it("leaves the next message alone when the answer to the last one comes late", () => {
  const { attempt, draft } = sent(typed("好"))
  const next = withText(afterSent(draft, attempt), "好的，再写一份")
  expect(afterSent(next, attempt)).toBe(next)
  expect(afterNotSent(next, attempt, new Error("socket closed"))).toBe(next)
})

it("takes back the reason once the text changes", () => {
  const draft = { ...typed("起草"), rejection: "电脑没有连接" }
  expect(withText(draft, "起草")).toBe(draft)
  expect(withText(draft, "起草函").rejection).toBeNull()
})
