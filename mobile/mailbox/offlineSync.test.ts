import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { createRuntimeCommand } from "@quarnix/client-runtime/state/commands"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { VeskoraWorkbenchSnapshot } from "@quarnix/contracts/product/workbenchMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import * as Option from "effect/Option"
import type * as Atom from "effect/reactivity/Atom"
import { afterAll, beforeAll, expect, it, vi } from "vitest"
import { press } from "../../sandbox/console/consoleServer.ts"
import type { TestRelay } from "../../sandbox/relay/relay.testing.ts"
import type { Known } from "../connection/cachedQuery"
import { shownAlerts } from "../platform/screen/alerts.testing"
import { startPairedPhone, until } from "./pairedPhone.testing"

let relay: TestRelay
let office: EnvironmentId
let app: Awaited<ReturnType<typeof loadApp>>
let end: () => void

const loadApp = async () => ({
  ...(await import("../connection/cachedQuery")),
  ...(await import("../connection/runOrThrow")),
  ...(await import("../connection/runtime/connectionRuntime")),
  ...(await import("../persistence/database/MobileDatabase")),
  ...(await import("./commands/offlineCommands")),
  ...(await import("./decide")),
  ...(await import("./decisions")),
  ...(await import("./keys/syncKeys")),
  ...(await import("./offlineSync")),
  ...(await import("./records/syncedRecords"))
})

let workbench: Atom.Atom<Known<VeskoraWorkbenchSnapshot>>

/** What the phone shows of the computer's to-dos. */
const shown = () => appAtomRegistry.get(workbench).answer?.tasks ?? []

const waiting = () => appAtomRegistry.get(app.offlineCommandsAtom).map(({ id }) => id)

beforeAll(async () => {
  relay = await startPairedPhone()
  office = relay.office.environmentId as EnvironmentId
  app = await loadApp()
  const query = app.createCachedQuery({
    method: WS_METHODS.veskoraWorkbenchSnapshot,
    stored: app.storedWorkbench,
    isOffered: () => true,
    cacheKey: () => app.SNAPSHOT_KEY
  })
  workbench = query({ environmentId: office, input: {} })
  appAtomRegistry.mount(workbench)
  end = app.startOfflineSync()
  await until(() => shown().length > 0 && (appAtomRegistry.get(app.syncKeysAtom)?.length ?? 0) > 0)
})
afterAll(async () => {
  end()
  await relay.stop()
})

const tick = (taskId: string, completed: boolean, id: string) =>
  app.decide({ environmentId: office, id, op: "workbench.completeTask", payload: { taskId, completed } })

it("what is ticked while the computer sleeps arrives once and in order, and its answer comes back", async () => {
  const [first, second, third] = shown()
  await Effect.runPromise(relay.office.setAwake(false))
  relay.mailbox.faults.set({ on: ["mailbox-full"] })
  await tick(first!.taskId, true, "1")
  await tick(second!.taskId, true, "2")
  await tick(first!.taskId, false, "3")
  await tick(third!.taskId, true, "4")
  expect(waiting()).toEqual(["1", "2", "3", "4"])

  relay.mailbox.faults.reset()
  const { now } = Date
  const later = vi.spyOn(Date, "now").mockImplementation(() => now() + 31_000)
  await until(() => waiting().length === 0)
  later.mockRestore()
  const done = () => shown().flatMap(({ status, taskId }) => (status === "done" ? [taskId] : []))
  // A to-do that was ticked and then opened again has to be open. In the wrong order, it would be done.
  await until(() => done().includes(third!.taskId))
  expect(done()).toEqual([second!.taskId, third!.taskId])
  expect(appAtomRegistry.get(workbench).isFromCache).toBe(true)

  // The mailbox belongs to others: no client and no case may be read in it.
  const kept = ["mailbox_envelopes", "mailbox_records"].map((table) =>
    JSON.stringify(relay.store.prepare(`SELECT * FROM ${table}`).all())
  )
  expect(kept.join("").length).toBeGreaterThan(1_000)
  for (const { projectTitle, taskId } of shown()) {
    expect(kept.join("")).not.toContain(projectTitle)
    expect(kept.join("")).not.toContain(taskId)
  }
})

