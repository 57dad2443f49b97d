import { EnvironmentId, MessageId, ThreadId } from "@quarnix/contracts/identifiers"
import { OrchestrationDispatchCommandError } from "@quarnix/contracts/orchestration/orchestrationMethods"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { beforeEach, describe, expect, it } from "vitest"
import { files } from "../../platform/storage/files/files"
import {
  type DeliverySituation,
  refusedFilesReason,
  resolveThreadOutboxDeliveryAction,
  shouldRetryThreadOutboxDelivery,
  threadOutboxRetryDelayMs
} from "./deliveryRules"
import { makeThreadOutboxStorage } from "./outboxFiles"
import { createThreadOutboxManager } from "./outboxManager"
import { queuedMessage } from "./queue.testing"
import {
  createdAfter,
  decodeQueuedThreadMessage,
  encodeQueuedThreadMessage,
  groupQueuedThreadMessages
} from "./queuedThreadMessage"

const FOLDER = "document/thread-outbox"
const home = EnvironmentId.make("home")

const storage = makeThreadOutboxStorage(files)

/** Writes wait until the test lets them go. */
const slowStorage = () => {
  const waiting: Array<() => void> = []
  const later = () => new Promise<void>((resolve) => waiting.push(resolve))
  return {
    letGo: async () => {
      while (waiting.length === 0) await Promise.resolve()
      waiting.shift()!()
    },
    storage: {
      ...storage,
      write: async (message: Parameters<typeof storage.write>[0]) =>
        later().then(() => storage.write(message)),
      remove: async (message: Parameters<typeof storage.remove>[0]) =>
        later().then(() => storage.remove(message))
    }
  }
}

const start = (used = storage) => {
  const registry = AtomRegistry.make()
  const manager = createThreadOutboxManager({ registry, storage: used, warn: () => undefined })
  const queued = () =>
    Object.values(registry.get(manager.queuedMessagesByThreadKeyAtom)).map((group) =>
      group.map(({ text }) => text)
    )
  return { ...manager, queued }
}

const onDisk = async () => (await storage.load()).messages.map(({ text }) => text).toSorted()

beforeEach(() => files.remove(FOLDER))

describe("records", () => {
  it("are written in version 3, and read up to version 4", () => {
    const message = queuedMessage("a/b c")
    const stored = encodeQueuedThreadMessage(message) as object
    expect(stored).toMatchObject({ schemaVersion: 3 })
    expect(decodeQueuedThreadMessage({ ...stored, schemaVersion: 4 })).toEqual(message)
    for (const schemaVersion of [5, undefined]) {
      expect(() => decodeQueuedThreadMessage({ ...stored, schemaVersion })).toThrow()
    }
  })

  it("stand in the order in which they were sent, whatever the clock did", () => {
    const [a, b] = [queuedMessage("a", {}, 5), queuedMessage("b", {}, 3)]
    expect(Object.values(groupQueuedThreadMessages([a, b, { ...a, text: "a again" }]))).toEqual([
      [b, { ...a, text: "a again" }]
    ])
    // The clock was set back by an hour, and two messages have the same time. The disk lists them in any order.
    const setBack = Date.UTC(2026, 2, 2, 8)
    const [c, d] = ["c", "d"].map((id) => queuedMessage(id))
    const next = { ...c!, createdAt: createdAfter([a.createdAt, ""], setBack) }
    const last = { ...d!, createdAt: createdAfter([a.createdAt, next.createdAt], setBack) }
    expect(Object.values(groupQueuedThreadMessages([last, next, a]))).toEqual([[a, next, last]])
  })
})

describe("what becomes of a message", () => {
  const away = {
    isCreation: false,
    mayHaveArrived: false,
    isConnected: false,
    isListLive: false,
    hasListFailed: false,
    isThreadListed: true,
    isCaseListed: true,
    isCaseAwaited: false
  }
  const here = { isConnected: true, isListLive: true }
  it.each([
    ["the computer is away", {}, "wait"],
    ["it is connected, and its list is on the way", { isConnected: true }, "wait"],
    ["its list cannot be had", { isConnected: true, hasListFailed: true }, "ask"],
    ["it is there", here, "send"],
    ["it has been on its way before", { ...here, mayHaveArrived: true }, "ask"],
    ["the thread may not be in the list yet", { isConnected: true, isThreadListed: false }, "wait"],
    ["the thread is gone, or archived", { ...here, isThreadListed: false }, "ask"],
    ["a task whose thread is there", { isCreation: true }, "settle"],
    [
      "a task, before the list is in step",
      { isCreation: true, isThreadListed: false, isConnected: true },
      "wait"
    ],
    ["a task", { ...here, isCreation: true, isThreadListed: false, mayHaveArrived: true }, "send"],
    [
      "a task whose case is gone",
      { ...here, isCreation: true, isThreadListed: false, isCaseListed: false },
      "return"
    ]
  ] as ReadonlyArray<[string, Partial<DeliverySituation>, string]>)("%s", (_, situation, action) => {
    expect(resolveThreadOutboxDeliveryAction({ ...away, ...situation })).toBe(action)
  })

  it("comes back with a file that the computer cannot take", () => {
    const file = (sizeBytes: number) => ({
      id: "f",
      type: "file" as const,
      name: "证据.zip",
      mimeType: "application/zip",
      fileUri: "f",
      sizeBytes
    })
    const most = 50 * 1024 * 1024
    expect(refusedFilesReason([file(most)], 2 * most)).toBeNull()
    expect(refusedFilesReason([file(most + 1)], 2 * most)).toBe("文件太大，最多 50 MB：证据.zip")
    expect(refusedFilesReason([file(1501)], 1500)).toBe("文件太大，最多 1500 字节：证据.zip")
    expect(refusedFilesReason([file(1)], undefined)).toBe("此服务端不支持文件附件。")
  })

  it("is tried again when the connection failed, ever more rarely, and not when it was refused", () => {
    expect([0, 1, 2, 3, 4, 5, 10].map(threadOutboxRetryDelayMs)).toEqual([
      1000, 1000, 2000, 4000, 8000, 16_000, 16_000
    ])
    const refusal = new OrchestrationDispatchCommandError({ message: "Socket is not connected" })
    expect(
      [refusal, { _tag: "RpcClientError" }, new Error("办公室 is not connected."), null, 7].map(
        shouldRetryThreadOutboxDelivery
      )
    ).toEqual([false, true, true, false, false])
  })
})

