import type {
  VeskoraAssistantCard,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import { QUIET_SNAPSHOT } from "../data/stewardSnapshot.testing"
import { type ChatInput, chatRows, newsOf, reusedRows } from "./chatRows"

const NINE = Date.parse("2026-12-14T09:00:00+08:00")
const at = (minutes: number) => new Date(NINE + minutes * 60_000).toISOString()

const card = (id: string, fields: Partial<VeskoraAssistantCard> = {}): VeskoraAssistantCard => ({
  id,
  version: 1,
  class: "info",
  kind: "finding",
  status: "pending",
  headline: [],
  createdAt: at(1),
  ...fields
})

const said = (id: string, minutes: number, role = "user") => ({
  id,
  role,
  content: id,
  createdAt: at(minutes)
})

const rowsOf = (fields: Partial<VeskoraAssistantSnapshot>, queuedIds: ReadonlyArray<string> = []) => {
  const snapshot = { ...QUIET_SNAPSHOT, messages: [said("q", 0)], ...fields }
  const input: ChatInput = {
    snapshot,
    messages: snapshot.messages ?? [],
    project: null,
    queuedIds,
    expandedIds: new Set(),
    showsSnoozed: false,
    plays: [],
    now: NINE
  }
  return chatRows(input)
}

const keys = (rows: ReturnType<typeof rowsOf>) => rows.map(({ key }) => key).join(" ")

const ANSWERED = [said("q", 0), said("a", 30, "assistant")]
const ONLY_CARD = { ...said("c", 31, "assistant"), content: "" }

it.each<[string, Partial<VeskoraAssistantSnapshot>, ReadonlyArray<string>, string]>([
  ["a question without an answer was broken off", {}, [], "msg-q broken"],
  [
    "one that waits for the computer was not",
    { messages: [said("queued-1", 0)] },
    ["queued-1"],
    "msg-queued-1"
  ],
  ["nor one that is on its way", { messages: [said("queued-1", 0)] }, [], "msg-queued-1"],
  ["nor one that is being answered", { conversationStatus: "running" }, [], "msg-q thinking"],
  [
    "a failure is said beside cards too",
    { conversationStatus: "error", doing: [card("d")] },
    [],
    "msg-q doing-d broken"
  ],
  [
    "an answer of which nothing can be read yet has no bubble",
    {
      conversationStatus: "running",
      messages: [said("q", 0), { ...said("a", 1, "assistant"), content: '```veskora:brief\n{"items": [' }]
    },
    [],
    "msg-q thinking"
  ],
  [
    "a card that was the whole answer stays with its question once it is done",
    {
      messages: [...ANSWERED, said("r", 31), ONLY_CARD, said("s", 40), said("b", 41, "assistant")],
      doneToday: [card("done", { status: "done", settledAt: at(60) })],
      cardMessageIds: { done: "c" }
    },
    [],
    "msg-q msg-a msg-r receipt-done msg-s msg-b"
  ],
  [
    "notices in a row are one group, until something is said",
    { messages: ANSWERED, infoCards: [card("1"), card("2"), card("3", { createdAt: at(31) })] },
    [],
    "msg-q info-group-1 msg-a info-group-3"
  ]
])("%s", (_, fields, queuedIds, expected) => expect(keys(rowsOf(fields, queuedIds))).toBe(expected))

it("the latest answer is shown whole, also if only a card came after it", () => {
  const latest = rowsOf({ messages: [...ANSWERED, ONLY_CARD] }).at(-1)
  expect(latest).toMatchObject({ key: "msg-a", hasLaterActivity: false })
})

it("an answer that brings one message more leaves the other rows as they are", () => {
  const before = rowsOf({ messages: ANSWERED, infoCards: [card("1")] })
  expect(reusedRows(before, rowsOf({ messages: ANSWERED, infoCards: [card("1")], generatedAt: at(9) }))).toBe(
    before
  )
  const after = reusedRows(before, rowsOf({ messages: [...ANSWERED, said("b", 40)], infoCards: [card("1")] }))
  expect(after.slice(0, 2).every((row, index) => row === before[index])).toBe(true)
  expect(keys(after)).toBe("msg-q info-group-1 msg-a msg-b broken")
})

it("a notice that joins a group and more of an answer are news, as they move the cards", () => {
  const newsWith = (content: string, ...notices: ReadonlyArray<string>) =>
    newsOf(
      rowsOf({
        messages: [{ ...ANSWERED[1]!, content }],
        infoCards: notices.map((id) => card(id, { createdAt: at(31) }))
      })
    )
  const before = newsWith("两份", "1")
  expect(newsWith("两份", "1")).toBe(before)
  expect(newsWith("两份判决书", "1")).not.toBe(before)
  expect(newsWith("两份", "1", "2")).not.toBe(before)
})
