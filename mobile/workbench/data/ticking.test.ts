import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { connectionOf } from "@quarnix/client-runtime/connection/supervisor.testing"
import { EnvironmentCacheStore } from "@quarnix/client-runtime/platform/persistence"
import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { fakeSession } from "@quarnix/client-runtime/rpc/session.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import type { MobileSyncRecord } from "@quarnix/contracts/account/mailbox"
import { EnvironmentAuthorizationError } from "@quarnix/contracts/environment/authorization"
import { VeskoraWorkbenchError } from "@quarnix/contracts/product/workbenchMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { sealSyncRecord } from "@quarnix/shared/crypto/syncRecord"
import { webCipher } from "@quarnix/shared/crypto/webCipher"
import { settled } from "@quarnix/shared/settled.testing"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as ManagedRuntime from "effect/ManagedRuntime"
import * as Atom from "effect/reactivity/Atom"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from "vitest"
import type { SyncKeys } from "../../mailbox/keys/syncKeyStore"
import { layer as databaseLayer, MobileDatabase } from "../../persistence/database/MobileDatabase"
import { pressInAlert, shownAlerts } from "../../platform/screen/alerts.testing"
import { NOTHING_TICKED, type Ticked } from "../rules/toDo"
import { collectWorkbenchItems } from "../rules/workbenchItems"

// A lawyer with two computers ticks what is to be done. Each of them answers when the test says so.

vi.spyOn(console, "warn").mockReturnValue()
/** What became of letters in the mailbox, by their ids. */
const receipts = new Map<string, "delivered">()
vi.doMock("../../mailbox/commands/commandPeer", () => ({
  // The computer at home is paired by a link, and has no mailbox.
  resolveOfflineCommandPeer: (id: string) =>
    id === "office" ? { did: "did", publicKey: new Uint8Array(32) } : null
}))
const postOfflineCommand = vi.fn(async () => "posted")
vi.doMock("../../mailbox/commands/postCommand", () => ({
  postOfflineCommand,
  offlineCommandReceipts: async () => receipts
}))

// The clock stands still here.
vi.doMock("../../platform/screen/letScreenDraw", () => ({ letScreenDraw: async () => undefined }))

/** What the computers are asked, oldest first. */
const asked: Array<{
  readonly what: string
  readonly input: unknown
  readonly answer: (reply: Effect.Effect<unknown, unknown>) => Promise<void>
}> = []

/** The next question of a kind, such as "office completeTask". */
const next = (what: string) => {
  const position = asked.findIndex((each) => each.what === what)
  const [found] = position < 0 ? [] : asked.splice(position, 1)
  if (found === undefined) throw new Error(`Nobody was asked: ${what}`)
  return found
}

const [office, home] = Effect.runSync(
  Effect.all([connectionOf("office", "办公室电脑"), connectionOf("home", "家里电脑")])
)
const registry = Effect.gen(function* () {
  const [ofOffice, ofHome] = yield* Effect.all(
    [office, home].map((each) => Effect.provide(EnvironmentRegistry, each.registry))
  )
  const of = (id: string) => (id === home.environmentId ? ofHome! : ofOffice!)
  const entries = [ofOffice!, ofHome!].map((each) => SubscriptionRef.getUnsafe(each.entries))
  return EnvironmentRegistry.of({
    ...ofOffice!,
    entries: yield* SubscriptionRef.make<(typeof entries)[0]>(new Map(entries.flatMap((each) => [...each]))),
    run: (id, operation) => of(id).run(id, operation),
    runStream: (id, stream) => of(id).runStream(id, stream),
    stateChanges: (id) => of(id).stateChanges(id),
    whileRegistered: (id, operation) => of(id).whileRegistered(id, operation),
    followStream: (id, stream) => of(id).followStream(id, stream)
  })
})
const configOf = (label: string) =>
  serverConfigFixture({
    label,
    capabilities: { veskoraWorkbench: { version: 1 }, veskoraOfflineSync: { version: 1 } }
  })
