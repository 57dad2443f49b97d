import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { expect, it } from "vitest"
import { press } from "../../sandbox/console/consoleServer.ts"
import { startPairedPhone, until } from "./pairedPhone.testing"

it("what an older computer was asked when the connection broke reaches it, and so does all that it is asked later", async () => {
  const relay = await startPairedPhone()
  const { office } = relay
  const environmentId = office.environmentId as EnvironmentId
  // It has a steward, and never looks into its mailbox.
  office.faults.set({ capabilitiesOff: ["veskoraOfflineSync"] })
  await Effect.runPromise(press(office, "drop-sockets"))
  const { environmentServerConfigsAtom } = await import("../connection/environmentServers")
  const { isConnected } = await import("./commands/callComputer")
  const { offlineCommandsAtom } = await import("./commands/offlineCommands")
  const { postOfflineCommand } = await import("./commands/postCommand")
  const { decide } = await import("./decisions")
  const { startOfflineSync } = await import("./offlineSync")
  const end = startOfflineSync()
  const config = () => appAtomRegistry.get(environmentServerConfigsAtom).get(environmentId)?.environment
  await until(() => config()?.capabilities.veskoraOfflineSync === undefined && isConnected(environmentId))

  const waiting = () => appAtomRegistry.get(offlineCommandsAtom).map(({ id, state }) => [id, state])
  const ask = (id: string) => {
    const payload = { commandId: id, text: `问题 ${id}` }
    return decide({ environmentId, id, op: "assistant.sendPrompt", payload })
  }
  office.faults.set({ calls: [{ call: "veskora.assistant.sendPrompt", as: "drop-before" }] })
  const first = ask("1")
  await Effect.runPromise(office.setAwake(false))
  await first
  await ask("2")
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(waiting()).toEqual([
    ["1", "waiting"],
    ["2", "waiting"]
  ])
  // An earlier version of the app did this.
  await postOfflineCommand(appAtomRegistry.get(offlineCommandsAtom)[0]!)
  await until(() => waiting()[0]![1] === "posted")
  office.faults.set({ calls: [] })
  await Effect.runPromise(office.setAwake(true))
  await until(() => waiting().length === 0)
  expect(await ask("3")).toMatchObject({ reply: { ok: true } })
  end()
  await relay.stop()
})
