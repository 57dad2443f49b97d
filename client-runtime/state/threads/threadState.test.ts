import { assert, describe, it } from "@effect/vitest"
import { ThreadId } from "@quarnix/contracts/identifiers"
import {
  ORCHESTRATION_WS_METHODS,
  OrchestrationGetSnapshotError
} from "@quarnix/contracts/orchestration/orchestrationMethods"
import type {
  OrchestrationThreadDetailSnapshot,
  OrchestrationThreadDetailWindow
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { OrchestrationThreadStreamItem } from "@quarnix/contracts/orchestration/orchestrationStreams"
import { settled } from "@quarnix/shared/settled.testing"
import * as Cause from "effect/Cause"
import * as Deferred from "effect/Deferred"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Queue from "effect/Queue"
import * as Scope from "effect/Scope"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import * as TestClock from "effect/testing/TestClock"
import { ConnectionTransientError } from "../../connection/errors.ts"
import { preparedConnectionFixture } from "../../connection/preparedConnection.testing.ts"
import { connectionByHand } from "../../connection/supervisor.testing.ts"
import { EnvironmentSupervisor } from "../../connection/supervisor.ts"
import { EnvironmentCacheStore } from "../../platform/persistence.ts"
import { relaySocketUrl } from "../../relay/relaySocketUrl.ts"
import { serverConfigFixture } from "../../rpc/serverConfig.testing.ts"
import { fakeSession } from "../../rpc/session.testing.ts"
import {
  activityFixture,
  eventFixture,
  messageFixture,
  sessionFixture,
  snapshotFixture,
  threadFixture
} from "./thread.testing.ts"
import { requestOlderThreadTurns, requestThreadSnapshotRefresh } from "./threadRequests.ts"
import { ThreadSnapshotLoader } from "./threadSnapshotHttp.ts"
import { makeEnvironmentThreadState, makeThreadResumeRecord, type ThreadResumeRecord } from "./threadState.ts"

const threadId = ThreadId.make("t1")

const settle = Effect.promise(settled)

const PAGES = { threadSnapshotPagination: true }
const page = { beforeCursor: "c1", hasMore: true, snapshotSequence: 10 }

/** A phone with one thread in its cache, and a computer that the test speaks for. */
const setup = (options: { readonly cached?: OrchestrationThreadDetailSnapshot } = {}) =>
  Effect.gen(function* () {
    const office = yield* connectionByHand
    yield* SubscriptionRef.set(office.supervisor.prepared, Option.some(preparedConnectionFixture()))
    const cache = { held: options.cached, log: [] as Array<string> }
    const inputs: Array<unknown> = []
    const windows: Array<OrchestrationThreadDetailWindow | undefined> = []
    const http = {
      answer: Effect.succeedNone as Effect.Effect<Option.Option<OrchestrationThreadDetailSnapshot>>
    }

    const services = Layer.mergeAll(
      office.registry,
      Layer.succeed(EnvironmentSupervisor, office.supervisor),
      Layer.mock(EnvironmentCacheStore, {
        loadThread: () =>
          Effect.sync(() => {
            cache.log.push("load")
            return Option.fromUndefinedOr(cache.held)
          }),
        saveThread: (_, record) =>
          Effect.sync(() => {
            cache.log.push(`save ${record.snapshotSequence}`)
            cache.held = record
          }),
        removeThread: () =>
          Effect.sync(() => {
            cache.log.push("remove")
            cache.held = undefined
          })
      }),
      Layer.succeed(ThreadSnapshotLoader, {
        load: (_, __, window) =>
          Effect.suspend(() => {
            windows.push(window)
            return http.answer
          })
      })
    )

    /** The thread on a screen, until it is closed. */
    const open = Effect.fnUntraced(function* (resume?: ThreadResumeRecord) {
      const scope = yield* Scope.fork(yield* Effect.scope)
      const state = yield* makeEnvironmentThreadState(threadId, resume).pipe(
        Effect.provide(services),
        Scope.provide(scope)
      )
      yield* settle
      const brief = () => {
        const { data, error, page: held, status } = SubscriptionRef.getUnsafe(state)
        return [
          status,
          data?.messages.map(({ text }) => text).join(","),
          held?.beforeCursor,
          held?.loadingOlder ? "loading" : undefined,
          error
        ]
          .filter(Boolean)
          .join(" ")
      }
      return { brief, close: Effect.andThen(Scope.close(scope, Exit.void), settle) }
    })

    /** A session, and what the computer sends on its newest subscription. */
    const connect = Effect.fnUntraced(function* (config: object | "unknown" = {}) {
      const subscriptions: Array<Queue.Queue<OrchestrationThreadStreamItem, OrchestrationGetSnapshotError>> =
        []
      const session = fakeSession({
        initialConfig:
          config === "unknown"
            ? Effect.fail(new ConnectionTransientError({ reason: "transport", detail: "gone" }))
            : Effect.succeed(serverConfigFixture({ overrides: config })),
        client: {
          [ORCHESTRATION_WS_METHODS.subscribeThread]: (input: unknown) => {
            const { threadId: _, ...rest } = input as { readonly threadId: string }
            inputs.push(rest)
            return Stream.unwrap(
              Effect.map(
                Queue.unbounded<OrchestrationThreadStreamItem, OrchestrationGetSnapshotError>(),
                (queue) => {
                  subscriptions.push(queue)
                  return Stream.fromQueue(queue)
                }
              )
            )
          }
        } as never
      })
      yield* office.connected(session)
      yield* settle
      const sendTo = (index: number, ...sent: ReadonlyArray<OrchestrationThreadStreamItem>) =>
        Effect.suspend(() => Effect.andThen(Queue.offerAll(subscriptions.at(index)!, sent), settle))
      return {
        sendTo,
        send: (...sent: ReadonlyArray<OrchestrationThreadStreamItem>) => sendTo(-1, ...sent),
        sendUnreadable: Effect.suspend(() =>
          Effect.andThen(Queue.failCause(subscriptions.at(-1)!, Cause.die("no such event")), settle)
        ),
        refuse: (message: string) =>
          Effect.suspend(() =>
            Effect.andThen(
              Queue.fail(subscriptions.at(-1)!, new OrchestrationGetSnapshotError({ message })),
              settle
            )
          )
      }
    })
    return { office, cache, inputs, windows, http, open, connect }
  })

const event = (...args: Parameters<typeof eventFixture>): OrchestrationThreadStreamItem => ({
  kind: "event",
  event: eventFixture(...args)
})

const said = (text: string, sequence: number, given: object = {}) =>
  event(
    "thread.message-sent",
    { messageId: text, role: "assistant", text, turnId: null, streaming: false, ...given },
    sequence
  )

const session = (status: string, sequence: number) =>
  event("thread.session-set", { session: sessionFixture(status) }, sequence)

const cached = snapshotFixture(10, { thread: { messages: [messageFixture("m1")] } })
const cachedPart = snapshotFixture(10, { thread: { messages: [messageFixture("m1")] }, page })

describe("an open thread", () => {
  it.effect("shows what was last known, and goes on from there", () =>
    Effect.gen(function* () {
      const { connect, inputs, office, open, windows } = yield* setup({ cached })
      yield* office.lost({ phase: "offline" })
      const thread = yield* open()
      assert.strictEqual(thread.brief(), "cached m1")
      const { send } = yield* connect()
      assert.strictEqual(thread.brief(), "live m1")
      yield* send(said("m1", 10, { text: "old" }), said("m2", 11))
      assert.strictEqual(thread.brief(), "live m1,m2")
      yield* office.lost({ phase: "backoff" })
      yield* settle
      assert.strictEqual(thread.brief(), "cached m1,m2")
      yield* connect({ threadResumeCompletionMarker: true })
      assert.strictEqual(thread.brief(), "synchronizing m1,m2")
      assert.deepStrictEqual(inputs, [
        { afterSequence: 10 },
        { afterSequence: 11, requestCompletionMarker: true }
      ])
      assert.deepStrictEqual(windows, [])
    })
  )

  it.effect("that is not known opens with its newest turns", () =>
    Effect.gen(function* () {
      const { connect, http, inputs, open, windows } = yield* setup()
      http.answer = Effect.succeedSome(cachedPart)
      const thread = yield* open()
      yield* connect(PAGES)
      assert.strictEqual(thread.brief(), "live m1 c1")
      assert.deepStrictEqual(windows, [{ turnLimit: 10 }])
      assert.deepStrictEqual(inputs, [{ afterSequence: 10, turnLimit: 10 }])
    })
  )

  it.effect.each([
    ["is loaded whole from a computer that sends no parts", {}, "empty", [{}]],
    ["stays when the computer could not say what it sends", "unknown", "live m1 c1", [{ afterSequence: 10 }]]
  ] as const)("of which a part is known %s", ([, config, expected, expectedInputs]) =>
    Effect.gen(function* () {
      const { connect, inputs, office, open } = yield* setup({ cached: cachedPart })
      const resume = makeThreadResumeRecord()
      const thread = yield* open(resume)
      yield* connect(config)
      assert.strictEqual(thread.brief(), expected)
      assert.deepStrictEqual(inputs, [...expectedInputs])
      yield* office.lost({ phase: "offline" })
      yield* thread.close
      assert.strictEqual((yield* open(resume)).brief(), "cached m1 c1")
    })
  )

  it.effect("says why it is not brought up to date, and tries again", () =>
    Effect.gen(function* () {
      const { connect, inputs, open } = yield* setup({ cached })
      const thread = yield* open()
      const { refuse } = yield* connect()
      yield* refuse("database is locked")
      assert.strictEqual(thread.brief(), "cached m1 database is locked")
      yield* TestClock.adjust(250)
      yield* settle
      assert.strictEqual(thread.brief(), "live m1")
      assert.strictEqual(inputs.length, 2)
    })
  )

  it.effect("is loaded whole after an event that cannot be read", () =>
    Effect.gen(function* () {
      const { connect, inputs, open } = yield* setup({ cached })
      const thread = yield* open()
      const { send, sendUnreadable } = yield* connect()
      yield* sendUnreadable
      assert.strictEqual(thread.brief(), "cached m1 Could not synchronize the thread.")
      yield* TestClock.adjust(1000)
      yield* settle
      yield* send({ kind: "snapshot", snapshot: snapshotFixture(12, { thread: { messages: [] } }) })
      yield* send(said("m3", 13))
      assert.strictEqual(thread.brief(), "live m3")
      assert.deepStrictEqual(inputs, [{ afterSequence: 10 }, {}])
    })
  )

  it.effect("is loaded whole when its computer was set back to a backup", () =>
    Effect.gen(function* () {
      const { connect, inputs, open } = yield* setup({ cached })
      const thread = yield* open()
      const { send } = yield* connect()
      yield* send(said("m2", 8), said("m3", 9))
      yield* send({ kind: "snapshot", snapshot: snapshotFixture(9, { thread: { messages: [] } }) })
      yield* send(said("m4", 10))
      assert.strictEqual(thread.brief(), "live m4")
      assert.deepStrictEqual(inputs, [{ afterSequence: 10 }, {}])
    })
  )
})

describe("the cache of a thread", () => {
  it.effect("is written once it is quiet, and not while the agent works", () =>
    Effect.gen(function* () {
      const { cache, connect, open } = yield* setup({ cached })
      const thread = yield* open()
      const { send } = yield* connect()
      yield* send(said("m2", 11))
      yield* send(said("m3", 12), session("running", 13))
      yield* send(said("m4", 14))
      yield* TestClock.adjust(500)
      yield* settle
      assert.deepStrictEqual(cache.log, ["load", "save 12"])
      yield* send(session("ready", 15))
      yield* thread.close
      assert.deepStrictEqual(cache.log, ["load", "save 12", "save 15"])
    })
  )

  it.effect("has what the agent asks, and then the answer, while the turn goes on", () =>
    Effect.gen(function* () {
      const { cache, connect, open } = yield* setup({ cached })
      yield* open()
      const { send } = yield* connect()
      const heard = (kind: string, sequence: number) =>
        event("thread.activity-appended", { activity: activityFixture(`a${sequence}`, { kind }) }, sequence)
      yield* send(session("running", 11), heard("tool.started", 12))
      yield* send(heard("user-input.requested", 13))
      yield* send(heard("context-window.updated", 14))
      yield* TestClock.adjust(500)
      yield* settle
      assert.deepStrictEqual(cache.log, ["load", "save 13"])
      yield* send(heard("user-input.resolved", 15), said("m2", 16))
      yield* TestClock.adjust(500)
      yield* send(said("m3", 17))
      yield* TestClock.adjust(500)
      assert.deepStrictEqual(cache.log, ["load", "save 13", "save 15"])
    })
  )

  it.effect("has a question that comes with only the newest turns of a thread", () =>
    Effect.gen(function* () {
      const steps = ["a1", "a2"].map((id) => activityFixture(id, { kind: "tool.started" }))
      const { cache, connect, open } = yield* setup({
        cached: snapshotFixture(10, { thread: { activities: steps } })
      })
      yield* open()
      const { send } = yield* connect()
      const activities = [activityFixture("a3", { kind: "user-input.requested" })]
      const snapshot = snapshotFixture(12, { thread: { activities, session: sessionFixture("running") } })
      yield* send({ kind: "snapshot", snapshot })
      yield* TestClock.adjust(500)
      yield* settle
      assert.deepStrictEqual(cache.log, ["load", "save 12"])
    })
  )

  it.effect("is left alone when it already holds the thread", () =>
    Effect.gen(function* () {
      const { cache, connect, open } = yield* setup({ cached })
      const thread = yield* open()
      const { send } = yield* connect()
      yield* send(said("m2", 11))
      yield* TestClock.adjust(500)
      yield* settle
      yield* thread.close
      assert.deepStrictEqual(cache.log, ["load", "save 11"])
    })
  )

  it.effect("is emptied when the thread is deleted, and stays so", () =>
    Effect.gen(function* () {
      const { cache, connect, open } = yield* setup({ cached })
      const thread = yield* open()
      const { send } = yield* connect()
      yield* send(said("m2", 11))
      yield* send(event("thread.deleted", { deletedAt: "x" }, 12))
      assert.strictEqual(thread.brief(), "deleted")
      yield* TestClock.adjust(500)
      yield* thread.close
      assert.isUndefined(cache.held)
    })
  )

  it.effect("gets nothing more of a computer that was removed", () =>
    Effect.gen(function* () {
      const { cache, connect, office, open } = yield* setup({ cached })
      const resume = makeThreadResumeRecord()
      const thread = yield* open(resume)
      const { send } = yield* connect()
      yield* send(said("m2", 11))
      yield* office.removed
      yield* TestClock.adjust(500)
      yield* thread.close
      assert.deepStrictEqual(cache.log, ["load"])
      assert.isFalse(resume.snapshot?.persisted)
    })
  )

  it.effect("belongs to the thread that was opened last", () =>
    Effect.gen(function* () {
      const { cache, connect, open } = yield* setup({ cached })
      const resume = makeThreadResumeRecord()
      const first = yield* open(resume)
      const { send, sendTo } = yield* connect()
      yield* send(said("m2", 11))
      const second = yield* open(resume)
      assert.strictEqual(second.brief(), "live m1,m2")
      yield* send(said("m3", 12))
      yield* sendTo(0, said("m3", 12), said("m4", 13))
      yield* first.close
      assert.deepStrictEqual(cache.log, ["load"])
      assert.strictEqual(resume.snapshot?.sequence, 12)
      yield* second.close
      assert.deepStrictEqual(cache.log, ["load", "save 12"])
    })
  )
})

describe("a thread with earlier turns on the computer", () => {
  const older = snapshotFixture(10, {
    thread: { messages: [messageFixture("m0")] },
    page: { beforeCursor: null, hasMore: false, snapshotSequence: 10 }
  })

  it.effect("gets them while a reply grows", () =>
    Effect.gen(function* () {
      const { connect, http, office, open, windows } = yield* setup({ cached: cachedPart })
      const answer = yield* Deferred.make<Option.Option<OrchestrationThreadDetailSnapshot>>()
      http.answer = Deferred.await(answer)
      assert.isFalse(requestOlderThreadTurns(office.environmentId, threadId))
      const thread = yield* open()
      const { send } = yield* connect(PAGES)
      assert.isTrue(requestOlderThreadTurns(office.environmentId, threadId))
      yield* settle
      requestOlderThreadTurns(office.environmentId, threadId)
      yield* send(said("m2", 11))
      assert.strictEqual(thread.brief(), "live m1,m2 c1 loading")
      yield* Deferred.succeed(answer, Option.some(older))
      yield* settle
      assert.strictEqual(thread.brief(), "live m0,m1,m2")
      assert.deepStrictEqual(windows, [{ turnLimit: 20, beforeCursor: "c1" }])
      yield* thread.close
      assert.isFalse(requestOlderThreadTurns(office.environmentId, threadId))
    })
  )

  it.effect("gets them over the relay too, which carries no other requests", () =>
    Effect.gen(function* () {
      const { connect, inputs, office, open, windows } = yield* setup({ cached: cachedPart })
      const thread = yield* open()
      const { sendTo } = yield* connect(PAGES)
      const socketUrl = relaySocketUrl("wss://office.test/", office.environmentId, {})
      yield* SubscriptionRef.set(
        office.supervisor.prepared,
        Option.some(preparedConnectionFixture({ socketUrl }))
      )
      requestOlderThreadTurns(office.environmentId, threadId)
      yield* settle
      assert.deepStrictEqual([inputs.at(-1), windows], [{ turnLimit: 20 }, []])
      // The thread goes on meanwhile.
      yield* sendTo(0, said("m2", 11))
      yield* sendTo(1, { kind: "snapshot", snapshot: older })
      assert.strictEqual(thread.brief(), "live m0,m1,m2")
    })
  )

  it.effect("keeps them when it is loaded anew, with the cards that they came without", () =>
    Effect.gen(function* () {
      const { connect, http, inputs, office, open } = yield* setup({ cached: cachedPart })
      const questions = Array.from({ length: 12 }, (_, index) =>
        messageFixture(`q${index}`, { role: "user" })
      )
      http.answer = Effect.succeedSome(snapshotFixture(10, { thread: { messages: questions } }))
      yield* TestClock.setTime(1000)
      yield* open()
      const { sendTo } = yield* connect(PAGES)
      requestOlderThreadTurns(office.environmentId, threadId)
      yield* settle
      requestThreadSnapshotRefresh(office.environmentId, 2000)
      yield* settle
      assert.deepStrictEqual(inputs.at(-1), { turnLimit: 12 })
      // All messages have their cards now. On the next connection, the newest turns are enough.
      yield* sendTo(1, {
        kind: "snapshot",
        snapshot: snapshotFixture(10, { thread: { messages: questions } })
      })
      yield* office.lost({ phase: "backoff" })
      yield* TestClock.setTime(3000)
      yield* connect(PAGES)
      requestThreadSnapshotRefresh(office.environmentId, 4000)
      yield* settle
      assert.deepStrictEqual(inputs.at(-1), { turnLimit: 10 })
    })
  )

  it.effect.each<[string, number, number, object, number]>([
    ["becomes short again when it is opened", 0, 0, { turnLimit: 10 }, 1],
    ["stays long if it may be read far back by then", 5000, 0, { afterSequence: 10, turnLimit: 10 }, 150],
    ["stays long if the newest turns take too long to come", 0, 5000, { turnLimit: 10 }, 150]
  ])("%s", ([, openedBefore, sentAfter, expected, count]) =>
    Effect.gen(function* () {
      const messages = Array.from({ length: 150 }, (_, index) => messageFixture(`m${index}`))
      const long = snapshotFixture(10, { thread: { messages }, page })
      const newest = snapshotFixture(10, { thread: { messages: messages.slice(-1) }, page })
      const { connect, inputs, open } = yield* setup({ cached: long })
      const thread = yield* open()
      yield* TestClock.adjust(openedBefore)
      const { send } = yield* connect(PAGES)
      assert.deepStrictEqual(inputs, [expected])
      yield* TestClock.adjust(sentAfter)
      yield* send({ kind: "snapshot", snapshot: newest })
      assert.strictEqual(thread.brief().split(",").length, count)
    })
  )

  it.effect("does not get those back that were asked for before a revert", () =>
    Effect.gen(function* () {
      const { connect, http, office, open } = yield* setup({ cached: cachedPart })
      const answer = yield* Deferred.make<Option.Option<OrchestrationThreadDetailSnapshot>>()
      http.answer = Deferred.await(answer)
      const thread = yield* open()
      const { send, sendTo } = yield* connect(PAGES)
      requestOlderThreadTurns(office.environmentId, threadId)
      yield* settle
      yield* send(event("thread.reverted", { turnCount: 0 }, 11))
      const reverted = snapshotFixture(11, {
        thread: { messages: [messageFixture("m3")] },
        page: { beforeCursor: "c1", hasMore: true, snapshotSequence: 11 }
      })
      yield* sendTo(1, { kind: "snapshot", snapshot: reverted })
      yield* Deferred.succeed(answer, Option.some(older))
      yield* settle
      assert.strictEqual(thread.brief(), "live m3 c1")
    })
  )

  it.effect("is loaded anew after a revert, and never kept half reverted", () =>
    Effect.gen(function* () {
      const { cache, connect, inputs, open } = yield* setup({ cached: cachedPart })
      const thread = yield* open()
      const { send } = yield* connect(PAGES)
      yield* send(event("thread.reverted", { turnCount: 12 }, 11))
      assert.deepStrictEqual(inputs, [{ afterSequence: 10, turnLimit: 10 }, { turnLimit: 10 }])
      yield* TestClock.adjust(500)
      yield* thread.close
      assert.strictEqual(cache.held?.snapshotSequence, 10)

      const again = yield* open()
      yield* settle
      yield* send(event("thread.reverted", { turnCount: 12 }, 11))
      yield* send({
        kind: "snapshot",
        snapshot: snapshotFixture(11, { thread: { messages: [messageFixture("kept")] }, page })
      })
      assert.strictEqual(again.brief(), "live kept c1")
      yield* TestClock.adjust(500)
      yield* settle
      assert.strictEqual(cache.held?.snapshotSequence, 11)
      assert.strictEqual(inputs.length, 4)

      // Both may come at once: the snapshot of the first revert, and a second revert.
      const partial = snapshotFixture(13, { thread: { messages: [messageFixture("kept")] }, page })
      yield* send(event("thread.reverted", { turnCount: 11 }, 12))
      yield* send({ kind: "snapshot", snapshot: partial }, event("thread.reverted", { turnCount: 10 }, 14))
      assert.strictEqual(inputs.length, 6)
    })
  )
})

it.effect("a thread is loaded anew only if it has been followed since before the request", () =>
  Effect.gen(function* () {
    const { connect, inputs, office, open } = yield* setup({ cached })
    yield* TestClock.setTime(1000)
    yield* open()
    assert.strictEqual(requestThreadSnapshotRefresh(office.environmentId, 2000), 0)
    const { send } = yield* connect()
    assert.strictEqual(requestThreadSnapshotRefresh(office.environmentId, 1000), 0)
    assert.strictEqual(requestThreadSnapshotRefresh(office.environmentId, 1001), 1)
    yield* settle
    // The session is lost before the snapshot comes: the next one is asked for it again.
    yield* office.lost({ phase: "backoff" })
    yield* connect()
    assert.deepStrictEqual(inputs, [{ afterSequence: 10 }, {}, {}])
    yield* send({ kind: "snapshot", snapshot: { snapshotSequence: 10, thread: threadFixture() } })
  })
)
