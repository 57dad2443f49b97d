import { EnvironmentId, MessageId, ProjectId } from "@quarnix/contracts/identifiers"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { readFileSync } from "node:fs"
import { join } from "node:path"
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"
import { makeThreadOutboxStorage } from "../queue/outboxFiles"
import { queuedMessage, queuedTask } from "../queue/queue.testing"
import { type ComposerDraft, composerDraftOf, type ComposerDrafts, EMPTY_DRAFT } from "./composerDraft"
import { createComposerDraftsStore } from "./composerDraftsStore"
import {
  fitsIntoDraft,
  retargetedTask,
  mergeComposerDraftContent,
  withoutContent,
  withoutMerge,
  withSettings,
  withText
} from "./draftChanges"
import { composerDraftEnvironmentId, parseLegacyNewTaskDraftKey } from "./draftKeys"
import { draftsDocumentText, EMPTY_DRAFTS_DOCUMENT, decodePersistedComposerState } from "./draftsDocument"

vi.spyOn(console, "warn").mockReturnValue()

const FOLDER = "document/composer-drafts"
const FILE = `${FOLDER}/drafts.json` as const
const KEY = "office:thread"

const file = (id: string) =>
  ({ id, type: "file", name: `${id}.pdf`, mimeType: "application/pdf", sizeBytes: 1, fileUri: id }) as const

const draft = (text: string, ...ids: ReadonlyArray<string>): ComposerDraft => ({
  text,
  attachments: ids.map(file)
})

describe("what can happen to a draft", () => {
  it("is forgotten once it is empty, and not while it names a case", () => {
    expect(withText({ [KEY]: draft("a") }, KEY, "")).toEqual({})
    const project = {
      environmentId: EnvironmentId.make("office"),
      projectId: ProjectId.make("p"),
      createdAt: ""
    }
    const task = withSettings({}, "new-task:1", { project })
    expect(withText(withText(task, "new-task:1", "a"), "new-task:1", "")).toEqual(task)
    expect(withoutContent(task, "new-task:1", { isDiscarded: true })).toEqual(task)
  })

  it.each([
    ["into an empty field", "", "回来的", "回来的"],
    ["behind what stands there", "正在写", "回来的", "正在写\n\n回来的"],
    ["and never twice", "正在写\n\n回来的", "回来的", "正在写\n\n回来的"]
  ])("takes a message back %s", (_, text, back, joined) => {
    const drafts: ComposerDrafts = text === "" ? {} : { [KEY]: draft(text) }
    expect(mergeComposerDraftContent(drafts, KEY, draft(back))[KEY]?.text).toBe(joined)
  })

  it("takes back every file once, also when the field is full", () => {
    const held = draft("", "1", "2", "3", "4", "5", "6", "7", "8")
    const both = draft("b", "1", "2", "3", "4", "5", "6", "7", "8", "9")
    expect(mergeComposerDraftContent({ [KEY]: held }, KEY, draft("b", "8", "9", "9"))[KEY]).toEqual(both)
    expect(fitsIntoDraft(draft("", "1", "2"), draft("", "2", "3", "4", "5", "6", "7", "8"))).toBe(true)
    expect(fitsIntoDraft(held, draft("", "10"))).toBe(false)
    expect(fitsIntoDraft(held, draft("only text"))).toBe(true)
  })

  it("gives up a merge without what the user has done since", () => {
    const before = draft("前", "a")
    const merged = mergeComposerDraftContent({ [KEY]: before }, KEY, draft("回来的", "b"))
    const undo = (drafts: ComposerDrafts) =>
      composerDraftOf(withoutMerge(drafts, KEY, before, merged[KEY]!), KEY)
    expect(undo(merged)).toBe(before)
    const typed = withText(merged, KEY, `${merged[KEY]!.text}，还有`)
    expect(undo(typed)).toEqual(draft("前，还有", "a"))
    const added = { [KEY]: { ...merged[KEY]!, attachments: [...merged[KEY]!.attachments, file("c")] } }
    expect(undo(added)).toEqual(draft("前", "a", "c"))
    expect(
      withoutMerge(mergeComposerDraftContent({}, KEY, draft("x")), KEY, EMPTY_DRAFT, draft("x"))
    ).toEqual({})
  })

  it("takes nothing of one computer's uploads to another", () => {
    const [office, home] = [EnvironmentId.make("office"), EnvironmentId.make("home")]
    const uploaded = { ...file("a"), uploadedAttachmentId: "u", uploadEnvironmentId: office }
    const project = { environmentId: office, projectId: ProjectId.make("p"), createdAt: "then" }
    const drafts = { "new-task:1": { text: "", attachments: [uploaded], project } }
    const moved = (environmentId: EnvironmentId) =>
      retargetedTask(drafts, "new-task:1", { ...project, environmentId, createdAt: "now" })
    expect(moved(office)).toBe(drafts)
    expect(moved(home)["new-task:1"]).toMatchObject({
      attachments: [file("a")],
      project: { createdAt: "then" }
    })
    expect(moved(home)["new-task:1"]?.attachments[0]).not.toHaveProperty("uploadedAttachmentId")
  })
})

