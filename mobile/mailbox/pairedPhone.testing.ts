import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Effect from "effect/Effect"
import { vi } from "vitest"
import type { ConsoleComputer } from "../../sandbox/console/consoleComputer.ts"
import { startTestRelay, type TestRelay } from "../../sandbox/relay/relay.testing.ts"
import { moveAppTo } from "../platform/device/appState.testing"

/** Pairs as a user does who scans the computer's code, and lets the phone in there. */
export const pairWith = async (relay: TestRelay, computer: ConsoleComputer): Promise<void> => {
  const { parsePairingQrV2 } = await import("../pairing/pairingQr")
  const { startRelayPairing } = await import("../pairing/relay/useRelayPairing")
  const paired = Promise.withResolvers<void>()
  startRelayPairing(parsePairingQrV2(computer.relayDesk.code)!, ({ phase }) => {
    if (phase === "succeeded") paired.resolve()
  })
  await Effect.runPromise((await relay.request(computer)).decide("allowed"))
  await paired.promise
}

/** Lets a test use real connections. Call it before importing anything that connects, and again after `vi.resetModules()`. */
export const connectForReal = (): void => {
  // Without the ending `.ts`, this would import `connectionRuntime.testing.ts`.
  vi.doMock(
    "../connection/runtime/connectionRuntime",
    () => import("../connection/runtime/connectionRuntime.ts")
  )
}

/**
 * Starts the app without its screens, on a phone that is paired over the relay with the sandbox's office computer. Import
 * what you test only afterwards: modules read the address of the services when they load.
 */
export const startPairedPhone = async (): Promise<TestRelay> => {
  for (const method of ["info", "warn", "log", "error"] as const) vi.spyOn(console, method).mockReturnValue()
  const relay = await startTestRelay()
  vi.doMock("../platform/device/serviceOrigin", () => ({ serviceOrigin: relay.origin }))
  connectForReal()
  const { signIn } = await import("../account/signingIn")
  const { environmentCatalog } = await import("../connection/environmentCatalog")
  appAtomRegistry.mount(environmentCatalog.catalogValueAtom)
  await signIn(relay.signIn("phone"))
  await pairWith(relay, relay.office)
  return relay
}

/** Waits until `isSo`. Meanwhile the app goes to the background and back again and again, and asks each time what is new. */
export const until = (isSo: () => boolean): Promise<unknown> =>
  vi.waitUntil(
    () => {
      if (isSo()) return true
      moveAppTo("background")
      moveAppTo("active")
      return false
    },
    { timeout: 60_000, interval: 100 }
  )
