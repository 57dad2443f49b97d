import type { QuickConversationMeta, QuickTurn } from "@quarnix/contracts/ai/quickConversation"
import { existsSync, readFileSync, writeFileSync } from "node:fs"
import * as path from "node:path"
import { DatabaseSync } from "node:sqlite"
import { afterAll, beforeAll, beforeEach, expect, it, vi } from "vitest"
import { startTestAi, type TestAi } from "../../../sandbox/ai/ai.testing.ts"
import { type QuickApp, startQuickApp } from "../quickApp.testing"
import { RUNGS } from "./quickChatTables"
import type { QuickSyncOutboxEntry } from "./sync/outboxRows"
import type { RemoteChange } from "./sync/remoteChanges"

let ai: TestAi
let app: QuickApp
let accounts = 0

beforeAll(async () => {
  ai = await startTestAi()
})
afterAll(() => ai.stop())
beforeEach(async () => {
  app = await startQuickApp(ai, `1390000${String((accounts += 1)).padStart(4, "0")}`)
})

const at = (second: number) => new Date(Date.UTC(2026, 2, 1, 9, 0, second)).toISOString()

const turn = (conversationId: string, id: string, more: object = {}): QuickTurn => ({
  id,
  conversationId,
  ranOn: "desktop",
  deviceId: "office",
  user: { text: "问", createdAt: at(1), attachments: [] },
  answer: { text: "答", status: "completed", completedAt: at(2) },
  steps: [],
  ...more
})

const meta = (id: string, more: object = {}): QuickConversationMeta => ({
  id,
  title: "来自电脑",
  titleUpdatedAt: at(1),
  createdAt: at(0),
  createdBy: { role: "desktop", deviceId: "office" },
  ...more
})

/** Applies a change as if the office's computer had sent it. */
const tell = async (change: RemoteChange) => (await app.applyRemoteChanges([change]))[0]

const send = (conversation: QuickConversationMeta, turns: ReadonlyArray<QuickTurn>, from = "office") =>
  tell(app.remoteTurns(from, conversation, turns))

const envelope = (conversationId: string, more: object = {}): QuickSyncOutboxEntry => ({
  envelopeId: "e1",
  conversationId,
  recipient: "office",
  recipientPublicKey: "key",
  turnIds: ["t1"],
  titleUpdatedAt: "",
  sentAt: at(9),
  accepted: false,
  nextAttemptAt: at(9),
  payload: "{}",
  body: "sealed",
  ...more
})

/** What a computer lacks, as "title" and the ids of turns; and whether the count says the same. */
const lacking = async (recipient: string, convSyncV2 = true) => {
  const candidates = await app.listQuickSyncCandidates(recipient, { convSyncV2 })
  const found = candidates.flatMap(({ titlePending, turns }) => [
    ...(titlePending ? ["title"] : []),
    ...turns.map(({ id }) => id)
  ])
  const { pendingCount } = await app.getQuickSyncStatusWithAbandoned(recipient, { convSyncV2 })
  expect(pendingCount).toBe(found.length)
  return found
}

it("a computer lacks what it neither has, nor is being sent, nor will ever take", async () => {
  const { id } = await app.createQuickConversation()
  expect(await lacking("office")).toEqual([])
  await app.saveQuickTurn(turn(id, "t1"), "running")
  expect(await lacking("office")).toEqual([])
  await app.saveQuickTurn(turn(id, "t1"), "completed")
  await app.saveQuickTurn(turn(id, "t2"), "failed")
  expect(await lacking("office", false)).toEqual(["title", "t1", "t2"])

  const title = (await app.getQuickConversation(id))!.meta.titleUpdatedAt
  await app.putQuickSyncOutbox([envelope(id, { titleUpdatedAt: title })])
  expect(await lacking("office")).toEqual(["t2"])
  const unsent = { unsentCount: 1, postedCount: 0 }
  expect(await app.getQuickSyncStatusWithAbandoned("office")).toMatchObject(unsent)
  expect(await lacking("home")).toEqual(["title", "t1", "t2"])
  await app.settleQuickSyncOutbox(["e1"])
  expect(await lacking("office")).toEqual(["t2"])

  await app.putQuickSyncOutbox([envelope(id, { envelopeId: "e2", turnIds: ["t2"] })])
  await app.abandonQuickSyncOutbox("e2", "too_large")
  expect(await lacking("office")).toEqual([])
  expect(await app.getQuickSyncStatusWithAbandoned("office")).toEqual({
    pendingCount: 0,
    unsentCount: 0,
    postedCount: 0,
    oldestPendingAt: null,
    abandonedCount: 1
  })
  await app.renameQuickConversation(id, "新标题")
  expect(await lacking("office")).toEqual(["title"])
  const renamed = (await app.getQuickConversation(id))!.meta.titleUpdatedAt
  await app.putQuickSyncOutbox([envelope(id, { envelopeId: "e3", turnIds: [], titleUpdatedAt: renamed })])
  expect(await app.getQuickSyncStatusWithAbandoned("office")).toMatchObject(unsent)
  await app.removeQuickSyncRecipient("office")
  expect(await lacking("office")).toEqual(["title", "t1", "t2"])
})

