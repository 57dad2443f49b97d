import type {
  VeskoraAssistantCard,
  VeskoraAssistantMessage,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import { QUIET_SNAPSHOT } from "../data/stewardSnapshot.testing"
import { unansweredQuestion } from "./unansweredQuestion"

const at = (minute: number) => `2026-12-14T09:${minute}:00+08:00`

const QUESTION: VeskoraAssistantMessage = {
  id: "question",
  role: "user",
  content: "传票归档了吗？",
  createdAt: at(20)
}

const said = (content: string, fields: Partial<VeskoraAssistantMessage> = {}): VeskoraAssistantMessage => ({
  id: "answer",
  role: "assistant",
  content,
  createdAt: at(21),
  ...fields
})

const card = (minute: number, fields: Partial<VeskoraAssistantCard> = {}): VeskoraAssistantCard => ({
  id: "card",
  version: 2,
  class: "confirm",
  kind: "file_triage",
  status: "done",
  headline: [],
  createdAt: at(minute),
  settledAt: at(40),
  ...fields
})

const HINT = "```veskora:case_hint\n{}\n```"

it.each<[string, boolean, ReadonlyArray<VeskoraAssistantMessage>, Partial<VeskoraAssistantSnapshot>]>([
  ["nothing", false, [QUESTION], {}],
  ["words", true, [QUESTION, said("归档了。")], {}],
  ["words before it", false, [said("早上好。"), QUESTION], {}],
  ["an empty message", false, [QUESTION, said("")], {}],
  ["notes for the computer", false, [QUESTION, said(HINT)], {}],
  ["words, and then notes for the computer", true, [QUESTION, said("归档了。"), said(HINT)], {}],
  ["a block that is still on its way", false, [QUESTION, said("```ves")], { conversationStatus: "running" }],
  ["a patrol", true, [QUESTION, said("", { role: "user", patrol: { trigger: "noon" } })], {}],
  ["a card that waits", true, [QUESTION, said("")], { waiting: [card(21, { status: "pending" })] }],
  ["a card that was approved since", true, [QUESTION], { doneToday: [card(21)] }],
  ["an older card that was approved since", false, [QUESTION, said("")], { doneToday: [card(10)] }],
  ["a notice that came by itself", false, [QUESTION], { infoCards: [card(30, { status: "pending" })] }],
  ["a notice", true, [QUESTION, said("")], { infoCards: [card(21, { status: "pending" })] }],
  ["a card that was turned down since", true, [QUESTION, said("")], { cardMessageIds: { gone: "answer" } }],
  ["a card right below it", true, [QUESTION], { cardMessageIds: { gone: "question" } }],
  ["a card of an earlier answer", false, [said("看。"), QUESTION], { cardMessageIds: { gone: "answer" } }]
])("whether a question is answered by %s: %s", (_, isAnswered, messages, fields) => {
  expect(unansweredQuestion({ ...QUIET_SNAPSHOT, messages, ...fields })).toBe(isAnswered ? null : QUESTION)
})
