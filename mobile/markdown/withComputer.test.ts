import type { VeskoraFileChunk } from "@quarnix/contracts/product/fileChunks"
import { randomUUID } from "node:crypto"
import { readFileSync, symlinkSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { afterAll, beforeAll, expect, it, vi } from "vitest"
import type { Phone, PhoneSocket } from "../../sandbox/computers/phone.testing.ts"
import { pairPhone, startTestSandbox, type TestSandbox } from "../../sandbox/computers/sandbox.testing.ts"
import { files } from "../platform/storage/files/files"
import { normalizeBlockActionResponse } from "./blocks/blockActions"
import { blockMarkLocalKey, parseBlockMarks } from "./blocks/blockMarks"
import { splitVeskoraMarkdown } from "./blocks/replySegments"
import { exportComputerDocument, prepareExportMarkdown } from "./export/exportComputerDocument"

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
  }, 60_000)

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

const exported = async (format: "docx" | "pdf", markdown: string, chunkBytes: number) => {
  const client = {
    exportChunk: (request: object) => socket.call<VeskoraFileChunk>("veskora.documents.exportChunk", request)
  }
  const document = await exportComputerDocument({ client, title: "起诉状", markdown, format, chunkBytes })
  return { ...document, content: Buffer.from((await files.readBytes(document.path))!).toString("latin1") }
}

it.each([
  ["docx", "PK"],
  ["pdf", "%PDF"]
] as const)("gets a reply as a whole %s file", async (format, beginning) => {
  const { content, mimeType, name } = await exported(format, "# 起诉状\n\n**原告**：张某某", 500)
  expect(content.slice(0, beginning.length)).toBe(beginning)
  expect([name, mimeType]).toEqual([`起诉状.${format}`, expect.stringContaining("application/")])
})

it("gets the pictures of a case in its documents, and none that lies elsewhere or is broken", async () => {
  const { projects } = await (await phone.fetch("/api/orchestration/shell")).json()
  const { workspaceRoot } = projects.find((each: { title: string }) => each.title.includes("周砚秋"))
  const evidence = path.join(sandbox.officeCases, workspaceRoot.split("\\").at(-1), "证据")
  const scan = readFileSync(path.join(evidence, "借条扫描件.png"))
  writeFileSync(path.join(evidence, "半张.png"), scan.subarray(0, 2000))
  writeFileSync(path.join(sandbox.officeCases, "别案.png"), scan)
  symlinkSync(path.join(sandbox.officeCases, "别案.png"), path.join(evidence, "别案.png"))
  const picturesIn = async (...names: ReadonlyArray<string>) => {
    const text = names.map((name) => `![图](证据/${name})`).join("\n\n")
    const markdown = prepareExportMarkdown([text], workspaceRoot)
    const word = await exported("docx", markdown, 100_000)
    const pdf = await exported("pdf", markdown, 100_000)
    return [word.content.split("word/media/").length - 1, pdf.content.split("/Subtype /Image").length - 1]
  }
  const unavailable = ["半张.png", "别案.png", "没有.png"]
  expect(await picturesIn(...unavailable)).toEqual([0, 0])
  // A Word file names each of its parts twice.
  expect(await picturesIn(...unavailable, "借条扫描件.png")).toEqual([2, 1])
})