it("knows each draft's computer by its key", () => {
  const task = queuedTask("m1", { environmentId: EnvironmentId.make("home") })
  expect([
    composerDraftEnvironmentId("a:b:thread", []),
    composerDraftEnvironmentId("pending-task:m1", [task]),
    composerDraftEnvironmentId("pending-task:gone", [task]),
    composerDraftEnvironmentId("new-task:x-1", []),
    parseLegacyNewTaskDraftKey("new-task:a:b:c"),
    parseLegacyNewTaskDraftKey("new-task::x")
  ]).toEqual(["a:b", "home", null, null, { environmentId: "a:b", projectId: "c" }, null])
})

describe("on the disk", () => {
  const onDamaged = vi.fn()
  const onUnsaved = vi.fn()
  let queueSaved = Promise.resolve()

  beforeEach(async () => {
    vi.useFakeTimers()
    onDamaged.mockClear()
    await files.remove(FOLDER)
    await files.remove("document/thread-outbox")
  })
  afterEach(() => vi.useRealTimers())

  const start = (used = files, accountId: string | null = null) => {
    const registry = AtomRegistry.make()
    const outbox = makeThreadOutboxStorage(used)
    const store = createComposerDraftsStore({
      registry,
      files: used,
      accountId: () => accountId,
      queue: {
        saved: async () => queueSaved,
        stored: async () => (await outbox.load()).messages,
        remove: outbox.remove,
        enqueue: outbox.write
      },
      onDamaged,
      onUnsaved
    })
    return {
      ...store,
      type: (text: string, key = KEY) => store.change((drafts) => withText(drafts, key, text)),
      drafts: () => registry.get(store.draftsAtom)
    }
  }
  const saved = async () => {
    const text = await files.readText(FILE)
    return text === null ? null : decodePersistedComposerState(text, 0).drafts[KEY]?.text
  }

  it("is written at once after a pause, then in the next one, and once a second for whoever makes none", async () => {
    const app = start()
    await app.ensureLoaded()
    const write = vi.spyOn(files, "write")
    for (let letters = 1; letters <= 12; letters++) {
      app.type("字".repeat(letters))
      await vi.advanceTimersByTimeAsync(100)
    }
    expect((await saved())?.length).toBeGreaterThanOrEqual(9)
    await vi.advanceTimersByTimeAsync(200)
    expect(await saved()).toBe("字".repeat(12))
    expect(write).toHaveBeenCalledTimes(3)
    write.mockRestore()
  })

  it("keeps a message that was sent until that is on the disk itself", async () => {
    const app = start()
    app.type("要发出去的话")
    await app.flush()
    const onDisk = Promise.withResolvers<void>()
    queueSaved = onDisk.promise
    app.type("")
    await vi.advanceTimersByTimeAsync(1000)
    expect(await saved()).toBe("要发出去的话")
    onDisk.resolve()
    await app.flush()
    expect(await saved()).toBeUndefined()
  })

  it("stands in one place after a restart, however close to it a message was sent or came back", async () => {
    const outbox = makeThreadOutboxStorage(files)
    const restarted = async () => {
      const next = start()
      await next.flush()
      return { text: next.drafts()[KEY]?.text, queued: (await outbox.load()).messages.length }
    }
    const app = start()
    app.type("要发出去的话")
    app.change((drafts) => withSettings(drafts, KEY, { runtimeMode: "approval-required" }))
    await app.flush()
    // The phone dies with the message on the disk, and its field still full there.
    const message = { ...queuedMessage("m1"), sentFrom: app.sentFrom(KEY) }
    await outbox.write(message)
    expect(await restarted()).toEqual({ text: undefined, queued: 1 })
    await outbox.remove(message)
    expect(await restarted()).toEqual({ text: undefined, queued: 0 })
    await outbox.write(message)
    app.type("下一句")
    await app.flush()
    expect(await restarted()).toEqual({ text: "下一句", queued: 1 })
    // It dies again when the field has the message back, and the queue has it still.
    const endReturn = app.beginReturn(message.messageId, KEY)
    app.type("下一句\n\n要发出去的话")
    await app.flush()
    expect(await restarted()).toEqual({ text: "下一句\n\n要发出去的话", queued: 0 })
    // The same, after the message was sent again together with the next one.
    await outbox.write(message)
    await outbox.write({ ...queuedMessage("m2"), sentFrom: app.sentFrom(KEY) })
    await files.remove(FOLDER)
    expect(await restarted()).toEqual({ text: undefined, queued: 1 })
    await outbox.remove(queuedMessage("m2"))
    endReturn()
    await app.flush()
    await outbox.write(message)
    expect((await restarted()).queued).toBe(1)
  })

  it("is not there twice after a restart if it had gone into another field and was sent from there", async () => {
    const app = start()
    app.type("答复", "office:question")
    app.type("补充", KEY)
    await app.flush()
    // The phone dies before the drafts are written again.
    app.move("office:question", KEY)
    app.move(KEY, "new-task:1")
    expect(app.drafts()).toEqual({ "new-task:1": draft("补充\n\n答复") })
    const outbox = makeThreadOutboxStorage(files)
    await outbox.write({ ...queuedMessage("m1"), sentFrom: app.sentFrom("new-task:1") })
    const next = start()
    await next.ensureLoaded()
    expect(next.drafts()).toEqual({})
  })

  it("is there after a restart, behind what was typed before it was read", async () => {
    const app = start()
    app.type("昨天写的")
    app.type("另一个会话", "office:other")
    await app.flush()
    const next = start()
    next.type("今天写的")
    await next.flush()
    expect(next.drafts()).toEqual({
      [KEY]: draft("今天写的\n\n昨天写的"),
      "office:other": draft("另一个会话")
    })
  })

  it("has a question that another screen began only if the lawyer has gone on with it", async () => {
    const begun: ComposerDraft = {
      ...draft("关于《起诉状》，"),
      begunWith: "关于《起诉状》，",
      reading: ["传票"]
    }
    const app = start()
    await app.ensureLoaded()
    app.change(() => ({ "new-task:1": { ...begun, reading: undefined }, "new-task:2": begun }))
    app.type("关于《起诉状》，漏了什么？", "new-task:2")
    await app.flush()
    const next = start()
    await next.ensureLoaded()
    expect(next.drafts()).toEqual({ "new-task:2": draft("关于《起诉状》，漏了什么？") })
  })

  /** Written by a version in which questions shared a field, while the lawyer was writing one over another in three places. */
  const frozen = readFileSync(join(import.meta.dirname, "../../frozen/drafts.json"), "utf8")
  const told = (drafts: ComposerDrafts) =>
    Object.values(drafts)
      .filter(({ text }) => text !== "")
      .map(({ attachments, modelSelection, project, text }) => {
        const names = attachments.map(({ name }) => name)
        return [project?.projectId ?? "手机", text, ...names, modelSelection?.model].filter(Boolean).join(" ")
      })

  it("has all questions that shared a field in earlier versions, but none that was not gone on with", () => {
    const { drafts, isDamaged, signedOut } = decodePersistedComposerState(frozen, 0)
    expect(isDamaged).toBe(false)
    expect(told(drafts)).toEqual([
      "离婚-沈采薇 抚养费怎么算 流水.png wulan-fast",
      "离婚-沈采薇 关于《谈话记录》，漏了什么？",
      "手机 这张借条有效吗 借条.png",
      "手机 诉讼费谁来出 传票.png",
      "劳动争议-林知夏 核对这些借条，还有 收条.png wulan-pro",
      "民间借贷-周砚秋 利息从哪天起算"
    ])
    const ofOther = Object.values(signedOut).map((each) => told(each.drafts))
    expect(ofOther).toEqual([["手机 这张借条有效吗 借条.png", "手机 抚养费怎么算"]])
  })

  it("has the earlier of two such questions if the app ended while the later one was being sent", async () => {
    await files.write(FILE, frozen)
    const sentFrom = { draftKey: "new-task:n1030ctl-z8mbv7bg", writes: 23 }
    await makeThreadOutboxStorage(files).write({ ...queuedMessage("m1"), sentFrom })
    const next = start()
    await next.ensureLoaded()
    expect(told(next.drafts()).filter((question) => question.startsWith("离婚-沈采薇"))).toEqual([
      "离婚-沈采薇 抚养费怎么算 流水.png wulan-fast"
    ])
  })

  it("keeps what can be read of a damaged file, sets the file aside, and goes on", async () => {
    const good = draftsDocumentText({ ...EMPTY_DRAFTS_DOCUMENT, drafts: { [KEY]: draft("好的") } })
    const damaged = good.replace('"drafts":{', '"drafts":{"office:bad":{"text":7},')
    await files.write(FILE, damaged)
    const app = start()
    await app.ensureLoaded()
    expect(app.drafts()).toEqual({ [KEY]: draft("好的") })
    expect(onDamaged).toHaveBeenCalledOnce()
    app.type("接着写")
    await app.flush()
    expect(await saved()).toBe("接着写")
    const aside = (await files.list(FOLDER)).find(({ name }) => name.includes("unreadable"))
    expect(await files.readText(`${FOLDER}/${aside?.name}`)).toBe(damaged)
  })

  it("writes nothing over a file that it could not open, and everything once it can", async () => {
    await files.write(FILE, draftsDocumentText({ ...EMPTY_DRAFTS_DOCUMENT, drafts: { a: draft("旧的") } }))
    let isLocked = true
    const readText: typeof files.readText = async (path) =>
      isLocked ? Promise.reject(new Error("locked")) : files.readText(path)
    const app = start({ ...files, readText })
    app.type("新的")
    await vi.advanceTimersByTimeAsync(1000)
    await expect(app.flush()).rejects.toThrow("locked")
    expect(await saved()).toBeUndefined()
    isLocked = false
    await app.flush()
    expect(await saved()).toBe("新的")
    expect(app.drafts()).toHaveProperty("a")
  })

  it("changes hands, and back, also when the phone dies after any step", async () => {
    const queued = async () => {
      const { messages } = await makeThreadOutboxStorage(files).load()
      return messages.map(({ messageId }) => messageId).toSorted()
    }
    const leave = async (accountId: string, text: string, ...ids: ReadonlyArray<string>) => {
      const app = start(files, accountId)
      await app.ensureLoaded()
      if (text !== "") app.type(text)
      for (const id of ids) await makeThreadOutboxStorage(files).write(queuedMessage(id))
      await app.flush()
      return { text: app.drafts()[KEY]?.text, queued: await queued() }
    }
    /** Dies before its nth change of the disk. False once it needs no more than that. */
    const dies = async (accountId: string, steps: number) => {
      let left = steps
      const spend = () => (left-- > 0 ? Promise.resolve() : Promise.reject(new Error("the phone died")))
      const write: typeof files.write = (path, content) => spend().then(() => files.write(path, content))
      const remove: typeof files.remove = (path) => spend().then(() => files.remove(path))
      const dying = start({ ...files, write, remove }, accountId)
      return dying.ensureLoaded().then(
        () => false,
        () => true
      )
    }
    const [shen, lu] = ["沈律师", "陆律师"]
    let steps = 0
    for (let isDying = true; isDying; steps++) {
      for (const next of [lu, shen]) {
        await files.remove(FOLDER)
        await files.remove("document/thread-outbox")
        await leave(lu, "陆的草稿", "l1")
        expect(await leave(shen, "沈的草稿", "s1", "s2")).toEqual({ text: "沈的草稿", queued: ["s1", "s2"] })

        isDying = await dies(lu, steps)
        const other = next === lu ? shen : lu
        const has = {
          [lu]: { text: "陆的草稿", queued: ["l1"] },
          [shen]: { text: "沈的草稿", queued: ["s1", "s2"] }
        }
        expect(await leave(next, "")).toEqual(has[next])
        expect(await leave(other, "")).toEqual(has[other])
      }
    }
    expect(steps).toBeGreaterThan(4)
  })

  it("writes by itself what failed, also what should have been written at once, and says so once", async () => {
    let isFull = true
    const write: typeof files.write = async (path, content) =>
      isFull ? Promise.reject(new Error("disk full")) : files.write(path, content)
    const app = start({ ...files, write })
    const now = app.changeNow((drafts) => mergeComposerDraftContent(drafts, KEY, { ...draft("回来的") }))
    await expect(now).rejects.toThrow("disk full")
    expect(app.drafts()[KEY]?.text).toBe("回来的")
    await vi.advanceTimersByTimeAsync(20_000)
    expect(onUnsaved).toHaveBeenCalledOnce()
    isFull = false
    await vi.advanceTimersByTimeAsync(5000)
    expect(await saved()).toBe("回来的")
  })
})

it("keeps apart what belongs to an account that is not here", () => {
  const message = queuedTask("m1", { messageId: MessageId.make("m1") })
  const document = {
    ...EMPTY_DRAFTS_DOCUMENT,
    signedOut: { 沈律师: { drafts: { [KEY]: draft("她的") }, queuedMessages: [message] } }
  }
  expect(decodePersistedComposerState(draftsDocumentText(document), 0)).toEqual({
    ...document,
    isDamaged: false
  })
})
