import { beforeEach, expect, it } from "vitest"
import { files } from "../../platform/storage/files/files"
import { deriveDocumentTitle } from "./documentTitle"
import { type DocumentExportClient, exportComputerDocument } from "./exportComputerDocument"

const FOLDER = "cache/message-exports"
const FILE = Uint8Array.of(1, 2, 3, 4, 5)

/** A computer that makes documents. Each answer has the next of `versions`; the last one is repeated. */
const computer = (name: string, versions: ReadonlyArray<string> = ["1"], bytes = FILE) => {
  const offsets: Array<number> = []
  const exportChunk: DocumentExportClient["exportChunk"] = async ({ length, offset }) => {
    offsets.push(offset)
    return {
      data: Buffer.from(bytes.slice(offset, offset + length)).toString("base64url"),
      totalBytes: bytes.length,
      version: versions[offsets.length - 1] ?? versions.at(-1)!,
      name,
      mimeType: "application/test"
    }
  }
  return { client: { exportChunk }, offsets }
}
const document = { title: "起诉状", markdown: "正文", format: "docx", chunkBytes: 2 } as const

beforeEach(() => files.remove(FOLDER))

it("puts a document together, under a name that leads nowhere else", async () => {
  const { client, offsets } = computer("../../../app.db")
  const progress: Array<number> = []
  const exported = await exportComputerDocument({
    ...document,
    client,
    onProgress: (written, total) => progress.push(written / total)
  })
  expect(exported.path).toMatch(/^cache\/message-exports\/\d+-docx-0\/app\.db$/)
  expect(await files.readBytes(exported.path)).toEqual(FILE)
  expect(offsets).toEqual([0, 2, 4])
  expect(progress).toEqual([0.4, 0.8, 1])
})

it("begins again once when the computer made it anew meanwhile", async () => {
  const again = await exportComputerDocument({ ...document, ...computer("..", ["1", "2"]) })
  expect(again.path).toMatch(/-docx-1\/起诉状\.docx$/)
  const changing = computer("a", ["1", "2", "3", "4"])
  await expect(exportComputerDocument({ ...document, ...changing })).rejects.toThrow("请重试")
  expect(changing.offsets).toHaveLength(4)
})

it.each([
  ["an empty chunk", (data: string, offset: number) => (offset === 0 ? data : "")],
  ["a chunk longer than asked for", (data: string) => data + data],
  ["what is no base64url", () => "+/=="]
])("refuses %s and leaves nothing behind", async (_, spoil) => {
  const { client } = computer("a.docx")
  const exportChunk: DocumentExportClient["exportChunk"] = async (request) => {
    const chunk = await client.exportChunk(request)
    return { ...chunk, data: spoil(chunk.data, request.offset) }
  }
  await expect(exportComputerDocument({ ...document, client: { exportChunk } })).rejects.toThrow(
    "无效的文件分块"
  )
  expect(await files.list(FOLDER)).toEqual([])
})

it("ends when it is cancelled, and forgets what was exported the day before", async () => {
  await files.write(`${FOLDER}/${Date.now() - 90_000_000}-docx-0/旧.docx`, "旧")
  const cancelling = new AbortController()
  const { client } = computer("a.docx")
  const exporting = exportComputerDocument({
    ...document,
    client,
    signal: cancelling.signal,
    onProgress: () => cancelling.abort()
  })
  await expect(exporting).rejects.toMatchObject({ name: "AbortError" })
  expect(await files.list(FOLDER)).toEqual([])
})

it.each([
  ["```\n# 代码\n```\n# **起诉状**: 甲/乙 ##", "对话", "起诉状 甲乙"],
  ["## 小标题\n# **", "新快速问答", "快速问答文书"],
  ["# 与____公司的[合同](a.md)", "", "与____公司的合同"],
  ["正文", "1. 赔偿：`2N`", "赔偿：2N"],
  [`# ${"长".repeat(100)}`, "", "长".repeat(80)]
])("calls %j in %j %s", (markdown, conversation, expected) => {
  expect(deriveDocumentTitle(markdown, conversation)).toBe(expected)
})