const database = await ManagedRuntime.make(databaseLayer).runPromise(MobileDatabase)
vi.doMock("../../connection/runtime/connectionRuntime", () => ({
  connectionAtomRuntime: Atom.runtime(
    Layer.mergeAll(
      Layer.effect(EnvironmentRegistry, registry),
      Layer.succeed(MobileDatabase, database),
      Layer.mock(EnvironmentCacheStore, { loadServerConfig: (id) => Effect.succeedSome(configOf(id)) })
    )
  )
}))
const { setAccountSession } = await import("../../account/accountSession")
const { connectionAtomRuntime } = await import("../../connection/runtime/connectionRuntime")
const { runOrThrow } = await import("../../connection/runOrThrow")
const { decide } = await import("../../mailbox/decide")
const { LONGEST_UNLISTED_MS } = await import("../../mailbox/showUntilListed")
const { applyMobileSyncRecords } = await import("../../mailbox/records/applyRecords")
const { offlineCommandOutbox, offlineCommandsAtom } = await import("../../mailbox/commands/offlineCommands")
const { createTicking, WORKBENCH_UNDO_MS } = await import("./ticking")
const { workbenchOf } = await import("../../mailbox/records/workbenchAnswers")
const { workbenchSourcesAtom } = await import("./workbenchAtom")

const applyCommand = createRuntimeCommand(connectionAtomRuntime, {
  label: "test:apply-record",
  execute: ({ keys, record }: { readonly keys: SyncKeys; readonly record: MobileSyncRecord }) =>
    applyMobileSyncRecords([record], { isPaired: () => true, keys })
})

const LONGEST_ANSWER_MS = 15_000

const today = "2026-05-13"
const titles = ["答辩状", "质证意见"]
const workbench = (...done: ReadonlyArray<string>) => {
  const tasks = titles.map((title) => ({
    taskId: title,
    projectId: "p",
    title,
    dueOn: today,
    status: done.includes(title) ? "done" : "open"
  }))
  return Effect.succeed({ today, events: [], tasks })
}
const OK = Effect.succeed({ ok: true })

const connect = async ({ connected, environmentId }: typeof office) => {
  const client = Object.fromEntries(
    [
      ["snapshot", WS_METHODS.veskoraWorkbenchSnapshot] as const,
      ["completeTask", WS_METHODS.veskoraWorkbenchCompleteTask] as const,
      ["createTask", WS_METHODS.veskoraWorkbenchCreateTask] as const,
      ["decide", WS_METHODS.veskoraAssistantDecide] as const
    ].map(([name, method]) => [
      method,
      (input: unknown) =>
        Effect.gen(function* () {
          const reply = yield* Deferred.make<unknown, unknown>()
          const answer = (given: Effect.Effect<unknown, unknown>) => {
            Effect.runSync(Deferred.completeWith(reply, given))
            return settled()
          }
          asked.push({ what: `${environmentId} ${name}`, input, answer })
          return yield* Deferred.await(reply)
        })
    ])
  )
  Effect.runSync(
    connected(fakeSession({ client: client as never, subscribeServerConfig: () => Stream.never }))
  )
  await settled()
}

/** Has the phone ask the office's computer once more. */
const askAgain = () => {
  appAtomRegistry.refresh(workbenchOf(office.environmentId))
  return settled()
}

const items = () => collectWorkbenchItems(appAtomRegistry.get(workbenchSourcesAtom), today)
const item = (id: string) => items().find((each) => each.id === id)!
const done = () => items().flatMap(({ completed, id }) => (completed ? [id] : []))
const waiting = () => appAtomRegistry.get(offlineCommandsAtom).map(({ payload }) => payload)

let ticked: Ticked = NOTHING_TICKED
const { toggle } = createTicking((shown) => void (ticked = shown))
const press = (id: string) => {
  void toggle(item(id))
  return settled()
}

beforeAll(async () => {
  await setAccountSession({ phase: "signedIn", user: { id: "chen" } } as never)
  appAtomRegistry.mount(workbenchSourcesAtom)
})

beforeEach(async () => {
  for (const computer of [office, home]) {
    await connect(computer)
    await next(`${computer.environmentId} snapshot`).answer(workbench())
  }
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] })
})

afterEach(async () => {
  // A computer that a test left without an answer is given up, and what it never listed no longer counts as done. Both would
  // otherwise disturb the next test.
  await vi.advanceTimersByTimeAsync(LONGEST_ANSWER_MS + LONGEST_UNLISTED_MS)
  vi.useRealTimers()
  shownAlerts.length = 0
  asked.length = 0
  for (const { environmentId, lost } of [office, home]) {
    Effect.runSync(lost({ phase: "connecting" }))
    await offlineCommandOutbox.clearEnvironment(environmentId)
  }
})

