import { AI_PATHS } from "@quarnix/contracts/ai/aiService"
import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest"
import { startTestAi, type TestAi } from "../../sandbox/ai/ai.testing.ts"
import { type QuickApp, startQuickApp } from "./quickApp.testing"

// The app as it is, but for its screens, and the sandbox's AI service.

let ai: TestAi
let app: QuickApp

const ask = async (userText: string, conversationId?: string) => {
  const id = conversationId ?? (await app.createQuickConversation()).id
  const [model] = await app.listModels()
  return { id, answer: app.runQuickTurn({ conversationId: id, userText, model: model! }) }
}

const turnsOf = async (id: string) => (await app.getQuickConversation(id))?.turns ?? []

/** Resolves with the first update in which the answer contains `text`. */
const said = (id: string, text: string) =>
  new Promise<void>((resolve) => {
    app.subscribeQuickTurnUpdates(id, ({ turn }) => {
      if (turn.answer.text.includes(text)) resolve()
    })
  })

beforeAll(async () => {
  ai = await startTestAi()
})
afterAll(() => ai.stop())
beforeEach(async () => {
  app = await startQuickApp(ai)
})

it("looks up an article, answers with it, and finds a name for the conversation", async () => {
  let reads = 0
  const { answer, id } = await ask("法条怎么规定违约责任？")
  app.subscribeQuickChats(() => (reads += 1))
  const seen: Array<string> = []
  app.subscribeQuickTurnUpdates(id, ({ status, turn }) =>
    seen.push([status, ...turn.steps.map(({ detail }) => detail)].join(" "))
  )
  const turn = await answer
  expect(turn.answer).toMatchObject({ status: "completed", text: expect.stringContaining("承担继续履行") })
  expect(turn.steps).toEqual([
    { kind: "law_article", title: "查法条：中华人民共和国民法典 第577条", detail: "已取到条文" }
  ])
  expect([...new Set(seen)]).toEqual([
    "running",
    "running 正在查询",
    "running 已取到条文",
    "completed 已取到条文"
  ])
  // Lists are read anew when the question is stored, when the conversation is named and at the end; not for each piece.
  expect(reads).toBeLessThan(7)
  expect(seen.length).toBeGreaterThan(10)
  expect(await turnsOf(id)).toEqual([{ turn, status: "completed" }])
  await vi.waitUntil(async () => (await app.listQuickConversations())[0]?.title === "法条怎么规定违约责任")
})

it("looks up both articles where the service gives two calls the same number", async () => {
  const piece = (id: string, input: string) => ({
    index: 0,
    id,
    function: { name: "law_get_article", arguments: input }
  })
  const pieces = [
    piece("a", '{"title":"民法典",'),
    piece("another for the same call", '"article":577}'),
    piece("b", '{"title":"民法典","article":585}')
  ]
  const stream = pieces.map(
    (each) => `data: ${JSON.stringify({ choices: [{ delta: { tool_calls: [each] } }] })}\n\n`
  )
  const send = fetch
  let isFirst = true
  vi.stubGlobal("fetch", async (url: string, request: RequestInit) => {
    if (!isFirst || !url.endsWith(AI_PATHS.chat)) return send(url, request)
    isFirst = false
    return new Response(`${stream.join("")}data: [DONE]\n\n`)
  })
  const { steps } = await (await ask("你好")).answer
  vi.unstubAllGlobals()
  expect(steps.map(({ detail, title }) => `${title} ${detail}`)).toEqual([
    "查法条：中华人民共和国民法典 第577条 已取到条文",
    "查法条：中华人民共和国民法典 第585条 已取到条文"
  ])
})

it("a conversation that the user names meanwhile needs no title of the model, which costs credit", async () => {
  const synchronise = vi.fn()
  app.registerQuickSyncRequester(synchronise)
  const { answer, id } = await ask("长文")
  await said(id, "双方")
  await app.renameQuickConversation(id, "我的标题")
  await answer
  const requests = ai.requests.all.length
  // The app asks for synchronisation once for the turn, and once for the title.
  await vi.waitUntil(() => synchronise.mock.calls.length === 2)
  expect(ai.requests.all).toHaveLength(requests)
})

it("what is stopped keeps what was said, and is no failure", async () => {
  const { answer, id } = await ask("**慢慢说**")
  await said(id, "双方")
  expect((await app.listQuickConversations())[0]).toMatchObject({ id, isRunning: true })
  await expect((await ask("再来", id)).answer).rejects.toThrow("当前对话已有一轮正在运行")
  app.stopQuickTurn(id)
  const turn = await answer
  expect(turn.answer).toMatchObject({ status: "stopped", text: expect.stringContaining("双方") })
  expect(turn.answer).not.toHaveProperty("errorText")
  expect(await turnsOf(id)).toEqual([{ turn, status: "stopped" }])
  expect((await app.listQuickConversations())[0]).toMatchObject({ title: "慢慢说", isRunning: false })
})

