import { assert, describe, it } from "@effect/vitest"
import type { ServerConfig, ServerConfigStreamEvent } from "@quarnix/contracts/server/serverConfig"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Queue from "effect/Queue"
import * as Scope from "effect/Scope"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import * as TestClock from "effect/testing/TestClock"
import { connectionByHand } from "../../connection/supervisor.testing.ts"
import { EnvironmentSupervisor } from "../../connection/supervisor.ts"
import { ConnectionPersistenceError, EnvironmentCacheStore } from "../../platform/persistence.ts"
import { serverConfigFixture } from "../../rpc/serverConfig.testing.ts"
import { fakeSession } from "../../rpc/session.testing.ts"
import { makeEnvironmentServerConfigState, resolveServerConfigValue } from "./serverConfigState.ts"

const settle = Effect.promise(settled)

const config = (label: string, overrides: object = {}) => serverConfigFixture({ label, overrides })

const setup = Effect.gen(function* () {
  const office = yield* connectionByHand
  const events = yield* Queue.unbounded<ServerConfigStreamEvent>()
  const saved: Array<ServerConfig> = []
  const disk = { full: false, meanwhile: Effect.void as Effect.Effect<unknown> }
  const scope = yield* Scope.make()
  const state = yield* makeEnvironmentServerConfigState({}).pipe(
    Effect.provideService(Scope.Scope, scope),
    Effect.provideService(EnvironmentSupervisor, office.supervisor),
    Effect.provide(
      Layer.merge(
        office.registry,
        Layer.mock(EnvironmentCacheStore, {
          loadServerConfig: () => Effect.succeedSome(config("上次")),
          saveServerConfig: (_, written) =>
            Effect.suspend(() =>
              disk.full
                ? Effect.fail(
                    new ConnectionPersistenceError({ operation: "save-server-config", message: "full" })
                  )
                : Effect.map(disk.meanwhile, () => void saved.push(written))
            )
        })
      )
    )
  )
  yield* office.connected(fakeSession({ subscribeServerConfig: () => Stream.fromQueue(events) }))
  yield* settle
  return {
    disk,
    removed: office.removed,
    saved,
    send: (...configs: ReadonlyArray<ServerConfig>) =>
      Effect.andThen(
        Queue.offerAll(
          events,
          configs.map((next) => ({ version: 1, type: "snapshot", config: next }) as const)
        ),
        settle
      ),
    labels: () => saved.map(({ environment }) => environment.label),
    shown: () => Option.getOrThrow(SubscriptionRef.getUnsafe(state)).config.environment.label,
    close: Scope.close(scope, Exit.void)
  }
})

describe("the configuration of a computer", () => {
  it.effect("is kept for the next start, once for each quiet moment", () =>
    Effect.gen(function* () {
      const { close, labels, send, shown } = yield* setup
      assert.strictEqual(shown(), "上次")
      yield* send(config("一"), config("二"))
      yield* TestClock.adjust(499)
      yield* send(config("三"))
      yield* TestClock.adjust(499)
      assert.deepStrictEqual(labels(), [])
      yield* TestClock.adjust(1)
      assert.deepStrictEqual(labels(), ["三"])
      yield* send(config("四"))
      yield* close
      assert.deepStrictEqual(labels(), ["三", "四"])
    })
  )

  it.effect("is written again when a newer one comes while it is written", () =>
    Effect.gen(function* () {
      const { close, disk, labels, send } = yield* setup
      disk.meanwhile = send(config("二"))
      yield* send(config("一"))
      yield* TestClock.adjust(500)
      yield* settle
      disk.meanwhile = Effect.void
      yield* close
      assert.deepStrictEqual(labels(), ["一", "二"])
    })
  )

  it.effect("is written at the end where it could not be written before", () =>
    Effect.gen(function* () {
      const { close, disk, labels, send } = yield* setup
      disk.full = true
      yield* send(config("一"))
      yield* TestClock.adjust(500)
      disk.full = false
      yield* close
      assert.deepStrictEqual(labels(), ["一"])
    })
  )

  it.effect("is not written back for a computer that was removed", () =>
    Effect.gen(function* () {
      const { close, labels, removed, send } = yield* setup
      yield* send(config("一"))
      yield* removed
      yield* close
      assert.deepStrictEqual(labels(), [])
    })
  )

  it.effect("is kept without its secrets", () =>
    Effect.gen(function* () {
      const { close, saved, send } = yield* setup
      const settings = {
        usageLimitSources: { s: { kind: "cliproxy", url: "http://x", managementKey: "topsecret" } }
      }
      const secret = config("一", { settings })
      assert.include(JSON.stringify(secret), "topsecret")
      yield* send(secret)
      yield* close
      assert.strictEqual(saved.length, 1)
      assert.notInclude(JSON.stringify(saved), "topsecret")
    })
  )
})

const versioned = (serverVersion: string, label: string): ServerConfig => {
  const base = config(label)
  return { ...base, environment: { ...base.environment, serverVersion } }
}
const projection = (source: "live" | "cache", shown: ServerConfig) => ({
  source,
  config: shown,
  latestEvent: { version: 1, type: "snapshot", config: shown } as const
})

describe("the configuration to show", () => {
  it.each([
    [
      "the cached one while nothing else is known",
      projection("cache", versioned("1", "cached")),
      null,
      "cached"
    ],
    ["the session's first above a cached one", projection("cache", versioned("1", "cached")), "1", "first"],
    ["the live one", projection("live", versioned("1", "live")), "1", "live"],
    ["the session's first after an update", projection("live", versioned("1", "live")), "2", "first"]
  ] as const)("is %s", (_, known, first, expected) => {
    const shown = resolveServerConfigValue(known, first === null ? null : versioned(first, "first"))
    assert.strictEqual(shown?.environment.label, expected)
  })
})
