import * as Effect from "effect/Effect"
import { randomUUID } from "node:crypto"
import { afterAll, beforeAll, expect, it, vi } from "vitest"
import { Phone } from "../../../sandbox/computers/phone.testing.ts"
import { startTestSandbox, type TestSandbox } from "../../../sandbox/computers/sandbox.testing.ts"
import { normalizeBlockActionResponse } from "./blockActions"
import { blockMarkLocalKey, parseBlockMarks } from "./blockMarks"
import { splitVeskoraMarkdown } from "./replySegments"

let sandbox: TestSandbox
beforeAll(async () => {
  sandbox = await startTestSandbox()
})
afterAll(() => sandbox.stop())

it("finds what a computer has recorded of a block, once for however many requests", async () => {
  const phone = await Phone.pair((await Effect.runPromise(sandbox.office.state)).pairingLink)
  const socket = await phone.connect()
  const threadId = (await (await phone.fetch("/api/orchestration/shell")).json()).threads[0].id
  await socket.call("orchestration.dispatchCommand", {
    type: "thread.turn.start",
    commandId: randomUUID(),
    threadId,
    message: { messageId: randomUUID(), role: "user", text: "坏卡片", attachments: [] },
    runtimeMode: "full-access",
    interactionMode: "default",
    createdAt: new Date().toISOString()
  })
  const reply = await vi.waitFor(async () => {
    const { thread } = await (await phone.fetch(`/api/orchestration/threads/${threadId}`)).json()
    expect(thread.messages.at(-1)).toMatchObject({ role: "assistant", streaming: false })
    return thread.messages.at(-1)
  }, 10_000)

  // A broken block and one of an unknown kind stand before it, and dots in the message's id.
  const block = splitVeskoraMarkdown(reply.text, { streaming: false }).find(({ kind }) => kind === "block")
  const target = {
    messageId: reply.id,
    blockOrdinal: block?.kind === "block" ? block.ordinal : -1,
    action: "task"
  }
  const act = async () =>
    normalizeBlockActionResponse(await socket.call("veskora.block.action", { threadId, ...target }))
  const [first, again] = [await act(), await act()]
  expect(first).toMatchObject({ ok: true, mark: { label: "已建任务" } })
  expect(again).toEqual(first)
  const marks = parseBlockMarks(await socket.call("veskora.block.marks", { threadId }))
  expect([...marks]).toEqual([[blockMarkLocalKey(target), first.ok && first.mark]])
  socket.close()
})