it("gives a new computer what it lacks in portions", async () => {
  for (const id of ["c1", "c2", "c3"]) {
    await send(meta(id, { createdAt: at(Number(id[1])) }), [turn(id, `${id}-t1`), turn(id, `${id}-t2`)])
  }
  const portions: Array<ReadonlyArray<string>> = []
  for (;;) {
    const candidates = await app.listQuickSyncCandidates("home", { convSyncV2: true, most: 2 })
    if (candidates.length === 0) break
    portions.push(candidates.map((each) => each.meta.id))
    for (const { meta: sent, turns } of candidates) {
      expect(turns).toHaveLength(2)
      await send(sent, turns, "home")
    }
  }
  expect(portions).toEqual([["c3", "c1"], ["c2"]])
})

it("takes what a computer sends once, and keeps the later title", async () => {
  await send(meta("c1"), [turn("c1", "t1")])
  await send(meta("c1", { title: "旧", titleUpdatedAt: at(0) }), [
    turn("c1", "t1", { deviceId: "home" }),
    turn("c1", "t2", { answer: { text: "再答", status: "stopped", completedAt: at(30) }, later: [1] })
  ])
  const found = await app.getQuickConversation("c1")
  expect(found?.meta.title).toBe("来自电脑")
  expect(found?.turns.map(({ status, turn: each }) => [each.id, each.deviceId, status])).toEqual([
    ["t1", "office", "completed"],
    ["t2", "office", "stopped"]
  ])
  expect(found?.turns[1]?.turn).toHaveProperty("later", [1])
  expect((await app.listQuickConversations())[0]).toMatchObject({
    lastActivityAt: at(30),
    lastAnswerSnippet: "再答"
  })
  expect(await lacking("home", false)).toEqual([])
})

it("what is deleted stays deleted", async () => {
  await send(meta("c1"), [turn("c1", "t1")])
  await app.putQuickSyncOutbox([envelope("c1")])
  await app.deleteQuickConversation("c1")
  // What was being sealed or posted at that moment is not sent after all.
  await app.updateQuickSyncOutbox(new Map([["e1", { accepted: false, nextAttemptAt: at(0) }]]))
  await app.putQuickSyncOutbox([envelope("c1", { envelopeId: "e2" })])
  expect(await app.listDueQuickSyncOutbox(at(59), at(59), ["office"], 9)).toEqual([])
  await send(meta("c1"), [turn("c1", "t1")])
  expect(await app.saveQuickTurn(turn("c1", "t3"), "completed")).toBe(false)
  expect(await app.listQuickConversations()).toEqual([])
  expect(await app.getQuickConversation("c1")).toBeNull()
})

/** The conversations whose deletion or move the computer does not know of yet. */
const closures = async (recipient: string) =>
  (await app.listQuickClosures(recipient, 9)).map(({ conversationId }) => conversationId)

it("every computer hears once of what was deleted or moved, and again if it is paired again", async () => {
  const transfer = { projectId: "p", projectTitle: "", ownerMailboxId: "office", transferredAt: at(40) }
  for (const did of ["office", "home"]) await app.markQuickSyncRecipient(did, new Date(at(0)))
  await tell(app.remoteDeletion("office", "deleted", at(30)))
  await tell(app.quickTransfer("moved", transfer))
  expect([await closures("office"), await closures("home")]).toEqual([[], ["deleted", "moved"]])
  const told = { recipient: "home", turnIds: [], payload: '{"kind":"quick.delete"}' }
  await app.putQuickSyncOutbox([envelope("deleted", told)])
  expect(await closures("home")).toEqual(["moved"])
  await app.settleQuickSyncOutbox(["e1"])
  expect(await closures("home")).toEqual(["moved"])
  await app.putQuickSyncOutbox([envelope("moved", { ...told, envelopeId: "e2" })])
  await app.abandonQuickSyncOutbox("e2", "invalid")
  expect(await closures("home")).toEqual([])
  expect(await app.getQuickSyncStatusWithAbandoned("home")).toMatchObject({ abandonedCount: 0 })

  // A deletion that was on its way for long does not reach into another computer's case.
  expect(await tell(app.remoteDeletion("home", "moved", at(20)))).toBe("ignored")
  expect((await app.getQuickConversation("moved"))?.transferredTo).toEqual(transfer)

  await app.removeQuickSyncRecipient("home")
  expect(await closures("home")).toEqual(["deleted", "moved"])
  await app.markQuickSyncRecipient("bought later", new Date("2026-05-01"))
  expect(await closures("bought later")).toEqual([])
})