it.each([
  ["出错", "failed", "先看合同的效力，", "服务暂时不可用，过一会儿再试。"],
  ["断线", "failed", "先看合同的效力，再看", "连接中断了，这轮没答完。已生成的部分留在上面。"],
  ["半个字", "completed", "每个字都分两次送到：𠮷野家。", undefined],
  ["长文", "completed", /第八条的约定处理。以上是全部内容。$/, undefined],
  ["超长", "completed", /(双方.*。){3}\n\n回答达到长度上限，可能不完整$/, undefined],
  ["过滤", "completed", /理由有三：一、\n\n回答中途停止，可能不完整$/, undefined],
  ["没有下文", "completed", /^我先查一下。\n\n回答中途停止，可能不完整$/, undefined],
  ["不停地查", "failed", "", "工具调用次数已达上限，请重试或换一个模型。"]
])("a question with %j ends as it should", async (question, status, text, errorText) => {
  const { answer } = await ask(question)
  const turn = await answer
  expect(turn.answer.status).toBe(status)
  expect(turn.answer.text).toMatch(text)
  expect(turn.answer.errorText).toBe(errorText)
})

it.each([
  ["goes on without what a broken service did not find", "html", "completed"],
  ["ends where the service takes no more questions", "busy", "failed"]
] as const)("an answer %s", async (_, as, status) => {
  ai.ai.faults.set({ calls: [{ call: AI_PATHS.law, as }] })
  const turn = await (await ask("法条怎么规定违约责任？")).answer
  ai.ai.faults.reset()
  expect([turn.answer.status, turn.steps.map(({ detail }) => detail)]).toEqual([status, ["查询失败"]])
})

it("a sign-in that ends between two requests ends the answer, and what was said is there after the next", async () => {
  const { answer, id } = await ask("搜索最新的司法解释")
  await said(id, "我先查一下")
  ai.accounts.expireTokens()
  const turn = await answer
  expect(turn.answer).toMatchObject({ text: "我先查一下。", errorText: "登录已过期，请重新登录。" })
  await vi.waitUntil(() => app.accountSession().phase === "signedOut")
  expect(await app.listQuickConversations()).toEqual([])
  await app.signIn(ai.signIn())
  expect(await turnsOf(id)).toEqual([{ turn, status: "failed" }])
})

it("a question that cannot be stored says so, and leaves no conversation behind", async () => {
  const before = await app.listQuickConversations()
  const inStore = (statement: string) => app.quickChatDatabase.write((sql) => sql.exec(statement))
  await inStore(`CREATE TRIGGER refusal BEFORE INSERT ON quick_turns
    BEGIN SELECT RAISE(ABORT, 'database or disk is full'); END`)
  const [model] = await app.listModels()
  const beginning = app.beginQuickly({ turnId: "t", text: "诉讼时效多久？", attachments: [], model: model! })
  await expect(beginning).rejects.toThrow("无法发送，请稍后重试。")
  await inStore("DROP TRIGGER refusal")
  expect(await app.listQuickConversations()).toEqual(before)
})

it("an answer for which the disk has no room can be copied, and is stored as soon as there is some", async () => {
  const { id } = await app.createQuickConversation()
  const refusal = app.quickRefusalAtom(id)
  app.appAtomRegistry.mount(refusal)
  const inStore = (statement: string) => app.quickChatDatabase.write((sql) => sql.exec(statement))
  await inStore(`CREATE TRIGGER refusal BEFORE UPDATE ON quick_turns
    BEGIN SELECT RAISE(ABORT, 'database or disk is full'); END`)
  const [model] = await app.listModels()
  await app.startQuickTurn({ conversationId: id, userText: "诉讼时效多久？", model: model! })
  await vi.waitUntil(() => app.appAtomRegistry.get(refusal) !== null)
  expect(app.appAtomRegistry.get(refusal)).toBe("回答没有保存下来，请先复制需要的内容。")
  await inStore("DROP TRIGGER refusal")
  app.moveAppTo("background")
  await vi.waitUntil(async () => (await turnsOf(id))[0]?.status === "completed")
})

it("a question that failed is asked again once, with its files, however often that is pressed", async () => {
  const { answer, id } = await ask("断线")
  const [failed, [model]] = await Promise.all([answer, app.listModels()])
  const attachments = [{ kind: "file", name: "借条.txt", ocrText: "今借到" }] as const
  const turn = { ...failed, user: { ...failed.user, attachments } }
  const refusal = app.quickRefusalAtom(id)
  app.appAtomRegistry.mount(refusal)
  await Promise.all([app.askAgain(turn, model!), app.askAgain(turn, model!)])
  expect(app.appAtomRegistry.get(refusal)).toBeNull()
  await vi.waitUntil(async () => (await turnsOf(id))[1]?.status === "failed")
  expect((await turnsOf(id))[1]?.turn.user.attachments).toEqual(attachments)
})

