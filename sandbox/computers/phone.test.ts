import type { OrchestrationEvent } from "@quarnix/contracts/orchestration/orchestrationEvents"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Effect from "effect/Effect"
import { randomUUID } from "node:crypto"
import { renameSync } from "node:fs"
import * as path from "node:path"
import { afterAll, beforeAll, expect, it, vi } from "vitest"
import type { ConsoleComputer } from "../console/consoleComputer.ts"
import { press } from "../console/consoleServer.ts"
import { fetchToken, Phone, PhoneSocket } from "./phone.testing.ts"
import { pairPhone, startTestSandbox, type TestSandbox } from "./sandbox.testing.ts"

/** The machine may be busy with other tests. */
const eventually = <A>(check: () => A | Promise<A>) => vi.waitFor(check, 60_000)

let sandbox: TestSandbox
let office: ConsoleComputer
let phone: Phone

beforeAll(async () => {
  sandbox = await startTestSandbox({ computers: 3 })
  office = sandbox.office
  phone = await pairPhone(office)
})
afterAll(() => sandbox.stop())

const DISPATCH = "orchestration.dispatchCommand"

/** A new conversation in the first case, begun with `text`. */
const begin = async (text: string) => {
  const { projects } = await (await phone.fetch("/api/orchestration/shell")).json()
  const now = new Date().toISOString()
  const modes = { runtimeMode: "full-access", interactionMode: "default" }
  return {
    type: "thread.turn.start",
    commandId: randomUUID(),
    threadId: randomUUID(),
    message: { messageId: randomUUID(), role: "user", text, attachments: [] },
    ...modes,
    bootstrap: {
      createThread: {
        projectId: projects[0].id,
        title: text,
        modelSelection: { instanceId: "veskora", model: "wulan-pro" },
        ...modes,
        branch: null,
        worktreePath: null,
        createdAt: now
      }
    },
    createdAt: now
  }
}

const threadOf = async (threadId: string): Promise<OrchestrationThread> =>
  (await (await phone.fetch(`/api/orchestration/threads/${threadId}`)).json()).thread

/** Follows a thread from where `events` ends, and adds to them. */
const follow = (socket: PhoneSocket, threadId: string, events: Array<OrchestrationEvent>) =>
  socket.subscribe(
    "orchestration.subscribeThread",
    { threadId, afterSequence: events.at(-1)?.sequence ?? 0 },
    (item) => events.push(item.event)
  )

const isReady = (event: OrchestrationEvent) =>
  event.type === "thread.session-set" && event.payload.session.status === "ready"

it("follows an answer across a lost connection, and sees a command sent twice take effect once", async () => {
  const command = await begin("请详细分析这个案件")
  const { threadId, message } = command
  const first = await phone.connect()
  const receipt = await first.call<{ sequence: number }>(DISPATCH, command)
  const events: Array<OrchestrationEvent> = []
  void follow(first, threadId, events)
  await eventually(() => expect(events.length).toBeGreaterThan(20))
  await Effect.runPromise(press(office, "drop-sockets"))
  await first.closed

  const second = await phone.connect()
  expect(await second.call(DISPATCH, command)).toEqual(receipt)
  void follow(second, threadId, events)
  await eventually(() => expect(events.some(isReady)).toBe(true))
  second.close()

  const sequences = events.map(({ sequence }) => sequence)
  expect(sequences).toEqual([...new Set(sequences)].toSorted((a, b) => a - b))
  const whole = await threadOf(threadId)
  const sent = events.flatMap((event) => (event.type === "thread.message-sent" ? [event.payload] : []))
  const texts = new Map<string, string>()
  for (const { messageId, text, streaming } of sent) {
    texts.set(
      messageId,
      streaming ? (texts.get(messageId) ?? "") + text : text || (texts.get(messageId) ?? "")
    )
  }
  expect([...texts]).toEqual(whole.messages.map(({ id, text }) => [id, text]))
  expect(whole.messages.filter(({ role }) => role === "user").map(({ id }) => id)).toEqual([
    message.messageId
  ])
  expect(whole.messages.at(-1)?.text).toContain("以上时间以开庭日期为准")
})

it("puts cards in plain words for a phone that has not said that it draws them", async () => {
  const older = await pairPhone(office)
  const socket = await older.connect([])
  const command = await begin("所有卡片")
  await socket.call(DISPATCH, command)
  const events: Array<OrchestrationEvent> = []
  void follow(socket, command.threadId, events)
  await eventually(() => expect(events.some(isReady)).toBe(true))
  const heard = events.flatMap((event) => (event.type === "thread.message-sent" ? [event.payload.text] : []))
  expect(heard.join()).toMatch(/案情和下一步.*（这里有一张卡片/s)
  expect(heard.join()).not.toContain("veskora:")

  const read = async (reader: Phone): Promise<string> =>
    (await (await reader.fetch(`/api/orchestration/threads/${command.threadId}`)).json()).thread.messages.at(
      -1
    ).text
  expect(await read(older)).toBe(heard.at(-1))
  ;(await phone.connect()).close()
  expect(await read(phone)).toContain("```veskora:")
  socket.close()
})

