import { beforeEach, expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"
import { unfinishedWrite } from "../../platform/storage/unfinishedWrite"
import type { Receipt } from "./queuedCommand"

const showAlert = vi.fn()
vi.doMock("../../platform/screen/alerts", () => ({ showAlert }))
const receipts = new Map<string, Receipt>()
vi.doMock("./postCommand", () => ({ offlineCommandReceipts: async () => receipts }))

/** Starts the app again. The lawyer who is signed in need not be the owner of the computers. */
const start = async (owner = "chen") => {
  vi.resetModules()
  const { secureStorage } = await import("../../platform/storage/secrets/secureStorage")
  await secureStorage.setItem("veskora.computers.owner", owner)
  vi.doMock("../../platform/storage/files/files", () => ({ files }))
  vi.doMock("../../platform/storage/unfinishedWrite", () => ({ unfinishedWrite }))
  const { setAccountSession } = await import("../../account/accountSession")
  await setAccountSession({ phase: "signedIn", user: { id: "chen" } } as never)
  const { offlineCommandOutbox, offlineCommandsAtom, subscribeDoneCommands } =
    await import("./offlineCommands")
  const { appAtomRegistry: registry } = await import("@quarnix/client-runtime/state/appAtomRegistry")
  await offlineCommandOutbox.load()
  return {
    ...offlineCommandOutbox,
    subscribeDoneCommands,
    waiting: () => registry.get(offlineCommandsAtom).map(({ id }) => id)
  }
}

const tick = (id: string) =>
  ({
    environmentId: "office",
    id,
    op: "workbench.completeTask",
    payload: { taskId: id, completed: true }
  }) as const

const FOLDER = "document/offline-command-outbox"
const FILE = `${FOLDER}/queue.json` as const

beforeEach(() => files.remove(FOLDER))

it("what was decided without a network is there after a restart and an update, and what only a later version knows stays for it", async () => {
  const app = await start()
  for (const id of ["a", "b", "c"]) await app.enqueue(tick(id))
  const stored = JSON.parse((await files.readText(FILE))!)
  delete stored[0].accountId
  stored[1].op = "workbench.unheardOf"
  await files.write(FILE, JSON.stringify(stored))
  const restarted = await start()
  expect(restarted.waiting()).toEqual(["a", "c"])
  await restarted.enqueue(tick("d"))
  const kept = JSON.parse((await files.readText(FILE))!)
  expect(kept.map(({ id }: { readonly id: string }) => id).toSorted()).toEqual(["a", "b", "c", "d"])
})

it("what was decided is there also if a browser is closed while the disk is at it", async () => {
  const app = await start()
  await app.enqueue(tick("a"))
  const write = vi.spyOn(files, "write").mockReturnValue(new Promise(() => undefined))
  void app.enqueue(tick("b"))
  await vi.waitFor(() => expect(write).toHaveBeenCalled())
  // The command is never written, because another write is still running.
  void app.enqueue(tick("c"))
  await vi.waitFor(() => expect(unfinishedWrite.read("decisions")).toContain('"id":"c"'))
  write.mockRestore()
  const restarted = await start()
  expect(restarted.waiting()).toEqual(["a", "b", "c"])
  await restarted.enqueue(tick("d"))
  expect((await start()).waiting()).toEqual(["a", "b", "c", "d"])
})

it("a damaged queue is set aside once, and the user is told", async () => {
  await files.write(FILE, '[{"id":"a","op":"workb')
  await start()
  const app = await start()
  await app.enqueue(tick("b"))
  expect(showAlert).toHaveBeenCalledOnce()
  const [aside] = (await files.list(FOLDER)).filter(({ name }) => name.includes("unreadable"))
  expect(await files.readText(`${FOLDER}/${aside!.name}`)).toContain('"id":"a"')
  expect((await start()).waiting()).toEqual(["b"])
})

/** A command in the format of earlier versions. */
const oldTick = (id: string) => ({
  ...tick(id),
  envelopeId: id,
  createdAt: "2026-03-02T08:00:00.000Z",
  attempts: 3,
  nextAttemptAt: "2026-03-02T08:02:00.000Z"
})

it.each([
  ["chen", ["old"]],
  ["another lawyer", []],
  ["", []]
])("what an earlier version kept belongs to the owner of the computers, %j", async (owner, waiting) => {
  await files.write(FILE, JSON.stringify([{ ...oldTick("old"), did: "did", desktopPublicKey: "pk" }]))
  const app = await start(owner)
  expect(app.waiting()).toEqual(waiting)
  const [stored] = JSON.parse((await files.readText(FILE))!)
  expect(stored.accountId).toBe(owner || undefined)
})

it("what an earlier version had posted, handed over or given up goes on from there", async () => {
  const marks = {
    posted: { isPosted: true },
    taken: { isPosted: true, isTaken: true },
    refused: { isPosted: true, isTaken: true, givenUp: "案件已归档" }
  }
  const stored = Object.entries(marks).map(([id, more]) => ({ ...oldTick(id), accountId: "chen", ...more }))
  await files.write(FILE, JSON.stringify(stored))
  receipts.set("posted", "delivered").set("taken", "expired")
  const app = await start()
  expect(app.waiting()).toEqual(["posted"])
  showAlert.mockClear()
  await app.drain()
  expect(app.waiting()).toEqual([])
  expect(showAlert.mock.calls.map(([, text]) => text)).toEqual(["案件已归档\n\n标记完成：一项待办"])
  expect(JSON.parse((await files.readText(FILE))!)).toMatchObject([
    { id: "taken", state: "taken", isAsked: true },
    { id: "refused", state: "failed" }
  ])
})

it("what became of a decision is said, also when the app was restarted in between", async () => {
  const app = await start()
  for (const id of ["taken", "too late"]) await (await app.enqueue(tick(id))).sent
  const [taken, late] = JSON.parse((await files.readText(FILE))!)
  receipts.set(taken.envelopeId, "delivered").set(late.envelopeId, "expired")
  const restarted = await start()
  const done: Array<string> = []
  restarted.subscribeDoneCommands(({ id }) => done.push(id))
  await restarted.drain()
  expect(done).toEqual(["taken"])
  // Until the lawyer has read it, it stays on the disk: the app may end first.
  for (const again of [restarted, await start()]) {
    await again.drain()
    expect(again.waiting()).toEqual([])
    expect(showAlert.mock.lastCall?.[1]).toBe("待办的勾选没能送到电脑。\n\n标记完成：一项待办")
    showAlert.mockClear()
  }
})
