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

it("an answer on the screen only ever grows, also when it ends and is read from the store", async () => {
  const { id: conversationId } = await app.createQuickConversation()
  const [model] = await app.listModels()
  const lengths: Array<number> = []
  app.appAtomRegistry.subscribe(app.quickFeedAtom(conversationId), (feed) => {
    const last = feed.at(-1)
    lengths.push(last?.type === "message" && last.message.role === "assistant" ? last.message.text.length : 0)
  })
  const { answer } = await app.runQuickTurn({ conversationId, userText: "长文", model: model! })
  const conversation = app.quickConversationAtom(conversationId)
  await vi.waitUntil(() => app.appAtomRegistry.get(conversation).value?.turns[0]?.status === "completed")
  expect(lengths).toEqual(lengths.toSorted((a, b) => a - b))
  expect(lengths.at(-1)).toBe(answer.text.length)
  expect(lengths.length).toBeGreaterThan(20)
})

it("the list follows what happens to conversations", async () => {
  const titles = () => app.appAtomRegistry.get(app.quickConversationsAtom).value?.map(({ title }) => title)
  app.appAtomRegistry.mount(app.quickConversationsAtom)
  const { id } = await app.createQuickConversation()
  await app.renameQuickConversation(id, "改过的标题")
  await vi.waitUntil(() => titles()?.[0] === "改过的标题")
  await app.signOutLocally()
  await vi.waitUntil(() => titles()?.length === 0)
})

it("answers by the model that was chosen, for as long as it is offered", async () => {
  app.appAtomRegistry.mount(app.quickChatModelsAtom)
  const shown = () => app.appAtomRegistry.get(app.quickChatModelsAtom)
  const requests = () => ai.requests.all.filter(({ request }) => request === "GET /v1/models").length
  const before = requests()
  await Promise.all([app.refreshQuickChatModels(), app.refreshQuickChatModels()])
  await vi.waitUntil(() => !shown().loading)
  expect(requests()).toBe(before + 1)
  expect(shown().selectedModel).toBe(app.defaultQuickChatModel(shown().models))

  const refreshing = app.refreshQuickChatModels()
  app.selectQuickChatModel("moonshot/kimi-k3")
  app.selectQuickChatModel("unknown")
  await refreshing
  expect(shown().selectedModel?.id).toBe("moonshot/kimi-k3")

  ai.ai.faults.set({ on: ["no-models"] })
  await app.refreshQuickChatModels()
  expect(shown()).toMatchObject({ selectedModel: null, error: "当前没有可用模型。" })
})