it("lets a pairing link and a ticket serve once, and nobody in without them", async () => {
  await Effect.runPromise(office.renewPairingLink)
  const link = (await Effect.runPromise(office.state)).pairingLink!
  expect([(await fetchToken(link)).status, (await fetchToken(link)).status]).toEqual([200, 401])

  const url = await phone.socketUrl()
  const socket = await PhoneSocket.open(url)
  await expect(PhoneSocket.open(url)).rejects.toThrow("refused")
  await expect(PhoneSocket.open(url.replace(/\?.*/, ""))).rejects.toThrow("refused")
  socket.close()

  const stranger = new Phone(office.origin, "guessed")
  expect((await stranger.fetch("/api/orchestration/shell")).status).toBe(401)
  expect(await (await stranger.fetch("/api/auth/session")).json()).toMatchObject({ authenticated: false })
})

/** Asks, and acts on what the agent wants to know before it goes on. */
const askAnd = async (
  text: string,
  kind: string,
  act: (socket: PhoneSocket, threadId: string, requestId: string) => Promise<unknown>
) => {
  const command = await begin(text)
  const socket = await phone.connect()
  await socket.call(DISPATCH, command)
  const events: Array<OrchestrationEvent> = []
  void follow(socket, command.threadId, events)
  const asked = await eventually(() => {
    const found = events.find(
      (event) => event.type === "thread.activity-appended" && event.payload.activity.kind === kind
    )
    if (found?.type !== "thread.activity-appended") throw new Error("nothing was asked yet")
    return found.payload.activity.payload as { readonly requestId: string }
  })
  const { threads } = await (await phone.fetch("/api/orchestration/shell")).json()
  const shell = threads.find(({ id }: { id: string }) => id === command.threadId)
  expect([shell.hasPendingApprovals, shell.hasPendingUserInput]).toContain(true)
  await act(socket, command.threadId, asked.requestId)
  await eventually(() => expect(events.some(isReady)).toBe(true))
  socket.close()
  return (await threadOf(command.threadId)).messages.at(-1)?.text
}

const respond =
  (type: string, answer: object) => (socket: PhoneSocket, threadId: string, requestId: string) =>
    socket.call(DISPATCH, {
      type,
      commandId: randomUUID(),
      threadId,
      requestId,
      ...answer,
      createdAt: new Date().toISOString()
    })

it.each([
  ["with leave", "approval", "建个日程", "thread.approval.respond", { decision: "accept" }, "日程已经建好"],
  ["without leave", "approval", "建个日程", "thread.approval.respond", { decision: "decline" }, "没有改动"],
  [
    "with answers",
    "user-input",
    "发律师函",
    "thread.user-input.respond",
    { answers: { tone: "协商", claims: ["支付利息"], deadline: "七天" } },
    "协商、支付利息、七天"
  ],
  ["without an answer", "user-input", "发律师函", "thread.user-input.dismiss", {}, "先不起草"]
] as const)("goes on %s", async (_, kind, text, type, answer, expected) => {
  expect(await askAnd(text, `${kind}.requested`, respond(type, answer))).toContain(expected)
})

it("knows the hearing that the lawyer has entered, and enters one itself once it may", async () => {
  const projectId = "离婚-沈采薇"
  const socket = await phone.connect()
  const hearing = { title: "一审开庭", kind: "hearing", date: "2099-03-02", time: "09:30", location: "" }
  await socket.call("veskora.workbench.createEvent", {
    ...hearing,
    commandId: randomUUID(),
    projectId,
    allDay: false
  })
  const command = await begin("沈采薇的案子哪天开庭")
  await socket.call(DISPATCH, command)
  await eventually(async () =>
    expect((await threadOf(command.threadId)).messages.at(-1)?.text).toContain("下次开庭是 2099-03-02 09:30")
  )

  const entered = async () =>
    (await socket.call<any>("veskora.workbench.snapshot")).events.filter(
      ({ title }: { title: string }) => title === "证据交换"
    ).length
  const before = await entered()
  const accept = respond("thread.approval.respond", { decision: "accept" })
  await askAnd("建个日程", "approval.requested", accept)
  expect(await entered()).toBe(before + 1)
  socket.close()
})

