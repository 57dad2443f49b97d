import { connectionByHand } from "@quarnix/client-runtime/connection/supervisor.testing"
import { fakeSession } from "@quarnix/client-runtime/rpc/session.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as ManagedRuntime from "effect/ManagedRuntime"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { expect, it, vi } from "vitest"
import { layer as databaseLayer, MobileDatabase } from "../persistence/database/MobileDatabase"
import { MobileSecureStorage } from "../persistence/MobileSecureStorage"
import { mobileBackgroundActivityReporterLayer } from "./runtime/backgroundActivity"

const office = Effect.runSync(connectionByHand)
const database = await ManagedRuntime.make(databaseLayer).runPromise(MobileDatabase)
const services = Layer.mergeAll(
  office.registry,
  Layer.succeed(MobileDatabase, database),
  Layer.mock(MobileSecureStorage, { getItem: () => Effect.succeed("phone") })
)
vi.doMock("./runtime/connectionRuntime", () => ({
  connectionAtomRuntime: Atom.runtime(Layer.provideMerge(mobileBackgroundActivityReporterLayer, services))
}))
const { lastContactAtom } = await import("./lastContact")

const SECOND = 1000
const MINUTE = 60 * SECOND
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

it("is when the computer last answered, and not when the phone noticed that it was gone", async () => {
  vi.useFakeTimers({ now: Date.parse("2026-03-02T08:00:00Z") })
  const cell = lastContactAtom(office.environmentId)
  const contact = () => appAtomRegistry.get(cell)?.slice(11, 16) ?? null
  appAtomRegistry.mount(cell)
  await pass(SECOND)
  expect(contact()).toBeNull()

  let answer: Effect.Effect<void> = Effect.die("Unknown request tag")
  const report = () => Effect.suspend(() => answer)
  const session = fakeSession({ client: { [WS_METHODS.serverReportClientActivity]: report } as never })
  Effect.runSync(office.connected(session))
  await pass(SECOND)
  expect(contact()).toBe("08:00")
  await pass(5 * MINUTE)
  // The computer has been updated, and understands the reports.
  answer = Effect.void
  await pass(5 * MINUTE)
  expect(contact()).toBe("08:10")

  answer = Effect.never
  await pass(10 * MINUTE)
  Effect.runSync(office.lost({ phase: "backoff" }))
  await pass(SECOND)
  expect(contact()).toBe("08:10")

  // The next start of the app.
  const restarted = AtomRegistry.make()
  restarted.mount(cell)
  await pass(SECOND)
  expect(restarted.get(cell)?.slice(11, 16)).toBe("08:10")
  vi.useRealTimers()
})
