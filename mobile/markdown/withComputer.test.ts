import { randomUUID } from "node:crypto"
import { afterAll, beforeAll, expect, it, vi } from "vitest"
import type { Phone, PhoneSocket } from "../../sandbox/computers/phone.testing.ts"
import { pairPhone, startTestSandbox, type TestSandbox } from "../../sandbox/computers/sandbox.testing.ts"
import { files } from "../platform/storage/files/files"
import { normalizeBlockActionResponse } from "./blocks/blockActions"
import { blockMarkLocalKey, parseBlockMarks } from "./blocks/blockMarks"
import { splitVeskoraMarkdown } from "./blocks/replySegments"
import { exportComputerDocument } from "./export/exportComputerDocument"

let sandbox: TestSandbox
let phone: Phone
let socket: PhoneSocket
beforeAll(async () => {
  sandbox = await startTestSandbox()
  phone = await pairPhone(sandbox.office)
  socket = await phone.connect()
})
afterAll(async () => {
  socket.close()
  await sandbox.stop()
})

it("finds what a computer has recorded of a block, once for however many requests", async () => {
  const { threads } = await (await phone.fetch("/api/orchestration/shell")).json()
  const inCase = ({ projectId }: { projectId: string }) => projectId !== "veskora-workbench"
  const threadId = threads.find(inCase).id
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
})

it.each([
  ["docx", "PK"],
  ["pdf", "%PDF"]
] as const)("gets a reply as a whole %s file", async (format, beginning) => {
  const { mimeType, name, path } = await exportComputerDocument({
    client: { exportChunk: (request) => socket.call("veskora.documents.exportChunk", request) },
    title: "起诉状",
    markdown: "# 起诉状\n\n**原告**：张某某",
    format,
    chunkBytes: 500
  })
  const bytes = await files.readBytes(path)
  expect(new TextDecoder().decode(bytes!)).toMatch(new RegExp(`^${beginning}`))
  expect([name, mimeType]).toEqual([`起诉状.${format}`, expect.stringContaining("application/")])
})
