import { EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import type { OrchestrationThreadStreamItem } from "@quarnix/contracts/orchestration/orchestrationStreams"
import * as Effect from "effect/Effect"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Queue from "effect/Queue"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { preparedConnectionFixture } from "../../connection/preparedConnection.testing.ts"
import { connectionByHand } from "../../connection/supervisor.testing.ts"
import { EnvironmentCacheStore } from "../../platform/persistence.ts"
import { serverConfigFixture } from "../../rpc/serverConfig.testing.ts"
import { fakeSession } from "../../rpc/session.testing.ts"
import { scopeThread } from "../scopedRecords.ts"
import { eventFixture, messageFixture, snapshotFixture, threadFixture } from "./thread.testing.ts"
import { createEnvironmentThreadDetailAtoms, mergeEnvironmentThread } from "./threadDetailAtoms.ts"
import { ThreadSnapshotLoader } from "./threadSnapshotHttp.ts"
import { createEnvironmentThreadStateAtoms, THREAD_SNAPSHOT_IDLE_TTL_MS } from "./threadStateAtoms.ts"

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

const setup = async () => {
  const office = Effect.runSync(connectionByHand)
  const items = Effect.runSync(Queue.unbounded<OrchestrationThreadStreamItem>())
  const cached = snapshotFixture(10, { thread: { messages: [messageFixture("m1")] } })
  const log = { reads: 0 }
  const services = Layer.mergeAll(
    office.registry,
    Layer.mock(EnvironmentCacheStore, {
      loadThread: () =>
        Effect.sync(() => {
          log.reads++
          return Option.some(cached)
        }),
      saveThread: () => Effect.void
    }),
    Layer.succeed(ThreadSnapshotLoader, { load: () => Effect.succeedNone })
  )
  Effect.runSync(SubscriptionRef.set(office.supervisor.prepared, Option.some(preparedConnectionFixture())))
  Effect.runSync(
    office.connected(
      fakeSession({
        initialConfig: Effect.succeed(serverConfigFixture()),
        client: { [ORCHESTRATION_WS_METHODS.subscribeThread]: () => Stream.fromQueue(items) } as never
      })
    )
  )
  const runtime = Atom.runtime(services)
  const cells = AtomRegistry.make()
  cells.mount(runtime)
  const { stateAtom } = createEnvironmentThreadStateAtoms(runtime)
  const details = createEnvironmentThreadDetailAtoms(stateAtom)
  const send = async (...sent: ReadonlyArray<OrchestrationThreadStreamItem>) => {
    Effect.runSync(Queue.offerAll(items, sent))
    await pass(10)
  }
  return {
    cells,
    details,
    log,
    send,
    ref: { environmentId: office.environmentId, threadId: ThreadId.make("t1") }
  }
}

const grown = (sequence: number) => ({
  kind: "event" as const,
  event: eventFixture(
    "thread.message-sent",
    { messageId: "m1", role: "assistant", text: "+", turnId: "turn1", streaming: true },
    sequence
  )
})

it("a closed thread is shown at once when it is opened again, and read again when that is long ago", async () => {
  const { cells, details, log, ref, send } = await setup()
  const messages = () => cells.get(details.messagesAtom(ref)).map(({ text }) => text)
  const status = () => cells.get(details.statusAtom(ref))

  const close = cells.mount(details.detailAtom(ref))
  await pass(10)
  const created = { messageId: "m2", role: "user", text: "m2", turnId: null, streaming: false }
  await send({ kind: "event", event: eventFixture("thread.message-sent", created, 11) })
  expect([status(), messages(), log.reads]).toEqual(["live", ["m1", "m2"], 1])
  close()
  await pass(10_000)

  const closeAgain = cells.mount(details.detailAtom(ref))
  expect([status(), messages()]).toEqual(["live", ["m1", "m2"]])
  await pass(10)
  expect(log.reads).toBe(1)
  closeAgain()
  await pass(THREAD_SNAPSHOT_IDLE_TTL_MS + 10_000)

  cells.mount(details.detailAtom(ref))
  await pass(10)
  expect([messages(), log.reads]).toEqual([["m1"], 2])
})

it("readers of a thread hear only of what they read", async () => {
  const { cells, details, ref, send } = await setup()
  const heard: Array<string> = []
  for (const [name, cell] of Object.entries({
    messages: details.messagesAtom(ref),
    activities: details.activitiesAtom(ref),
    checkpoints: details.checkpointsAtom(ref),
    status: details.statusAtom(ref),
    latestTurn: details.latestTurnAtom(ref)
  })) {
    cells.subscribe(cell as Atom.Atom<unknown>, () => void heard.push(name))
  }
  await pass(10)
  heard.length = 0
  await send(grown(11))
  expect(heard).toEqual(["messages", "latestTurn"])
  await send(grown(12), grown(13))
  expect(heard).toEqual(["messages", "latestTurn", "messages"])
})

it("a thread of an unknown computer is empty, and each of its lists always the same one", async () => {
  const { cells, details, ref } = await setup()
  const unknown = { ...ref, environmentId: EnvironmentId.make("other") }
  const other = { ...unknown, threadId: ThreadId.make("t2") }
  await pass(10)
  expect(cells.get(details.detailAtom(unknown))).toBeNull()
  expect(cells.get(details.messagesAtom(unknown))).toBe(cells.get(details.messagesAtom(other)))
})

it("a thread takes the newer summary of the same thread, what is gone from it included", () => {
  const [office, home] = [EnvironmentId.make("office"), EnvironmentId.make("home")]
  const base = scopeThread(
    office,
    threadFixture({ title: "旧", pinnedAt: "x", messages: [messageFixture("m1")] })
  )
  const update = threadFixture({ title: "新" })
  const merged = mergeEnvironmentThread(base, scopeThread(office, update))
  expect(merged).toEqual({ ...scopeThread(office, update), messages: base.messages })
  expect(mergeEnvironmentThread(base, scopeThread(home, update))).toBe(base)
  expect(mergeEnvironmentThread(base, null)).toBe(base)
})
