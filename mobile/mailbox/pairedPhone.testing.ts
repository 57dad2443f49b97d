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

/** For tests with computers that answer. To be called before whatever loads the connections, and again after a restart. */
export const connectForReal = (): void => {
  // With its ending, or it would be the one made for tests.
  vi.doMock(
    "../connection/runtime/connectionRuntime",
    () => import("../connection/runtime/connectionRuntime.ts")
  )
}

/**
 * The app as it is, but for its screens: a phone that is paired over the relay with the sandbox's office. Load what is
 * tested only afterwards, when it is known where the services are.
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

/** For a lawyer who takes the phone out of the pocket again and again: the app then asks what is new. */
export const until = (isSo: () => boolean): Promise<unknown> =>
  vi.waitUntil(
    () => {
      if (isSo()) return true
      moveAppTo("background")
      moveAppTo("active")
      return false
    },
    { timeout: 10_000, interval: 100 }
  )