it("a tick shows on its own computer, and gives way only to an answer that was asked for after it", async () => {
  await askAgain()
  const early = next("office snapshot")
  await press("office:答辩状")
  expect(done()).toEqual(["office:答辩状"])
  await next("office completeTask").answer(OK)
  await early.answer(workbench())
  expect(done()).toEqual(["office:答辩状"])
  await next("office snapshot").answer(workbench("答辩状"))
  // The to-do was opened again on the computer itself.
  await askAgain()
  await next("office snapshot").answer(workbench("质证意见"))
  expect(done()).toEqual(["office:质证意见"])
})

it("what a computer published before a tick does not take it back, however late it comes", async () => {
  const publish = async (minutes: number, ...finished: ReadonlyArray<string>) => {
    const updatedAt = new Date(Date.now() + minutes * 60_000).toISOString()
    const snapshot = { ...(await Effect.runPromise(workbench(...finished))), generatedAt: updatedAt }
    const name = { collection: "workbench", id: "did:workbench" }
    const syncKey = new Uint8Array(32)
    const plaintext = JSON.stringify(snapshot)
    const nonce = new Uint8Array(12)
    const ciphertext = await sealSyncRecord({ ...name, cipher: webCipher, syncKey, plaintext, nonce })
    const record = { ...name, alg: "aes-256-gcm-v1", ciphertext, updatedAt, seq: 1 }
    const keys = [{ environmentId: "office", did: "did", syncKey: "A".repeat(43), savedAt: updatedAt }]
    expect(await runOrThrow(applyCommand, { record, keys })).toEqual(["applied"])
  }
  await press("office:答辩状")
  await next("office completeTask").answer(OK)
  await publish(-1, "质证意见")
  expect(done()).toEqual(["office:答辩状", "office:质证意见"])
  await publish(1, "答辩状")
  await publish(2)
  expect(done()).toEqual([])
})

it("a connected computer that never answers finds the tick in its mailbox", async () => {
  await press("office:答辩状")
  await vi.advanceTimersByTimeAsync(LONGEST_ANSWER_MS)
  expect(waiting()).toEqual([{ taskId: "答辩状", completed: true }])
  expect({ done: done(), undoId: ticked.undoId }).toEqual({
    done: ["office:答辩状"],
    undoId: "office:答辩状"
  })
})

it("a tick can be taken back although its computer, which has no mailbox, has gone without an answer", async () => {
  await press("home:答辩状")
  Effect.runSync(home.lost({ phase: "connecting" }))
  await vi.advanceTimersByTimeAsync(LONGEST_ANSWER_MS)
  await press("home:答辩状")
  expect([shownAlerts, done()]).toEqual([[], []])
  asked.length = 0
  await connect(home)
  const sending = offlineCommandOutbox.drain()
  await settled()
  await next("home snapshot").answer(workbench("答辩状"))
  const takenBack = next("home completeTask")
  expect(takenBack.input).toEqual({ taskId: "答辩状", completed: false })
  await takenBack.answer(OK)
  await sending
  expect([waiting(), done()]).toEqual([[], []])
})

it("what a computer may have done goes into no mailbox while that is being connected", async () => {
  await press("office:答辩状")
  postOfflineCommand.mockClear()
  Effect.runSync(office.lost({ phase: "connecting" }))
  await vi.advanceTimersByTimeAsync(LONGEST_ANSWER_MS)
  expect([waiting(), postOfflineCommand.mock.calls]).toEqual([[{ taskId: "答辩状", completed: true }], []])
  asked.length = 0
  await connect(office)
  const looking = offlineCommandOutbox.drain()
  await settled()
  await next("office snapshot").answer(workbench("答辩状"))
  await looking
  expect([waiting(), done()]).toEqual([[], ["office:答辩状"]])
  expect(asked.filter(({ what }) => what === "office completeTask")).toEqual([])
})