describe("the queue", () => {
  it("shows a message at once, and has it after a restart", async () => {
    const app = start()
    const written = app.enqueue(queuedMessage("a/b c"))
    expect(app.queued()).toEqual([["a/b c"]])
    await written
    expect((await files.list(FOLDER)).map(({ name }) => name)).toEqual(["a%2Fb%20c.json"])

    const next = start()
    await next.enqueue(queuedMessage("later", {}, 9))
    expect(await next.load()).toBe(true)
    expect(next.queued()).toEqual([["a/b c", "later"]])
  })

  it("reads what it can, and the rest when asked again", async () => {
    await storage.write(queuedMessage("good"))
    await files.write(`${FOLDER}/bad.json`, "{")
    const app = start()
    expect(await app.load()).toBe(false)
    expect(app.queued()).toEqual([["good"]])
    await files.write(`${FOLDER}/bad.json`, JSON.stringify(encodeQueuedThreadMessage(queuedMessage("bad"))))
    expect(await app.load()).toBe(true)
    expect(app.queued()).toEqual([["bad", "good"]])
  })

  it("a damaged file does not keep the messages of a removed computer on the phone", async () => {
    await storage.write(queuedMessage("good"))
    await files.write(`${FOLDER}/bad.json`, "{")
    const app = start()
    await app.load()
    expect(await app.clearEnvironment(queuedMessage("good").environmentId)).toHaveLength(1)
    expect([app.queued(), await onDisk()]).toEqual([[], []])
  })

  it("takes a message back that cannot be written", async () => {
    const app = start({ ...storage, write: async () => Promise.reject(new Error("disk full")) })
    await expect(app.enqueue(queuedMessage("a"))).rejects.toThrow("enqueue failed")
    expect(app.queued()).toEqual([])
  })

  it("changes nothing for whoever has read an older revision", async () => {
    const app = start()
    const message = queuedMessage("a")
    await app.enqueue(message)
    const revision = app.revisionOf(message.messageId)
    const edited = { ...message, text: "edited" }
    await app.enqueue(edited)
    expect(await app.update({ ...message, text: "late" }, revision)).toBe(false)
    expect(await app.remove(message, revision)).toBeNull()
    expect(await app.confirmQueued(message)).toBe(false)
    expect(await app.confirmQueued(edited)).toBe(true)
    expect(await onDisk()).toEqual(["edited"])
    expect(await app.update(queuedMessage("gone"))).toBe(false)
  })

  it("gives the disk back what was queued anew while a file was being changed", async () => {
    const slow = slowStorage()
    const app = start(slow.storage)
    const message = queuedMessage("a")
    const steps = [app.enqueue(message)]
    await slow.letGo()
    await steps[0]
    for (const change of [
      () => app.update({ ...message, text: "late" }, app.revisionOf(message.messageId)),
      () => app.remove(message, app.revisionOf(message.messageId))
    ]) {
      const changing = change()
      await Promise.resolve()
      const again = app.enqueue({ ...message, text: "anew" })
      for (let write = 0; write < 3; write++) await slow.letGo()
      expect([false, null]).toContain(await changing)
      await again
      expect(app.queued()).toEqual([["anew"]])
      expect(await onDisk()).toEqual(["anew"])
    }
  })

  it("keeps a message whose removal is forbidden while its file goes", async () => {
    const slow = slowStorage()
    const app = start(slow.storage)
    const message = queuedMessage("a")
    const written = app.enqueue(message)
    await slow.letGo()
    await written
    let isEdited = false
    const removing = app.remove(message, undefined, () => !isEdited)
    await Promise.resolve()
    isEdited = true
    await slow.letGo()
    await slow.letGo()
    expect(await removing).toBeNull()
    expect(await onDisk()).toEqual(["a"])
  })

  it("clears one computer, but for what came after the order", async () => {
    const app = start()
    await app.enqueue(queuedMessage("office", { threadId: ThreadId.make("t1") }))
    await app.enqueue(queuedMessage("home", { environmentId: home }))
    const clearing = app.clearEnvironment(home)
    const late = app.enqueue(
      queuedMessage("late", { environmentId: home, messageId: MessageId.make("late") })
    )
    expect((await clearing).map(({ text }) => text)).toEqual(["home"])
    await late
    expect(await onDisk()).toEqual(["late", "office"])
  })
})
