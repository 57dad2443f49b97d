import { EnvironmentRegistry } from "@quarnix/client-runtime/connection/registry"
import { connectionOf } from "@quarnix/client-runtime/connection/supervisor.testing"
import { fakeSession } from "@quarnix/client-runtime/rpc/session.testing"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as ManagedRuntime from "effect/ManagedRuntime"
import * as Stream from "effect/Stream"
import { expect, it, vi } from "vitest"
import { MobileDatabase } from "../../persistence/database/MobileDatabase"
import { MobileSecureStorage } from "../../persistence/MobileSecureStorage"
import { mobileBackgroundActivityReporterLayer } from "./backgroundActivity"

it("reports every 25 seconds, however often the phone tries to reach another computer meanwhile", async () => {
  const office = Effect.runSync(connectionOf("office", "办公室电脑"))
  const home = Effect.runSync(connectionOf("home", "家里的电脑"))
  const registry = Effect.runSync(Effect.provide(EnvironmentRegistry, office.registry))
  const ofHome = Effect.runSync(Effect.provide(EnvironmentRegistry, home.registry))
  const stateChanges = () =>
    Stream.merge(registry.stateChanges(office.environmentId), ofHome.stateChanges(home.environmentId))
  const services = Layer.mergeAll(
    Layer.succeed(EnvironmentRegistry, { ...registry, stateChanges }),
    Layer.mock(MobileDatabase, { saveCache: () => Effect.void }),
    Layer.mock(MobileSecureStorage, { getItem: () => Effect.succeed("phone") })
  )
  const report = vi.fn(() => Effect.void)
  const client = { [WS_METHODS.serverReportClientActivity]: report } as never
  Effect.runSync(office.connected(fakeSession({ client })))

  vi.useFakeTimers()
  const reporter = ManagedRuntime.make(Layer.provide(mobileBackgroundActivityReporterLayer, services))
  await reporter.runPromise(Effect.void)
  for (const phase of ["backoff", "connecting", "backoff", "connecting"] as const) {
    await vi.advanceTimersByTimeAsync(10_000)
    Effect.runSync(home.lost({ phase }))
  }
  await vi.advanceTimersByTimeAsync(5000)
  expect(report).toHaveBeenCalledTimes(2)
  await reporter.dispose()
  vi.useRealTimers()
})