it("a tick that nobody heard of for two days goes out only with the lawyer's word", async () => {
  await press("office:答辩状")
  Effect.runSync(office.lost({ phase: "connecting" }))
  await vi.advanceTimersByTimeAsync(LONGEST_ANSWER_MS)
  asked.length = 0
  const inTwoDays = vi.spyOn(Date, "now").mockReturnValue(Date.now() + 2 * 86_400_000)
  await connect(office)
  const looking = offlineCommandOutbox.drain()
  await settled()
  await next("office snapshot").answer(workbench())
  await looking
  expect(asked.filter(({ what }) => what === "office completeTask")).toEqual([])
  expect(shownAlerts[0]?.[0]).toBe("现在还要办吗？")
  pressInAlert("现在办")
  await settled()
  await next("office completeTask").answer(OK)
  expect([waiting(), done()]).toEqual([[], ["office:答辩状"]])
  inTwoDays.mockRestore()
})

it.each([
  ["a to-do that is still done on a computer is opened there once more", workbench("答辩状"), 1],
  [
    "an old list does not tell whether a computer has taken a tick back",
    Effect.fail(new Error("读不出来")),
    0
  ]
])("%s", async (_, list, times) => {
  await press("office:答辩状")
  await next("office completeTask").answer(OK)
  await press("office:答辩状")
  Effect.runSync(office.lost({ phase: "connecting" }))
  await vi.advanceTimersByTimeAsync(LONGEST_ANSWER_MS)
  asked.length = 0
  await connect(office)
  void offlineCommandOutbox.drain()
  await settled()
  await next("office snapshot").answer(list)
  expect(asked.filter(({ what }) => what === "office completeTask")).toHaveLength(times)
  expect(waiting()).toEqual([{ taskId: "答辩状", completed: false }])
})

it("nor does one from before the tick, while the computer is slow to give another", async () => {
  await press("home:答辩状")
  await next("home completeTask").answer(OK)
  await press("home:答辩状")
  // First the press is not answered, and then the question what came of it.
  await vi.advanceTimersByTimeAsync(2 * LONGEST_ANSWER_MS)
  expect(waiting()).toEqual([{ taskId: "答辩状", completed: false }])
})

it("a tick that a computer without a mailbox has not answered waits, and goes out again", async () => {
  await press("home:答辩状")
  await vi.advanceTimersByTimeAsync(LONGEST_ANSWER_MS)
  expect([waiting(), done(), shownAlerts]).toEqual([
    [{ taskId: "答辩状", completed: true }],
    ["home:答辩状"],
    []
  ])
  // The question that nobody answered, and the same one again.
  await next("home completeTask").answer(Effect.never)
  await next("home completeTask").answer(OK)
  expect([waiting(), done()]).toEqual([[], ["home:答辩状"]])
})

it.each([
  ["does not do it", Effect.succeed({ ok: false }), "操作没有成功，请稍后再试"],
  [
    "refuses it",
    Effect.fail(
      new VeskoraWorkbenchError({ reason: "locked", message: "The case is locked by another user" })
    ),
    "操作没有成功，请稍后再试"
  ],
  [
    "lets the phone only look",
    Effect.fail(
      new EnvironmentAuthorizationError({
        message: "Missing scope for this method",
        requiredScope: "orchestration:operate"
      })
    ),
    "没有权限执行这个操作"
  ]
])(
  "a computer that %s has the tick taken back, and the mailbox is no way around it",
  async (_, reply, text) => {
    await press("office:答辩状")
    await next("office completeTask").answer(reply)
    expect(shownAlerts).toEqual([["没有成功", text, expect.anything()]])
    expect({ done: done(), waiting: waiting(), ticked }).toEqual({
      done: [],
      waiting: [],
      ticked: NOTHING_TICKED
    })
  }
)

it("what is ticked while the computer sleeps does not jump back when it wakes and has not read its mailbox", async () => {
  Effect.runSync(office.lost({ phase: "connecting" }))
  await press("office:答辩状")
  expect(waiting()).toEqual([{ taskId: "答辩状", completed: true }])
  expect(ticked.undoId).toBe("office:答辩状")
  await connect(office)
  await next("office snapshot").answer(workbench())
  expect(done()).toEqual(["office:答辩状"])
  // When the lawyer takes the tick back, that follows the tick into the mailbox instead of overtaking it.
  await press("office:答辩状")
  expect(waiting()).toEqual([true, false].map((completed) => ({ taskId: "答辩状", completed })))
  expect(done()).toEqual([])
})