it("a question follows what was answered before, also by a computer whose clock is ahead", async () => {
  const { answer, id } = await ask("诉讼时效多久？")
  const first = await answer
  const ahead = new Date(Date.now() + 180_000).toISOString()
  const there = {
    ...first,
    id: crypto.randomUUID(),
    user: { ...first.user, createdAt: ahead },
    answer: { ...first.answer, completedAt: ahead }
  }
  const { meta } = (await app.getQuickConversation(id))!
  await app.applyRemoteChanges([app.remoteTurns("office", meta, [there])])
  const last = await (await ask("那仲裁呢？", id)).answer
  expect((await turnsOf(id)).map(({ turn }) => turn.id)).toEqual([first.id, there.id, last.id])
  expect(last.answer.completedAt > last.user.createdAt).toBe(true)
})

it("an answer has no place in a conversation that was deleted meanwhile", async () => {
  const { answer, id } = await ask("慢慢说")
  const ends: Array<string> = []
  app.subscribeQuickTurnUpdates(id, ({ status }) => {
    if (status !== "running") ends.push(status)
  })
  await said(id, "双方")
  await app.deleteQuickConversation(id)
  app.stopQuickTurn(id)
  await expect(answer).rejects.toThrow("对话已删除，本轮结果未写入。")
  expect(ends).toEqual(["stopped"])
  expect(await app.getQuickConversation(id)).toBeNull()
})

it("signing out stores what there is of an answer, and does not wait for its end", async () => {
  const { answer, id } = await ask("慢慢说")
  await said(id, "双方")
  await app.signOutLocally()
  expect((await answer).answer.status).toBe("stopped")
  await app.signIn(ai.signIn())
  const [stored] = await turnsOf(id)
  expect(stored).toMatchObject({
    status: "stopped",
    turn: { answer: { text: expect.stringContaining("双方") } }
  })
})

it.each([
  ["in the background", () => app.moveAppTo("background")],
  ["without a word", () => undefined]
])("an answer that was being written when the app ended %s is there, under its question", async (_, end) => {
  const { id } = await ask("**慢慢说**")
  await said(id, "双方")
  end()
  await vi.waitUntil(async () => (await turnsOf(id))[0]?.turn.answer.text.includes("双方"), 10_000)
  const ended = app
  app = await startQuickApp(ai)
  const [stored] = await turnsOf(id)
  expect(stored).toMatchObject({
    status: "stopped",
    turn: { answer: { text: expect.stringContaining("双方") } }
  })
  expect((await app.listQuickConversations())[0]?.title).toBe("慢慢说")
  ended.stopQuickTurn(id)
})

it.each([
  ["before its conversation has it", false],
  ["when its conversation has it", true]
])("a question is in one place if the app ends %s", async (_, isStored) => {
  const draftKey = "quick-chat:home"
  const path = "document/composer-attachments/借条.pdf"
  await app.files.write(path, "%PDF")
  const file = {
    type: "file",
    id: "借条",
    name: "借条.pdf",
    mimeType: "",
    sizeBytes: 4,
    fileUri: path
  } as const
  const own = app.makeQuickAttachments(draftKey)
  own.add([file])
  const attachments = () => app.appAtomRegistry.get(own.attachmentsAtom)
  await vi.waitUntil(() => attachments()[0]?.status === "done")
  const text = "诉讼时效多久？"
  const [model] = await app.listModels()
  let id = ""
  await new Promise<void>((ended) => {
    const question = { text, attachments: attachments() }
    void app.sendFromField({ draftKey, own }, question, async (turnId) => {
      if (isStored) id = await app.beginQuickly({ ...question, turnId, model: model! })
      ended()
      return new Promise(() => {})
    })
  })
  const before = (await app.listQuickConversations()).length

  const drafts = "document/composer-drafts/drafts.json"
  const onDisk = await app.files.readText(drafts)
  app = await startQuickApp(ai)
  await app.files.write(drafts, onDisk!)
  await app.settleQuestionsOnTheirWay()
  await app.composerDrafts.flush()
  expect(Object.entries(app.appAtomRegistry.get(app.composerDraftsAtom))).toEqual(
    isStored ? [] : [[draftKey, { text, attachments: [file] }]]
  )
  expect(await app.listQuickConversations()).toHaveLength(before)
  if (isStored) expect((await turnsOf(id)).map(({ turn }) => turn.user.text)).toEqual([text])
})

it("what one account asked is not to be seen by the next, and waits for the first", async () => {
  const { answer, id } = await ask("慢慢说")
  await said(id, "双方")
  const other = ai.signIn("13900001111")
  await app.setAccountSession({ phase: "signedIn", ...other })
  await answer
  expect(await app.listQuickConversations()).toEqual([])
  expect(await app.getQuickConversation(id)).toBeNull()
  await app.createQuickConversation()
  await app.setAccountSession({ phase: "signedIn", ...ai.signIn() })
  expect((await turnsOf(id))[0]?.status).toBe("stopped")
})
