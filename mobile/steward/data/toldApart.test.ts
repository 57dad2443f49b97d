import type {
  VeskoraAssistantCard,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import { toldApart } from "./toldApart"

const card = (id: string, text: string): VeskoraAssistantCard => ({
  id,
  version: 1,
  status: "pending",
  class: "confirm",
  kind: "doc_insert",
  headline: [{ text }],
  createdAt: ""
})

it("two cards with one id are both there, and neither is decided here; one that came twice is one", () => {
  const { waiting, snoozed } = toldApart({
    waiting: [card("a", "归卷"), card("b", "上诉"), card("c", "催款"), card("c", "催款")],
    doing: [],
    doneToday: [],
    snoozed: [card("b", "撤诉")]
  } as unknown as VeskoraAssistantSnapshot)
  const cards = [...waiting, ...snoozed!]
  expect(cards.map(({ headline, version }) => [headline[0]!.text, version])).toEqual([
    ["归卷", 1],
    ["上诉", undefined],
    ["催款", 1],
    ["撤诉", undefined]
  ])
  expect(new Set(cards.map(({ id }) => id)).size).toBe(cards.length)
})