it("what a computer has taken from its mailbox stays ticked until it has said more", async () => {
  Effect.runSync(office.lost({ phase: "connecting" }))
  await press("office:答辩状")
  const { envelopeId } = appAtomRegistry.get(offlineCommandsAtom)[0]!
  receipts.set(envelopeId, "delivered")
  await offlineCommandOutbox.drain()
  expect({ done: done(), waiting: waiting() }).toEqual({ done: ["office:答辩状"], waiting: [] })
  await connect(office)
  await next("office snapshot").answer(workbench("答辩状"))
  await askAgain()
  await next("office snapshot").answer(workbench("质证意见"))
  expect(done()).toEqual(["office:质证意见"])
})

it("what was decided at a computer since it took ticks from its mailbox is shown within seconds", async () => {
  Effect.runSync(office.lost({ phase: "connecting" }))
  for (const title of ["答辩状", "质证意见", "质证意见"]) await press(`office:${title}`)
  for (const { envelopeId } of appAtomRegistry.get(offlineCommandsAtom)) receipts.set(envelopeId, "delivered")
  await offlineCommandOutbox.drain()
  expect({ done: done(), waiting: waiting() }).toEqual({ done: ["office:答辩状"], waiting: [] })
  await connect(office)
  await next("office snapshot").answer(workbench("质证意见"))
  await vi.advanceTimersByTimeAsync(10_000)
  expect(done()).toEqual(["office:质证意见"])
})

it("rows that are ticked one after the other stay where they are until both have worked", async () => {
  const [first, second] = ["office:答辩状", "home:答辩状"] as const
  await press(first)
  await press(first)
  await press(second)
  const kept = () => [...ticked.kept.keys()]
  expect([kept(), ticked.undoId]).toEqual([[first, second], null])
  await next("office completeTask").answer(OK)
  expect([kept(), ticked.undoId]).toEqual([[second, first], first])
  await next("home completeTask").answer(OK)
  expect([kept(), ticked.undoId]).toEqual([[second], second])
  vi.advanceTimersByTime(WORKBENCH_UNDO_MS - 1)
  expect(ticked.undoId).toBe(second)
  vi.advanceTimersByTime(1)
  expect(ticked).toEqual(NOTHING_TICKED)
  expect(asked.filter(({ what }) => what.endsWith("completeTask"))).toEqual([])
})

describe("a computer that has said that something is done is asked again", () => {
  const later = async (ms: number) => {
    const now = vi.spyOn(Date, "now").mockReturnValue(Date.now() + ms)
    await vi.advanceTimersByTimeAsync(ms)
    now.mockRestore()
  }

  it("until its answer shows it", async () => {
    await press("office:答辩状")
    await next("office completeTask").answer(OK)
    await next("office snapshot").answer(workbench())
    expect(done()).toEqual(["office:答辩状"])
    await later(2000)
    await next("office snapshot").answer(workbench("答辩状"))
    expect(done()).toEqual(["office:答辩状"])
    await later(60_000)
    expect(asked).toEqual([])
  })

  it("a few times, and is then believed that it is not done", async () => {
    await press("office:答辩状")
    await next("office completeTask").answer(OK)
    await next("office snapshot").answer(workbench())
    for (const ms of [2000, 5000, 13_000, 40_000, 10_000]) {
      await later(ms)
      expect(done()).toEqual(["office:答辩状"])
      await next("office snapshot").answer(workbench())
    }
    await later(LONGEST_UNLISTED_MS)
    expect([done(), asked]).toEqual([[], []])
  })

  it("and while it is away, the phone keeps to what it has said", async () => {
    await press("office:答辩状")
    await next("office completeTask").answer(OK)
    await next("office snapshot").answer(workbench())
    Effect.runSync(office.lost({ phase: "offline" }))
    await later(3_600_000)
    expect(done()).toEqual(["office:答辩状"])
    await connect(office)
    await next("office snapshot").answer(workbench())
    expect(done()).toEqual([])
  })

  it.each([
    ["while the steward still works on what was approved", { kind: "triage", status: "executing" }],
    ["until it lists a deadline that was approved", { kind: "deadline_add", status: "done" }]
  ])("%s", async (_, card) => {
    const payload = { commandId: "c", cardId: "上诉期", version: 1, decision: "approve" } as const
    void decide({ environmentId: "office", op: "assistant.decide", payload })
    await settled()
    await next("office decide").answer(Effect.succeed({ ok: true, card }))
    await next("office snapshot").answer(workbench())
    await later(7000)
    await next("office snapshot").answer(workbench("质证意见"))
    expect(done()).toEqual(["office:质证意见"])
  })
})