it("a computer that has changed its key is asked for the new one, and its news are read again", async () => {
  const [first] = shown()
  await Effect.runPromise(press(relay.office, "renew-sync-key"))
  const doubted = () => appAtomRegistry.get(app.syncKeysAtom)?.[0]?.isDoubted === true
  await until(doubted)
  await Effect.runPromise(relay.office.setAwake(true))
  await until(() => !doubted())
  await Effect.runPromise(relay.office.setAwake(false))
  await tick(first!.taskId, true, "5")
  await until(() => shown()[0]!.status === "done")

  // The phone also asks for a new key if the computer stays connected all the time.
  const key = () => appAtomRegistry.get(app.syncKeysAtom)![0]!.syncKey
  const before = key()
  await Effect.runPromise(relay.office.setAwake(true))
  await until(() => !appAtomRegistry.get(workbench).isFromCache)
  await Effect.runPromise(press(relay.office, "renew-sync-key"))
  await until(() => key() !== before && !doubted())
  await Effect.runPromise(relay.office.setAwake(false))
})

const openDatabase = () =>
  app.runOrThrow(
    createRuntimeCommand(app.connectionAtomRuntime, {
      label: "test:database",
      execute: () => app.MobileDatabase
    }),
    undefined
  )

it("news that a full disk does not take are read again", async () => {
  const database = await openDatabase()
  const full = new app.MobileDatabaseError({ operation: "save-cache", cause: "database or disk is full" })
  const save = vi.spyOn(database, "saveCaches").mockReturnValueOnce(Effect.fail(full))
  const { taskId } = shown().find(({ status }) => status !== "done")!
  await tick(taskId, true, "6")
  await until(() => shown().some((task) => task.taskId === taskId && task.status === "done"))
  expect(save.mock.results.length).toBeGreaterThan(1)
  save.mockRestore()
})

it("the next start reads on where the last one ended", async () => {
  const asked = vi.spyOn(globalThis, "fetch")
  const pulls = () => asked.mock.calls.map(([url]) => String(url)).filter((url) => url.includes("sinceSeq="))
  await until(() => pulls().some((url) => !/sinceSeq=0\b/.test(url)))
  end()
  asked.mockClear()
  end = app.startOfflineSync()
  await until(() => pulls().length > 2)
  expect(pulls().filter((url) => /sinceSeq=0\b/.test(url))).toEqual([])
  asked.mockRestore()
})

it("news are read once it is known what the computers have carried out", async () => {
  const asked = vi.spyOn(globalThis, "fetch")
  const pulls = () => asked.mock.calls.filter(([url]) => String(url).includes("sinceSeq="))
  const receipts = Promise.withResolvers<number>()
  const drain = vi.spyOn(app.offlineCommandOutbox, "drain").mockReturnValue(receipts.promise)
  end()
  asked.mockClear()
  end = app.startOfflineSync()
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(pulls()).toEqual([])
  receipts.resolve(0)
  await until(() => pulls().length > 0)
  drain.mockRestore()
  asked.mockRestore()
})

it.each([
  ["as soon as the user has cleared the phone's memory", () => app.fetchAllRecordsAgain()],
  [
    "at the next start if the phone's memory was lost",
    () => {
      end()
      end = app.startOfflineSync()
    }
  ]
])("what a sleeping computer published is there again %s", async (_, readAgain) => {
  const database = await openDatabase()
  const stored = () => Effect.runPromise(database.loadCache(office, "workbench", app.SNAPSHOT_KEY))
  await Effect.runPromise(relay.office.setAwake(false))
  await Effect.runPromise(database.clearAllCaches)
  await readAgain()
  await vi.waitUntil(async () => Option.isSome(await stored()), { timeout: 60_000, interval: 50 })
})

it("a hearing that a sleeping computer could not enter is told, and one that it has is not entered twice", async () => {
  await Effect.runPromise(relay.office.setAwake(false))
  const enter = (id: string, projectId: string | null) => {
    const when = { date: "2026-03-02", time: "09:30", allDay: false, location: "第三法庭" }
    const payload = { commandId: id, title: `开庭 ${id}`, kind: "hearing", projectId, ...when } as const
    return app.decide({ environmentId: office, id, op: "workbench.createEvent", payload })
  }
  await enter("7", null)
  await enter("8", "a case that was deleted")
  await until(() => waiting().length === 0)
  // Some computers forget which commands they took from their mailbox.
  relay.store.exec("DELETE FROM computer_documents WHERE name = 'workbench-created'")
  await Effect.runPromise(relay.office.setAwake(true))
  await until(() => shownAlerts.length > 0)
  const words = expect.stringMatching(/没有这个案件[^]*09:30\n开庭 8\n第三法庭/)
  expect(shownAlerts).toEqual([["没有成功", words, expect.anything()]])
  await app.askAgain([workbench])
  const entered = appAtomRegistry.get(workbench).answer!.events.map(({ title }) => title)
  expect(entered.filter((title) => title.startsWith("开庭 "))).toEqual(["开庭 7"])
  // A start without network would show this hearing, although nobody expects her there.
  expect(appAtomRegistry.get(app.decisionsAtom(office)).map(({ id }) => id)).not.toContain("8")
})
