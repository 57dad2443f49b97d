import { connectionByHand } from "@quarnix/client-runtime/connection/supervisor.testing"
import { EnvironmentCacheStore } from "@quarnix/client-runtime/platform/persistence"
import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { fakeSession } from "@quarnix/client-runtime/rpc/session.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { VeskoraCaseError, VeskoraCaseList } from "@quarnix/contracts/product/caseMethods"
import { WS_METHODS } from "@quarnix/contracts/rpc/wsMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as ManagedRuntime from "effect/ManagedRuntime"
import * as Option from "effect/Option"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { expect, it, vi } from "vitest"
import { layer as databaseLayer, MobileDatabase } from "../persistence/database/MobileDatabase"
import { nextMoment } from "./moments"

const office = Effect.runSync(connectionByHand)
const { environmentId } = office

// One database, which every start of the app finds again.
const database = await ManagedRuntime.make(databaseLayer).runPromise(MobileDatabase)

vi.doMock("./runtime/connectionRuntime", () => ({
  connectionAtomRuntime: Atom.runtime(
    Layer.mergeAll(
      office.registry,
      Layer.succeed(MobileDatabase, database),
      Layer.mock(EnvironmentCacheStore, {
        loadServerConfig: () =>
          Effect.succeed(Option.some(serverConfigFixture({ capabilities: { veskoraCase: { version: 1 } } })))
      })
    )
  )
}))
const { askUnlessJustAnswered, createCachedQuery } = await import("./cachedQuery")
const { defineStoredAnswer, saveNews } = await import("./storedAnswer")

const cases = defineStoredAnswer({
  answer: VeskoraCaseList,
  kind: "case-list",
  schemaVersion: 1,
  madeAt: ({ generatedAt }) => generatedAt
})
const query = createCachedQuery({
  method: WS_METHODS.veskoraCaseList,
  stored: cases,
  isOffered: ({ veskoraCase }) => veskoraCase?.version === 1,
  cacheKey: () => "snapshot"
})

const listOf = (generatedAt: string): VeskoraCaseList => ({ generatedAt, today: "2026-03-02", cases: [] })

/** A start of the app on this phone, on which the list is looked at. */
const start = async (cells = AtomRegistry.make()) => {
  const cell = query({ environmentId, input: {} })
  cells.mount(cell)
  await settled()
  return {
    end: () => cells.dispose(),
    known: () => {
      const { answer, error, isAsking, isFromCache } = cells.get(cell)
      return { answer: answer?.generatedAt ?? null, isFromCache, isAsking, error: error !== null }
    },
    cases: () => cells.get(cell).answer?.cases,
    askedAt: () => cells.get(cell).askedAt,
    refresh: async () => {
      cells.refresh(cell)
      await settled()
    },
    look: async () => {
      askUnlessJustAnswered([cell], cells)
      await settled()
    }
  }
}

/** The computer answers each question when the test says so. */
const connect = async (answers: ReadonlyArray<Effect.Effect<VeskoraCaseList, VeskoraCaseError>>) => {
  const left = [...answers]
  const client = {
    [WS_METHODS.veskoraCaseList]: () => Effect.andThen(Effect.yieldNow, left.shift() ?? Effect.never)
  }
  Effect.runSync(office.connected(fakeSession({ client: client as never })))
  await settled()
}

it("shows the last answer at once, after a restart and while the computer is away, and then the fresh one", async () => {
  const first = await start()
  expect(first.known()).toEqual({ answer: null, isFromCache: false, isAsking: true, error: false })
  await connect([
    Effect.succeed(listOf("monday")),
    Effect.fail(new VeskoraCaseError({ reason: "busy", message: "" }))
  ])
  expect(first.known()).toEqual({ answer: "monday", isFromCache: false, isAsking: false, error: false })
  await first.refresh()
  expect(first.known()).toEqual({ answer: "monday", isFromCache: true, isAsking: false, error: true })
  first.end()
  Effect.runSync(office.lost({ phase: "connecting" }))

  const second = await start()
  expect(second.known()).toEqual({ answer: "monday", isFromCache: true, isAsking: true, error: false })
  await connect([Effect.succeed(listOf("tuesday"))])
  expect(second.known()).toEqual({ answer: "tuesday", isFromCache: false, isAsking: false, error: false })
  Effect.runSync(office.lost({ phase: "connecting" }))
  await settled()
  expect(second.known()).toMatchObject({ answer: "tuesday", isFromCache: true })
  second.end()
})

it("a screen that is opened again finds on the disk what was asked for in this run, and when", async () => {
  const before = nextMoment()
  const first = await start()
  await connect([Effect.succeed(listOf("wednesday"))])
  first.end()
  Effect.runSync(office.lost({ phase: "connecting" }))
  const second = await start()
  expect(second.known()).toMatchObject({ answer: "wednesday", isFromCache: true })
  expect(second.askedAt()).toBeGreaterThan(before)
  second.end()
})

