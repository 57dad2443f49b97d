import { OrchestrationDispatchCommandError } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { expect, it } from "vitest"
import {
  afterArrived,
  afterNotSent,
  afterTaken,
  EMPTY_MESSAGE_DRAFT,
  type MessageDraft,
  whileSending,
  withText
} from "./messageDraft"

let uuids = 0
const fresh = { uuid: () => `uuid-${++uuids}`, now: 0 }
const typed = (text: string) => withText(EMPTY_MESSAGE_DRAFT, text)
const send = (draft: MessageDraft) => {
  const sending = whileSending(draft, fresh)
  return { sending, message: sending.sent! }
}
const lostConnection = new Error("socket closed")

it("sends no blanks, and one message at a time", () => {
  const blank = typed(" \n")
  expect(whileSending(blank, fresh)).toBe(blank)
  const next = withText(send(typed("起草律师函")).sending, "再问一句")
  expect(whileSending(next, fresh)).toBe(next)
})

it("empties the field for what comes next", () => {
  const { message, sending } = send(typed("起草律师函 "))
  expect(message.text).toBe("起草律师函")
  expect(sending.text).toBe("")
  const taken = afterTaken(withText(sending, "再问一句"), message)
  expect(afterArrived(taken, taken.sent!)).toEqual(typed("再问一句"))
})

it("sends the same message again when nobody knows whether it arrived", () => {
  const { message, sending } = send(typed("起草律师函 "))
  const lost = afterNotSent(sending, message, lostConnection)
  expect(lost).toMatchObject({ text: "起草律师函", rejection: "和电脑的连接断了，连上后请再发一次。" })
  expect(send(lost).message).toEqual(message)
  expect(send(withText(lost, "起草律师函\n")).message).toEqual(message)
  expect(send(withText(lost, "起草起诉状")).message.messageId).not.toBe(message.messageId)
})

it("sends a new message after a refusal", () => {
  const { message, sending } = send(typed("起草律师函"))
  const refusal = new OrchestrationDispatchCommandError({ message: "会话已归档" })
  const refused = afterNotSent(withText(sending, "再问一句"), message, refusal)
  expect(refused).toEqual({ text: "起草律师函\n再问一句", sent: null, rejection: "会话已归档" })
})

it.each([
  ["起草律师函", ""],
  [" 起草律师函\n再问一句", "再问一句"],
  ["请起草律师函", "请起草律师函"]
])("takes a message out of %j when it did arrive", (text, left) => {
  const { message, sending } = send(typed("起草律师函"))
  const lost = withText(afterNotSent(sending, message, lostConnection), text)
  expect(afterArrived(lost, lost.sent!)).toEqual(typed(left))
})

it("leaves the draft alone when the answer comes after the message itself", () => {
  const { message, sending } = send(typed("好"))
  const next = withText(afterArrived(sending, message), "好的，再写一份")
  expect(afterTaken(next, message)).toBe(next)
  expect(afterNotSent(next, message, lostConnection)).toBe(next)
})

it("takes back the reason once the text changes", () => {
  const draft = { ...typed("起草"), rejection: "电脑没有连接" }
  expect(withText(draft, "起草")).toBe(draft)
  expect(withText(draft, "起草函").rejection).toBeNull()
})