it("has an older computer send conversations whole, and never mark the end of what was missed", async () => {
  const socket = await (await pairPhone(sandbox.home)).connect()
  const wishes = { requestCompletionMarker: true }
  const shell: Array<any> = []
  void socket.subscribe("orchestration.subscribeShell", wishes, (item) => shell.push(item))
  await eventually(() => expect(shell).toHaveLength(1))
  const { id: threadId } = shell[0].snapshot.threads[0]
  const thread: Array<any> = []
  void socket.subscribe("orchestration.subscribeThread", { ...wishes, threadId, turnLimit: 1 }, (item) =>
    thread.push(item)
  )
  await eventually(() => expect(thread).toHaveLength(1))
  expect(thread[0].snapshot.page).toBeUndefined()
  await socket.call(DISPATCH, { type: "thread.pin", commandId: randomUUID(), threadId })
  await eventually(() =>
    expect([shell.at(-1).kind, thread.at(-1).kind]).toEqual(["thread-upserted", "event"])
  )
  expect([...shell, ...thread].some(({ kind }) => kind === "synchronized")).toBe(false)
  socket.close()
})

it("has a very old computer refuse what came later", async () => {
  const old = await pairPhone(sandbox.archive!)
  const descriptor = await (await old.fetch("/.well-known/orvel/environment")).json()
  expect(descriptor.capabilities).toEqual({ repositoryIdentity: false })
  const socket = await old.connect()
  await expect(socket.call("server.probe")).rejects.toMatchObject([
    { error: { message: "这台电脑不支持此操作。" } }
  ])
  socket.close()
})

it("tells a connected phone of new settings and of the computer's new name", async () => {
  const socket = await phone.connect()
  const events: Array<any> = []
  void socket.subscribe("subscribeServerConfig", {}, (event) => events.push(event))
  await eventually(() => expect(events).toHaveLength(1))
  await socket.call("server.updateSettings", { patch: { defaultThreadEnvMode: "worktree" } })
  await eventually(() => expect(events).toHaveLength(2))
  await Effect.runPromise(office.rename("新办公室电脑"))
  await eventually(() => expect(events).toHaveLength(3))
  expect(events).toMatchObject([
    { type: "snapshot", config: { environment: { environmentId: office.environmentId } } },
    { type: "settingsUpdated", payload: { settings: { defaultThreadEnvMode: "worktree" } } },
    { type: "snapshot", config: { environment: { label: "新办公室电脑" } } }
  ])
  socket.close()
})

it.each([
  ["fails", "会失败吗", undefined, ["error", "error"]],
  ["is interrupted", "请详细分析", "thread.turn.interrupt", ["interrupted", "interrupted"]],
  ["is stopped", "请详细分析", "thread.session.stop", ["stopped", "interrupted"]]
] as const)("ends a turn that %s, with nothing left open", async (_, text, type, states) => {
  const command = await begin(text)
  const { threadId } = command
  const socket = await phone.connect()
  await socket.call(DISPATCH, command)
  const isStreaming = async () => (await threadOf(threadId)).messages.some(({ streaming }) => streaming)
  if (type !== undefined) {
    await eventually(async () => expect(await isStreaming()).toBe(true))
    await socket.call(DISPATCH, {
      type,
      commandId: randomUUID(),
      threadId,
      createdAt: new Date().toISOString()
    })
  }
  await eventually(async () => {
    const { session, latestTurn, checkpoints } = await threadOf(threadId)
    expect([session?.status, latestTurn?.state]).toEqual(states)
    expect(checkpoints).toHaveLength(1)
  })
  expect(await isStreaming()).toBe(false)
  socket.close()
})

it("takes the files of later turns away when a conversation goes back", async () => {
  const command = await begin("起草律所简介")
  const { threadId } = command
  const socket = await phone.connect()
  await socket.call(DISPATCH, command)
  const { files } = await eventually(async () => {
    const [checkpoint] = (await threadOf(threadId)).checkpoints
    if (checkpoint === undefined) throw new Error("no checkpoint yet")
    return checkpoint
  })
  const { projects } = await (await phone.fetch("/api/orchestration/shell")).json()
  const file = { cwd: projects[0].workspaceRoot, relativePath: files[0]?.path }
  const { diff } = await socket.call<any>("orchestration.getFullThreadDiff", { threadId, toTurnCount: 1 })
  expect(diff).toContain(`+++ b/${file.relativePath}`)
  await socket.call("projects.readFile", file)

  const revert = { type: "thread.checkpoint.revert", threadId, turnCount: 0 }
  await socket.call(DISPATCH, { ...revert, commandId: randomUUID(), createdAt: new Date().toISOString() })
  expect(await threadOf(threadId)).toMatchObject({ messages: [], checkpoints: [], latestTurn: null })
  await expect(socket.call("projects.readFile", file)).rejects.toMatchObject([{ _tag: "Fail" }])
  socket.close()
})

it("ends a turn that cannot write into its case's folder, instead of working for ever", async () => {
  const command = await begin("起草合同")
  const { projects } = await (await phone.fetch("/api/orchestration/shell")).json()
  const folder = path.join(sandbox.officeCases, path.win32.basename(projects[0].workspaceRoot))
  renameSync(folder, `${folder} moved`)
  const socket = await phone.connect()
  await socket.call(DISPATCH, command)
  await eventually(async () => expect((await threadOf(command.threadId)).session?.status).toBe("error"))
  renameSync(`${folder} moved`, folder)
  socket.close()
})
