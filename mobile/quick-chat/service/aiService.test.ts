import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest"
import { startTestAi, type TestAi } from "../../../sandbox/ai/ai.testing.ts"
import { type QuickApp, startQuickApp } from "../quickApp.testing"

let ai: TestAi
let app: QuickApp

beforeAll(async () => {
  ai = await startTestAi()
})
afterAll(() => ai.stop())
beforeEach(async () => {
  ai.ai.faults.reset()
  app = await startQuickApp(ai)
})

const answerTo = async (userText: string) => {
  const { id: conversationId } = await app.createQuickConversation()
  const [model] = await app.listModels()
  return (await app.runQuickTurn({ conversationId, userText, model: model! })).answer
}

it("reads the models as the service means them", async () => {
  const models = await app.listModels()
  expect(models).toHaveLength(4)
  expect(models[0]).toEqual({
    id: "deepseek/deepseek-v4-pro",
    label: "deepseek-v4-pro",
    supportsTools: true,
    supportsVision: false,
    contextWindow: 128_000,
    maxOutputTokens: 16_384
  })
  expect(models[3]).toMatchObject({ label: "zhipu/glm-5.3", supportsTools: false })
})

it("asks nothing that there is no credit for, and answers where none is counted", async () => {
  ai.ai.faults.set({ on: ["no-credit"] })
  expect(await answerTo("你好")).toMatchObject({
    status: "failed",
    errorText: "额度不足，请到设置里充值或联系管理员"
  })
  ai.ai.faults.set({ on: ["no-billing"] })
  expect(await answerTo("你好")).toMatchObject({ status: "completed" })
  const quotes = () => ai.requests.all.filter(({ request }) => request.endsWith("/billing/quote")).length
  const asked = quotes()
  expect(await answerTo("你好")).toMatchObject({ status: "completed" })
  expect(quotes()).toBe(asked)
  // The service counts credit again. At most one question may be refused before the app notices.
  ai.ai.faults.reset()
  await answerTo("你好")
  expect(await answerTo("你好")).toMatchObject({ status: "completed" })
})

it.each([
  [{ as: "busy" }, "请求过于频繁，请稍后再试。"],
  [{ as: "html" }, "服务暂时不可用，过一会儿再试。"],
  [{ as: "drop-before" }, "没能连上服务，检查一下网络。"]
] as const)("says what is the matter with %j", async (fault, errorText) => {
  ai.ai.faults.set({ calls: [{ call: "/v1/chat/completions", ...fault }] })
  expect(await answerTo("你好")).toMatchObject({ status: "failed", text: "", errorText })
})

it.each([
  ["when it is asked for its price", null, 2, "没能连上服务，检查一下网络。"],
  ["before it begins", "", 5, "没能连上服务，检查一下网络。"],
  [
    "before its first word",
    '{"role":"assistant","content":""}',
    5,
    "连接中断了，这轮没答完。已生成的部分留在上面。"
  ],
  ["in its middle", '{"content":"先看"}', 2, "连接中断了，这轮没答完。已生成的部分留在上面。"]
])("a service that falls silent %s has broken off", async (_, delta, minutes, reason) => {
  const { streamChat } = await import("./streamChat")
  const piece = new TextEncoder().encode(`data: {"choices":[{"delta":${delta}}]}\n\n`)
  const silent = () => new ReadableStream({ start: (body) => body.enqueue(piece) })
  const noAnswer = ({ signal }: RequestInit) =>
    new Promise<Response>((__, reject) =>
      signal?.addEventListener("abort", () => reject(new DOMException("Aborted", "AbortError")))
    )
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] })
  vi.stubGlobal("fetch", async (url: string, request: RequestInit) => {
    if (url.endsWith("/quote") && delta !== null) return new Response(null, { status: 404 })
    return delta ? new Response(silent()) : noAnswer(request)
  })
  const said: Array<unknown> = []
  const ended = vi.fn()
  const ending = expect(
    streamChat({ model: "m", messages: [], onEvent: (event) => said.push(event) }).finally(ended)
  ).rejects.toThrow(reason)
  await vi.advanceTimersByTimeAsync(minutes * 60_000 - 1)
  expect(ended).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  await ending
  expect(said).toEqual(delta?.includes("先看") ? [{ type: "text", text: "先看" }] : [])
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

it("sends no half of a character", async () => {
  const { askAiService } = await import("./aiRequest")
  vi.stubGlobal("fetch", async (_: string, { body }: RequestInit) => new Response(body))
  const answer = await askAiService({ path: "", token: "", body: { messages: [{ content: "𠮷野\ud842" }] } })
  expect(await answer.text()).toBe('{"messages":[{"content":"𠮷野\ufffd"}]}')
  vi.unstubAllGlobals()
})

it.each([
  ["docx", "PK"],
  ["pdf", "%PDF"]
] as const)("has an answer made into a %s file", async (format, beginning) => {
  const exported = await app.exportQuickDocument({ title: "起诉状", markdown: "# 起诉状\n\n正文", format })
  expect(exported.name).toBe(`起诉状.${format}`)
  const bytes = await app.files.readBytes(exported.path, { start: 0, end: beginning.length })
  expect(new TextDecoder().decode(bytes!)).toBe(beginning)
})

it("a refusal is no document, no blank page and no broken line, also if it has the status of a success", async () => {
  const { recognizeQuickAttachment } = await import("../attachments/recognizeQuickAttachment")
  const { streamChat } = await import("./streamChat")
  const file = { name: "借条.pdf", path: "document/a.pdf", mimeType: "application/pdf", size: 4 } as const
  await app.files.write(file.path, "%PDF")
  vi.stubGlobal("fetch", async () => Response.json({ error: { code: "quota_exhausted" } }))
  const exporting = app.exportQuickDocument({ title: "起诉状", markdown: "正文", format: "docx" })
  await expect(exporting).rejects.toThrow("导出失败，请稍后重试")
  await expect(recognizeQuickAttachment(file)).rejects.toThrow("额度不足")
  const asking = () => streamChat({ model: "m", messages: [], onEvent: () => {} })
  await expect(asking()).rejects.toThrow("额度不足")
  vi.stubGlobal("fetch", async (url: string) =>
    Response.json({ error: { code: "quota_exhausted" } }, { status: url.endsWith("/quote") ? 404 : 200 })
  )
  await expect(asking()).rejects.toThrow("额度不足")
  vi.unstubAllGlobals()
})

it.each([
  ["attachment; filename*=UTF-8''%E8%B5%B7%E8%AF%89.docx; filename=a.docx", "起诉.docx"],
  ['attachment; filename="../../app.db"', "app.db.docx"],
  ["attachment; filename*=UTF-8''%E8%B5; filename=b.DOCX", "b.DOCX"],
  [null, "甲乙.docx"]
])("calls a file by %j", (header, name) => {
  expect(app.exportedName(header, { title: "甲/乙?", format: "docx" })).toBe(name)
})
