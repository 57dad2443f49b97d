import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { expect, it, vi } from "vitest"
import { connectForReal, startPairedPhone, until } from "./pairedPhone.testing"

/** Outlasts the app, as a phone's keystore does. */
const secrets = new Map<string, string>()
let isBusy = false
vi.mock("../platform/storage/secrets/secureStorage", () => ({
  secureStorage: {
    getItem: async (key: string) => {
      if (isBusy && key.includes("connection-catalog")) throw new Error("The keystore is busy")
      return secrets.get(key) ?? null
    },
    setItem: async (key: string, value: string) => void secrets.set(key, value),
    removeItem: async (key: string) => void secrets.delete(key)
  }
}))

const loadApp = async () => ({
  ...(await import("@quarnix/client-runtime/state/appAtomRegistry")),
  ...(await import("../account/signingIn")),
  ...(await import("../connection/environmentCatalog")),
  ...(await import("./keys/syncKeys")),
  ...(await import("./offlineSync")),
  ...(await import("./records/syncedRecords"))
})

it("what a sleeping computer published is there also if the phone could not read at once which computers it has", async () => {
  const relay = await startPairedPhone()
  const before = await loadApp()
  const end = before.startOfflineSync()
  await until(() => before.appAtomRegistry.get(before.syncKeysAtom)?.length === 1)
  await Effect.runPromise(relay.office.setAwake(false))
  end()

  vi.resetModules()
  connectForReal()
  isBusy = true
  const { appAtomRegistry, environmentCatalog, ...app } = await loadApp()
  const isReady = () => appAtomRegistry.get(environmentCatalog.catalogValueAtom).isReady
  appAtomRegistry.mount(environmentCatalog.catalogValueAtom)
  const dates = app.storedWorkbench.newsAtom(relay.office.environmentId as EnvironmentId, app.SNAPSHOT_KEY)
  appAtomRegistry.mount(dates)
  await app.loadAccountSession()
  const endAgain = app.startOfflineSync()
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(isReady()).toBe(false)
  isBusy = false
  await vi.waitUntil(() => appAtomRegistry.get(dates) !== null, { timeout: 8000, interval: 50 })
  endAgain()
  await relay.stop()
})
