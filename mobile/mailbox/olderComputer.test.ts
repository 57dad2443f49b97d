import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import * as Effect from "effect/Effect"
import { expect, it, vi } from "vitest"
import { press } from "../../sandbox/console/consoleServer.ts"
import { pressInAlert, shownAlerts } from "../platform/screen/alerts.testing"
import { startPairedPhone, until } from "./pairedPhone.testing"

it("what an older computer was asked when the connection broke reaches it, and so does all that it is asked later", async () => {
  const relay = await startPairedPhone()
  const { office } = relay
  const environmentId = office.environmentId as EnvironmentId
  // The computer has a steward, but never looks into its mailbox and does not support ticks.
  office.faults.set({ capabilitiesOff: ["veskoraOfflineSync", "veskoraWorkbench"] })
  await Effect.runPromise(press(office, "drop-sockets"))
  const { environmentServerConfigsAtom } = await import("../connection/environmentServers")
  const { isConnected } = await import("./commands/callComputer")
  const { offlineCommandsAtom } = await import("./commands/offlineCommands")
  const { decide } = await import("./decide")
  const { startOfflineSync } = await import("./offlineSync")
  const end = startOfflineSync()
  const config = () => appAtomRegistry.get(environmentServerConfigsAtom).get(environmentId)?.environment
  await until(() => config()?.capabilities.veskoraOfflineSync === undefined && isConnected(environmentId))

  const waiting = () => appAtomRegistry.get(offlineCommandsAtom).map(({ id, state }) => [id, state])
  const ask = (id: string) => {
    const payload = { commandId: id, text: `问题 ${id}` }
    return decide({ environmentId, id, op: "assistant.sendPrompt", payload })
  }
  const unheard = ["veskora.assistant.sendPrompt", "veskora.workbench.completeTask"]
  office.faults.set({ calls: unheard.map((call) => ({ call, as: "drop-before" })) })
  const tick = () =>
    decide({ environmentId, op: "workbench.completeTask", payload: { taskId: "1", completed: true } })
  expect((await tick()).ok).toBe(false)
  const first = ask("1")
  await Effect.runPromise(office.setAwake(false))
  await first
  await ask("2")
  await tick()
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(waiting()).toEqual([
    ["1", "waiting"],
    ["2", "waiting"],
    [expect.any(String), "waiting"]
  ])
  office.faults.set({ calls: [] })
  // Over a weekend, the tick has become too old to go out unseen.
  const { now } = Date
  vi.spyOn(Date, "now").mockImplementation(() => now() + 2 * 86_400_000)
  await Effect.runPromise(office.setAwake(true))
  await until(() => shownAlerts.length > 0)
  pressInAlert("好")
  await until(() => waiting().length === 0)
  expect(await ask("3")).toMatchObject({ reply: { ok: true } })
  end()
  await relay.stop()
})
