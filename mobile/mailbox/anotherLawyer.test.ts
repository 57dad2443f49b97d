import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { expect, it } from "vitest"
import { startPairedPhone, until } from "./pairedPhone.testing"

it("what a lawyer has decided waits until she is back, out of sight of whoever signs in meanwhile", async () => {
  const relay = await startPairedPhone()
  const { accountSession, setAccountSession } = await import("../account/accountSession")
  const { areComputersOpenAtom } = await import("../connection/computers/computersAccess")
  const { offlineCommandsAtom } = await import("./commands/offlineCommands")
  const { decide } = await import("./decide")
  const { isSomethingLeft } = await import("../pairing/isSomethingLeft")
  const { syncKeysAtom } = await import("./keys/syncKeys")
  const { default: clearMailbox } = await import("./mailboxCleaner")
  const { startOfflineSync } = await import("./offlineSync")
  const end = startOfflineSync()
  const keys = () => appAtomRegistry.get(syncKeysAtom)?.length
  const waiting = () => appAtomRegistry.get(offlineCommandsAtom).map(({ id }) => id)
  await until(() => keys() === 1)

  await Effect.runPromise(relay.office.setAwake(false))
  relay.mailbox.faults.set({ on: ["mailbox-full"] })
  const payload = { taskId: "task", completed: true }
  await decide({
    environmentId: relay.office.environmentId,
    id: "tick",
    op: "workbench.completeTask",
    payload
  })
  expect([waiting(), isSomethingLeft()]).toEqual([["tick"], true])

  const hers = accountSession()
  if (hers.phase !== "signedIn") throw new Error("Nobody is signed in.")
  // The lawyer signs in again, while her computer cannot be asked for its key.
  await setAccountSession({ phase: "signedOut", hasExpired: true })
  expect(waiting()).toEqual([])
  await setAccountSession(hers)
  expect([waiting(), keys()]).toEqual([["tick"], 1])

  await setAccountSession({ phase: "signedOut" })
  expect([waiting(), keys()]).toEqual([[], 0])
  await setAccountSession({ ...hers, user: { ...hers.user, id: "another" } })
  expect([waiting(), keys()]).toEqual([[], 0])
  await setAccountSession(hers)
  expect(waiting()).toEqual(["tick"])

  // The key is deleted with the computer that the lawyer removes.
  await until(() => appAtomRegistry.get(areComputersOpenAtom))
  await Effect.runPromise(clearMailbox(relay.office.environmentId as EnvironmentId))
  expect([waiting(), isSomethingLeft()]).toEqual([[], false])

  end()
  await relay.stop()
})
