import { MessageId, TurnId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { finalReplies } from "./finalReplies"

const reply = (id: string, turn: string | null, streaming = false) => ({
  id: MessageId.make(id),
  role: "assistant" as const,
  turnId: turn === null ? null : TurnId.make(turn),
  streaming
})

it("only the last word of a turn that has ended is an answer to work with", () => {
  const messages = [
    reply("a", "1"),
    reply("b", "1"),
    { ...reply("ask", "1"), role: "user" as const },
    reply("c", "2"),
    reply("d", "2", true),
    reply("e", "3"),
    reply("greeting", null)
  ]
  expect([...finalReplies(messages, "3")]).toEqual(["b"])
  expect([...finalReplies(messages, null)]).toEqual(["b", "e"])
  // A plan is a final reply, even if the agent goes on to say that it is ready.
  expect([...finalReplies(messages, "3", new Set(["a", "e"]))]).toEqual(["a", "b"])
})