it("what was moved into a case is left to its computer", async () => {
  const transfer = { projectId: "p", projectTitle: "张三案", ownerMailboxId: "office", transferredAt: at(40) }
  await send(meta("c1"), [turn("c1", "t1")], "home")
  expect(await tell(app.quickTransfer("c1", transfer))).toBe("applied")
  expect(await tell(app.quickTransfer("c1", transfer))).toBe("ignored")
  expect(await tell(app.quickTransfer("never seen", transfer))).toBe("applied")
  expect(await app.listQuickConversations()).toEqual([])
  expect((await app.getQuickConversation("never seen"))?.transferredTo).toEqual(transfer)
  expect(await app.saveQuickTurn(turn("c1", "t2"), "completed")).toBe(false)
  expect([await lacking("office"), await lacking("home")]).toEqual([["t1"], []])

  // This question was asked at home before that computer learned of the move.
  const late = [meta("c1", { title: "另一个标题", titleUpdatedAt: at(41) }), [turn("c1", "t3")]] as const
  expect(await send(...late, "home")).toBe("ignored")
  expect([await lacking("office"), await lacking("home")]).toEqual([["t1"], []])
  expect((await app.getQuickConversation("c1"))?.meta.title).toBe("来自电脑")
})

it("a title that somebody set is never replaced by one that was thought of before", async () => {
  const { id: conversationId, titleUpdatedAt: expected } = await app.createQuickConversation()
  await app.renameQuickConversation(conversationId, "  我的标题  ")
  await app.updateQuickTitleIfUnchanged({ conversationId, expected, title: "模型的标题" })
  const { meta: named } = (await app.getQuickConversation(conversationId))!
  expect(named.title).toBe("我的标题")
  expect(named.titleUpdatedAt > expected).toBe(true)
})

it("takes over a file from before accounts, and brings it up to date", async () => {
  await app.signOutLocally()
  const legacy = path.join(ai.data, "veskora-quick.db")
  const old = new DatabaseSync(legacy)
  old.exec(`
    CREATE TABLE quick_conversations (id TEXT PRIMARY KEY, title TEXT NOT NULL, title_updated_at TEXT NOT NULL,
      created_at TEXT NOT NULL, created_by_device_id TEXT NOT NULL, last_activity_at TEXT NOT NULL);
    CREATE TABLE quick_sync_outbox (envelope_id TEXT PRIMARY KEY, conversation_id TEXT NOT NULL,
      recipient TEXT NOT NULL, recipient_public_key TEXT NOT NULL, turn_ids TEXT NOT NULL,
      title_updated_at TEXT NOT NULL, sent_at TEXT NOT NULL, accepted INTEGER NOT NULL,
      next_attempt_at TEXT NOT NULL, payload TEXT NOT NULL, body TEXT NOT NULL, rejected_reason TEXT);
    INSERT INTO quick_conversations VALUES ('c1', '旧对话', '${at(0)}', '${at(0)}', 'phone', '${at(0)}');
    INSERT INTO quick_sync_outbox VALUES
      ('e1', 'c1', 'office', 'k', '["t1","t2"]', '${at(0)}', '${at(0)}', 0, '', '', '', 'too_large'),
      ('e2', 'c1', 'office', 'k', '[]', '${at(0)}', '${at(0)}', 0, '', '', '', 'invalid'),
      ('e3', 'c1', 'office', 'k', '["t3"]', '', '${at(0)}', 1, '', '', '', NULL);
    PRAGMA user_version = 3;`)
  old.close()
  app = await startQuickApp(ai, "13911110000")
  expect(await app.listQuickConversations()).toMatchObject([{ id: "c1", createdBy: { role: "phone" } }])
  expect(await app.getQuickSyncStatusWithAbandoned("office")).toMatchObject({ abandonedCount: 3 })
  expect(await app.listPostedQuickSyncOutbox("", 9)).toMatchObject([
    { envelopeId: "e3", retryCount: 0, accepted: true }
  ])
  expect(existsSync(legacy)).toBe(false)

  const file = new DatabaseSync(path.join(ai.data, await app.databaseNameForAccount(app.getAccountUserId()!)))
  expect(file.prepare("PRAGMA user_version").get()).toMatchObject({ user_version: RUNGS.length })
  file.close()
})

it("a conversation of which a damaged file has only the answers left is there again", async () => {
  await send(meta("c1", { title: "损毁的标题" }), [
    turn("c1", "t1", { user: { text: "能主张利息吗", createdAt: at(1), attachments: [] } })
  ])
  const number = `1390000${String(accounts).padStart(4, "0")}`
  const file = path.join(ai.data, await app.databaseNameForAccount(app.getAccountUserId()!))
  await app.signOutLocally()
  const bytes = readFileSync(file)
  const page = bytes.indexOf("损毁的标题") & ~4095
  writeFileSync(file, bytes.fill(0x5a, page, page + 4096))

  const showAlert = vi.fn()
  vi.doMock("../../platform/screen/alerts", () => ({ showAlert }))
  app = await startQuickApp(ai, number)
  expect(await app.listQuickConversations()).toMatchObject([
    { id: "c1", title: "能主张利息吗", lastAnswerSnippet: "答" }
  ])
  expect(showAlert).toHaveBeenCalledExactlyOnceWith("部分对话无法读取", expect.anything())
})
