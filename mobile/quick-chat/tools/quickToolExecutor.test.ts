import { afterAll, beforeAll, expect, it, vi } from "vitest"
import { startTestAi, type TestAi } from "../../../sandbox/ai/ai.testing.ts"
import { type QuickApp, startQuickApp } from "../quickApp.testing"

let ai: TestAi
let app: QuickApp
let requests = 0

const executor = () => {
  const execute = app.createQuickToolExecutor(new AbortController().signal)
  return (name: string, input: unknown) => execute(name, input, `request-${(requests += 1)}`)
}

beforeAll(async () => {
  ai = await startTestAi()
  app = await startQuickApp(ai)
})
afterAll(() => ai.stop())

const asked = (path: string) => ai.requests.all.filter(({ request }) => request.endsWith(path)).length

it.each(["web_search", "law_search_article"])("%s never says who a client is", async (tool) => {
  const before = ai.requests.all.length
  const { content } = await executor()(tool, { query: "张三 13800138000 欠款" })
  expect(content).toBe("检索请求未发出 · 参数含手机号。请删除敏感信息后再检索。")
  expect(ai.requests.all).toHaveLength(before)
})

it("searches the web six times in a turn", async () => {
  const execute = executor()
  const { content, step } = await execute("web_search", { query: " 违约金 ", count: 2 })
  expect(content).toContain("共 2 条公开网页结果\n1. ")
  expect(step).toEqual({ kind: "web_search", title: "搜索：违约金", detail: "找到 2 条" })
  for (let search = 2; search <= 6; search += 1) await execute("web_search", { query: "违约金" })
  expect((await execute("web_search", { query: "违约金" })).content).toMatch("本轮联网搜索次数已达上限")
  expect(asked("/v1/search/call")).toBe(6)
})

it.each([
  ["web_search", { query: "一" }, "工具参数 query 无效"],
  ["web_search", { query: "违约金", count: 11 }, "工具参数数字超出范围"],
  ["law_get_article", { title: "民法典", article: "五七七" }, "已取到条文"],
  ["law_get_article", { title: "民法典", article: "五百七十七款" }, "工具参数 article 无效"],
  ["law_get_article", { title: "民法典", article: 9998 }, "没有取到条文"],
  ["law_search_article", [], "工具参数必须是 JSON 对象"],
  ["delete_case", {}, "未知工具：delete_case"]
])("%s with %j: %s", async (name, input, expected) => {
  const told = await executor()(name, input).then(
    ({ step }) => step.detail,
    ({ message }: Error) => message
  )
  expect(told).toBe(expected)
})

it("asks for an inserted article by its number and its suffix", async () => {
  const { step } = await executor()("law_get_article", { title: "刑法", article: "一百二十之一" })
  expect(step.title).toBe("查法条：中华人民共和国刑法 第120条之一")
})

it("looks up statutes twenty times a day; what fails does not count", async () => {
  const execute = executor()
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2030, 0, 1, 23, 59) })
  ai.ai.faults.set({ calls: [{ call: "/v1/law/call", as: "busy", times: 1 }] })
  const search = () => execute("law_search_article", { query: "违约金" })
  await expect(search()).rejects.toThrow("请求过于频繁")
  for (let call = 1; call <= 20; call += 1) expect((await search()).step.detail).toBe("找到 3 条")
  expect((await search()).step.detail).toBe("今日法条检索次数已用完（最多 20 次），明天恢复。")
  vi.setSystemTime(new Date(2030, 0, 2, 0, 1))
  expect((await search()).step.detail).toBe("找到 3 条")
  vi.useRealTimers()
})