const anHourBehind = Date.now() - 3_600_000
const at = (minute: number) => listOf(new Date(anHourBehind + minute * 60_000).toISOString())
const publish = (minute: number, meanwhile = async () => {}) =>
  Effect.runPromise(
    cases
      .newsOf(environmentId, "snapshot", {
        fetchedAt: at(minute).generatedAt,
        askedAt: nextMoment(),
        snapshot: at(minute)
      })
      .pipe(
        Effect.tap(Effect.promise(meanwhile)),
        Effect.flatMap((news) =>
          news === null ? Effect.succeed(false) : Effect.as(saveNews(environmentId, [news]), true)
        ),
        Effect.provide(office.registry),
        Effect.provideService(MobileDatabase, database)
      )
  )

it("what came while nobody looked is there when somebody does, though the last answer is still in memory", async () => {
  const first = appAtomRegistry.mount(query({ environmentId, input: {} }))
  await connect([Effect.succeed(at(1))])
  first()
  Effect.runSync(office.lost({ phase: "connecting" }))
  await settled()
  const reading = vi.spyOn(database, "loadCache")
  const again = appAtomRegistry.mount(query({ environmentId, input: {} }))
  await settled()
  again()
  expect(reading).not.toHaveBeenCalled()
  expect(await publish(2)).toBe(true)
  await settled()
  const shown = new Set<string>()
  const second = appAtomRegistry.subscribe(
    query({ environmentId, input: {} }),
    ({ answer }) => answer && shown.add(answer.generatedAt),
    { immediate: true }
  )
  await settled()
  expect([...shown]).toEqual([at(2).generatedAt])
  second()
})

it("calls an answer of an earlier connection a copy until the computer has answered again", async () => {
  Effect.runSync(office.lost({ phase: "connecting", generation: 1 }))
  const app = await start(appAtomRegistry)
  await connect([Effect.succeed(at(3))])
  expect(app.known()).toMatchObject({ answer: at(3).generatedAt, isFromCache: false })
  Effect.runSync(office.lost({ phase: "connecting", generation: 2 }))
  await connect([])
  expect(app.known()).toMatchObject({ answer: at(3).generatedAt, isFromCache: true, isAsking: true })
  // The answer was published while the phone was away, so there may be something newer.
  expect(await publish(4)).toBe(true)
  expect(app.known()).toMatchObject({ answer: at(4).generatedAt, isFromCache: true })
  await connect([Effect.succeed(at(5))])
  expect(app.known()).toMatchObject({ answer: at(5).generatedAt, isFromCache: false })
})

it("goes by the computer's clock for what it published, and by the latest question after that", async () => {
  Effect.runSync(office.lost({ phase: "connecting" }))
  const app = await start(appAtomRegistry)
  await connect([Effect.succeed(at(10)), Effect.succeed(at(13)), Effect.succeed(at(5))])
  expect(await publish(11)).toBe(true)
  expect(await publish(9)).toBe(false)
  // The computer is connected, so nothing says that this is a copy.
  expect(app.known()).toMatchObject({ answer: at(11).generatedAt, isFromCache: false })
  // The computer answers a question while its news is being stored.
  expect(await publish(12, app.refresh)).toBe(true)
  expect(app.known().answer).toBe(at(13).generatedAt)
  // Somebody has set the computer's clock.
  await app.refresh()
  expect(app.known().answer).toBe(at(5).generatedAt)
  app.end()
})

it("asks for a screen that begins to look, but not again what the computer has just said", async () => {
  vi.useFakeTimers({ toFake: ["Date"] })
  Effect.runSync(office.lost({ phase: "connecting" }))
  const app = await start()
  const refusal = new VeskoraCaseError({ reason: "busy", message: "" })
  await connect([Effect.succeed(listOf("monday")), Effect.fail(refusal), Effect.succeed(listOf("tuesday"))])
  await app.look()
  expect(app.known()).toMatchObject({ answer: "monday", error: false })
  for (const expected of [
    { answer: "monday", error: true },
    { answer: "tuesday", error: false }
  ]) {
    vi.advanceTimersByTime(1000)
    await app.look()
    await app.look()
    expect(app.known()).toMatchObject(expected)
  }
  app.end()
  vi.useRealTimers()
})

it("gives again what an answer repeats, so that nothing is drawn anew for it", async () => {
  Effect.runSync(office.lost({ phase: "connecting" }))
  const app = await start()
  await connect([Effect.succeed(listOf("monday")), Effect.succeed(listOf("tuesday"))])
  const before = app.cases()
  expect(before).toEqual([])
  await app.refresh()
  expect(app.known().answer).toBe("tuesday")
  expect(app.cases()).toBe(before)
  app.end()
})

it("drops a row that it cannot read", async () => {
  Effect.runSync(office.lost({ phase: "connecting" }))
  await Effect.runPromise(
    database.saveCache(environmentId, "case-list", "snapshot", 1, '{"schemaVersion":0}')
  )
  const app = await start()
  expect(app.known().answer).toBeNull()
  app.end()
  expect(await Effect.runPromise(database.inspectCaches)).toEqual([])
})

it("writes nothing of a computer that was removed while it answered", async () => {
  Effect.runSync(office.lost({ phase: "connecting" }))
  await start()
  const late = Promise.withResolvers<VeskoraCaseList>()
  await connect([Effect.promise(() => late.promise)])
  Effect.runSync(office.removed)
  late.resolve(listOf("friday"))
  await settled()
  expect(await Effect.runPromise(database.inspectCaches)).toEqual([])
})