it("what is taken back is open again, and offers nothing more", async () => {
  await press("office:答辩状")
  await next("office completeTask").answer(OK)
  await press("office:答辩状")
  const undo = next("office completeTask")
  expect(undo.input).toEqual({ taskId: "答辩状", completed: false })
  expect(done()).toEqual([])
  await undo.answer(OK)
  expect({ done: done(), ticked }).toEqual({ done: [], ticked: NOTHING_TICKED })
})

it("what is taken back stands there at once, also if its computer lists only what is open, and that late", async () => {
  const openTasks = (...open: ReadonlyArray<string>) =>
    Effect.map(workbench(), ({ tasks, ...others }) => ({
      ...others,
      tasks: tasks.filter(({ title }) => open.includes(title))
    }))
  const open = () => items().flatMap(({ completed, title }) => (completed ? [] : [title]))
  await press("office:答辩状")
  await next("office completeTask").answer(OK)
  await next("office snapshot").answer(openTasks("质证意见"))
  void toggle(ticked.kept.get("office:答辩状")!)
  await settled()
  await next("office completeTask").answer(OK)
  expect(open()).toContain("答辩状")
  await next("office snapshot").answer(openTasks("质证意见"))
  expect(open()).toContain("答辩状")
})

it("what is entered without a network stays when that is back, also if the computer lists it only later", async () => {
  const isThere = () => items().some(({ title }) => title === "交上诉费")
  Effect.runSync(office.lost({ phase: "connecting" }))
  postOfflineCommand.mockResolvedValueOnce("unknown")
  const payload = { commandId: "c", projectId: "p", title: "交上诉费", dueOn: today }
  await decide({ environmentId: "office", op: "workbench.createTask", payload })
  await settled()
  await connect(office)
  await next("office snapshot").answer(workbench())
  void offlineCommandOutbox.drain()
  await settled()
  await next("office createTask").answer(Effect.succeed({ ok: true, taskId: "t" }))
  await next("office snapshot").answer(workbench())
  expect([waiting(), isThere()]).toEqual([[], true])
})

it("what its form keeps does not go out by itself after a sudden end", async () => {
  const { files } = await import("../../platform/storage/files/files")
  const payload = { taskId: titles[0]!, completed: true }
  const decided = decide({ environmentId: "office", op: "workbench.completeTask", payload, isKept: true })
  await settled()
  const stored = (await files.readText("document/offline-command-outbox/queue.json")) ?? ""
  await next("office completeTask").answer(OK)
  await decided
  expect(stored).not.toContain(titles[0])
})

it("what its computer has entered and not listed yet is there after a new start, too, while that is away", async () => {
  const payload = { commandId: "c", projectId: "p", title: "交上诉费", dueOn: today }
  void decide({ environmentId: "office", op: "workbench.createTask", payload })
  await settled()
  await next("office createTask").answer(Effect.succeed({ ok: true, taskId: "t" }))
  await vi.advanceTimersByTimeAsync(1000)
  await next("office snapshot").answer(workbench())
  Effect.runSync(office.lost({ phase: "offline" }))
  await vi.advanceTimersByTimeAsync(1000)

  const { files } = await import("../../platform/storage/files/files")
  vi.resetModules()
  vi.doMock("../../platform/storage/files/files", () => ({ files }))
  const { appAtomRegistry: cells } = await import("@quarnix/client-runtime/state/appAtomRegistry")
  const { workbenchSourcesAtom: sources } = await import("./workbenchAtom")
  const { setAccountSession: signIn } = await import("../../account/accountSession")
  await signIn({ phase: "signedIn", user: { id: "chen" } } as never)
  cells.mount(sources)
  await settled()
  const shown = collectWorkbenchItems(cells.get(sources), today)
  expect(shown.flatMap(({ environmentId, title }) => (environmentId === "office" ? [title] : []))).toEqual([
    "交上诉费",
    ...titles
  ])
})
