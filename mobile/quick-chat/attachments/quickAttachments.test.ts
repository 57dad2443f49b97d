import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest"
import { startTestAi, type TestAi } from "../../../sandbox/ai/ai.testing.ts"
import type { FilePath } from "../../platform/storage/files/filePath"
import { type QuickApp, startQuickApp } from "../quickApp.testing"
import { textFromOcrResponse } from "./ocrText"
import { completeQuickAttachment, type QuickAttachment, quickAttachmentStatusText } from "./quickAttachment"

let ai: TestAi
let app: QuickApp
let attachments: ReturnType<QuickApp["makeQuickAttachments"]>

const DRAFT = "quick-chat:home"
const FOLDER: FilePath = "document/composer-attachments"

const picked = async (name: string) => {
  const path: FilePath = `${FOLDER}/${name}`
  await app.files.write(path, "%PDF")
  return { type: "file", id: name, name, mimeType: "", sizeBytes: 4, fileUri: path } as const
}

let shown: () => ReadonlyArray<QuickAttachment>
const statuses = () => shown().map(quickAttachmentStatusText)
const inDraft = () => app.getComposerDraftSnapshot(DRAFT).attachments.map(({ name }) => name)
const settled = () => vi.waitUntil(() => shown().every(({ status }) => status !== "recognizing"), 10_000)
const recognitions = () => ai.requests.all.filter(({ request }) => request.endsWith("/ocr/recognize")).length
const left = async () => (await app.files.list(FOLDER)).map(({ name }) => name)

beforeAll(async () => {
  ai = await startTestAi()
})
afterAll(() => ai.stop())
beforeEach(async () => {
  app = await startQuickApp(ai)
  attachments = app.makeQuickAttachments(DRAFT)
  shown = () => app.appAtomRegistry.get(attachments.attachmentsAtom)
})

it("reads what stands in files, which stay for a computer until their question is gone", async () => {
  attachments.add([await picked("合同.pdf"), await picked("空白.pdf")])
  expect(statuses()).toEqual(["识别中…", "识别中…"])
  await settled()
  expect(statuses()).toEqual([expect.stringMatching(/^已识别 \d+ 字$/), "没有识别出文字"])
  expect(shown()[0]?.ocrText).toMatch(/^借款合同\n出借人：周砚秋　借款人：贺临川\n\| 项目[^]*\n\n出借人将/)
  expect(await left()).toHaveLength(2)
  app.removeQuickFiles(attachments.take())
  await vi.waitUntil(async () => (await left()).length === 0)
  expect(inDraft()).toEqual([])
})

it("whoever leaves what she is asking finds her photographs again, and what was read in them", async () => {
  attachments.add([await picked("合同.pdf"), await picked("其他.pdf")])
  attachments.remove("其他.pdf")
  await settled()
  const [read] = shown()
  attachments.end()
  expect(inDraft()).toEqual(["合同.pdf"])

  attachments = app.makeQuickAttachments(DRAFT)
  ai.ai.faults.set({ on: [], calls: [{ call: "/v1/ocr/recognize", as: "html", times: 1 }] })
  attachments.takeFromDraft()
  expect(shown()).toEqual([read])
  attachments.takeFromDraft()
  expect(shown()).toEqual([read])
  ai.ai.faults.reset()
})

it("what waits in the draft is not recognised before its question is sent, and deleted with that", async () => {
  const files = [await picked("借条.pdf"), await picked("收条.pdf"), await picked("合同.docx")]
  const closed = attachments
  closed.end()
  attachments = app.makeQuickAttachments(DRAFT)
  const before = recognitions()
  closed.add(files)
  attachments.takeFromDraft()
  await settled()
  // The service reads no Word files.
  expect(statuses()).toEqual(["发送时识别", "发送时识别", "识别失败 · 重试"])
  expect(recognitions()).toBe(before)
  attachments.remove("合同.docx")

  const sending = attachments.readForSending()
  attachments.remove("收条.pdf")
  expect(await sending).toBeNull()
  expect(await attachments.readForSending()).toEqual(shown())
  expect(statuses()).toEqual([expect.stringMatching(/^已识别/)])
  attachments.remove("借条.pdf")
  await vi.waitUntil(async () => (await left()).length === 0)
})

