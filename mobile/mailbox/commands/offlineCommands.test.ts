import { beforeEach, expect, it, vi } from "vitest"
import { files } from "../../platform/storage/files/files"

vi.mock("../../connection/away", () => ({ isPhoneOffline: () => true }))
vi.mock("./callComputer", () => ({ isConnected: () => false }))
vi.mock("./postCommand", () => ({ offlineCommandReceipts: async () => new Map() }))

/** As the app finds it after a restart. */
const start = async () => {
  vi.resetModules()
  vi.doMock("../../platform/storage/files/files", () => ({ files }))
  const { setAccountSession } = await import("../../account/accountSession")
  await setAccountSession({ phase: "signedIn", user: { id: "chen" } } as never)
  const { offlineCommandOutbox, offlineCommandsAtom } = await import("./offlineCommands")
  const { appAtomRegistry: registry } = await import("@quarnix/client-runtime/state/appAtomRegistry")
  await offlineCommandOutbox.load()
  return { ...offlineCommandOutbox, waiting: () => registry.get(offlineCommandsAtom).map(({ id }) => id) }
}

const tick = (id: string) =>
  ({
    environmentId: "office",
    id,
    op: "workbench.completeTask",
    payload: { taskId: id, completed: true }
  }) as const

const FILE = "document/offline-command-outbox/queue.json"

beforeEach(() => files.remove(FILE))

it("what was decided without a network is there after a restart, but for what cannot be read", async () => {
  const app = await start()
  for (const id of ["a", "b", "c"]) await app.enqueue(tick(id))
  const stored = JSON.parse((await files.readText(FILE))!)
  stored[1].op = "workbench.unheardOf"
  await files.write(FILE, JSON.stringify(stored))
  expect((await start()).waiting()).toEqual(["a", "c"])
})