it("a question does not go out without a file that failed and is being tried again", async () => {
  attachments.end()
  attachments.add([await picked("借条.pdf"), await picked("收条.pdf")])
  attachments = app.makeQuickAttachments(DRAFT)
  attachments.takeFromDraft()
  const call = "/v1/ocr/recognize"
  ai.ai.faults.set({
    on: [],
    calls: [
      { call, as: "html", times: 1 },
      { call, as: "slow", delayMs: 300, times: 1 },
      { call, as: "slow", delayMs: 1000, times: 1 }
    ]
  })
  const sending = attachments.readForSending()
  await vi.waitUntil(() => statuses().includes("识别失败 · 重试"))
  for (const { id } of shown()) attachments.retry(id)
  expect(await sending).toBeNull()
  await settled()
  expect(await attachments.readForSending()).toEqual(shown())
  expect(shown().map(({ status }) => status)).toEqual(["done", "done"])
})

it.each([
  ["there", (field: typeof attachments, question: ReadonlyArray<QuickAttachment>) => field.restore(question)],
  [
    "after its field was left",
    (field: typeof attachments, question: ReadonlyArray<QuickAttachment>) => {
      field.end()
      field.restore(question)
    }
  ]
])("photographs of a question that comes back unsent %s are not recognised again", async (_, comeBack) => {
  attachments.add([await picked("借条.pdf")])
  await settled()
  const read = shown()
  const before = recognitions()
  comeBack(attachments, attachments.take())
  attachments.end()
  attachments = app.makeQuickAttachments(DRAFT)
  attachments.takeFromDraft()
  expect(shown()).toEqual(read)
  expect(recognitions()).toBe(before)
})

it("takes five, however many are added at once, and leaves no file of the others", async () => {
  const files = await Promise.all(["1", "2", "3", "4", "5", "6", "7"].map((name) => picked(`${name}.pdf`)))
  expect(attachments.add(files.slice(0, 3))).toBe(0)
  expect(attachments.add(files.slice(3))).toBe(2)
  expect(shown()).toHaveLength(5)
  await settled()
  expect(await left()).toHaveLength(5)
})

it("loses none that wait in the draft or come back unsent, although they are too many for one question", async () => {
  const names = ["1", "2", "3", "4", "5", "6", "7"].map((name) => `${name}.pdf`)
  const files = await Promise.all(names.map(picked))
  attachments.add(files.slice(0, 4))
  await settled()
  const unsent = attachments.take()
  attachments.add(files.slice(4))
  attachments.restore(unsent)
  expect(shown()).toHaveLength(5)
  expect(inDraft().toSorted()).toEqual(names)
  expect(await left()).toHaveLength(7)

  attachments.remove("5.pdf")
  attachments.remove("6.pdf")
  attachments.takeFromDraft()
  expect(shown().map(({ name }) => name)).toEqual(["7.pdf", "1.pdf", "2.pdf", "3.pdf", "4.pdf"])
  await settled()
})

it("what failed can be tried again, and what was removed stays away", async () => {
  ai.ai.faults.set({ on: [], calls: [{ call: "/v1/ocr/recognize", as: "html", times: 1 }] })
  attachments.add([await picked("合同.pdf")])
  await settled()
  expect(shown()[0]).toMatchObject({ status: "failed", error: "服务暂时不可用，过一会儿再试。" })
  attachments.retry("合同.pdf")
  attachments.add([await picked("其他.pdf")])
  attachments.remove("其他.pdf")
  await settled()
  expect(shown().map(({ name, status }) => [name, status])).toEqual([["合同.pdf", "done"]])
  expect(shown()[0]).not.toHaveProperty("error")
})

it.each([
  [{ segments: [{ text: "甲 乙 丙 ， a b 丁" }] }, "甲乙丙， a b 丁"],
  [{ segments: [{ text: "１０００ ２０００" }] }, "１０００ ２０００"],
  [
    {
      segments: [
        { text: "二", page: 2 },
        { text: "一", page: "9" }
      ],
      tables: [{ markdown: "|表|" }, 3]
    },
    "一\n|表|\n\n二"
  ],
  ["nothing", ""]
])("reads %j", (answer, text) => {
  expect(textFromOcrResponse(answer)).toBe(text)
})

it("cuts what is too long, and says so within the limit", () => {
  const [whole, cut] = ["𠮷".repeat(20_000), "𠮷".repeat(20_001)].map((text) =>
    completeQuickAttachment({} as QuickAttachment, text)
  )
  expect(whole!.ocrText).toBe("𠮷".repeat(20_000))
  expect(Array.from(cut!.ocrText!)).toHaveLength(20_000)
  expect(cut!.ocrText).toMatch(/𠮷…（已截断）$/)
  expect([whole!, cut!].map(quickAttachmentStatusText)).toEqual([
    "已识别 20000 字",
    "太长，只读了前 19994 字"
  ])
})
