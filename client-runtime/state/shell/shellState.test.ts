import { assert, describe, it } from "@effect/vitest"
import { OrchestrationGetSnapshotError } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { OrchestrationShellStreamItem } from "@quarnix/contracts/orchestration/orchestrationStreams"
import { settled } from "@quarnix/shared/settled.testing"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import * as Layer from "effect/Layer"
import * as Option from "effect/Option"
import * as Queue from "effect/Queue"
import * as Scope from "effect/Scope"
import * as Stream from "effect/Stream"
import * as SubscriptionRef from "effect/SubscriptionRef"
import * as TestClock from "effect/testing/TestClock"
import { preparedConnectionFixture } from "../../connection/preparedConnection.testing.ts"
import { connectionByHand } from "../../connection/supervisor.testing.ts"
import { EnvironmentSupervisor } from "../../connection/supervisor.ts"
import { type ConnectionWakeup, ConnectionWakeups } from "../../connection/wakeups.ts"
import { EnvironmentCacheStore } from "../../platform/persistence.ts"
import { serverConfigFixture } from "../../rpc/serverConfig.testing.ts"
import { fakeSession } from "../../rpc/session.testing.ts"
import { shellSnapshotFixture } from "./shellSnapshot.testing.ts"
import { ShellSnapshotLoader } from "./shellSnapshotHttp.ts"
import { makeEnvironmentShellState } from "./shellState.ts"

const settle = Effect.promise(settled)

const cachedList = shellSnapshotFixture({ sequence: 7, projects: ["旧案"] })

const setup = (
  options: {
    readonly http?: OrchestrationShellSnapshot
    readonly isNew?: boolean
    readonly marker?: boolean
  } = {}
) =>
  Effect.gen(function* () {
    const office = yield* connectionByHand
    const wakeups = yield* Queue.unbounded<ConnectionWakeup>()
    /** What was written, and over which list. */
    const saved: Array<readonly [written: number | undefined, now: number]> = []
    const inputs: Array<unknown> = []
    let loads = 0
    yield* SubscriptionRef.set(office.supervisor.prepared, Option.some(preparedConnectionFixture()))

    const scope = yield* Scope.make()
    const shell = yield* makeEnvironmentShellState.pipe(
      Effect.provideService(Scope.Scope, scope),
      Effect.provideService(EnvironmentSupervisor, office.supervisor),
      Effect.provideService(ConnectionWakeups, { changes: Stream.fromQueue(wakeups) }),
      Effect.provide(
        Layer.mergeAll(
          office.registry,
          Layer.mock(EnvironmentCacheStore, {
            loadShell: () => Effect.succeed(options.isNew ? Option.none() : Option.some(cachedList)),
            saveShell: (_, now, written) =>
              Effect.sync(() => void saved.push([written?.snapshotSequence, now.snapshotSequence]))
          }),
          Layer.succeed(ShellSnapshotLoader, {
            load: () => Effect.sync(() => (loads++, Option.fromUndefinedOr(options.http)))
          })
        )
      )
    )
    const heard: Array<number | undefined> = []
    yield* SubscriptionRef.changes(shell).pipe(
      Stream.runForEach(({ snapshot }) => Effect.sync(() => void heard.push(snapshot?.snapshotSequence))),
      Effect.forkScoped
    )
    yield* settle

    /** A session, and what the computer sends on its subscription. */
    const connect = Effect.gen(function* () {
      const items = yield* Queue.unbounded<OrchestrationShellStreamItem, OrchestrationGetSnapshotError>()
      const session = fakeSession({
        initialConfig: Effect.succeed(
          serverConfigFixture({ overrides: { shellResumeCompletionMarker: options.marker === true } })
        ),
        client: {
          [ORCHESTRATION_WS_METHODS.subscribeShell]: (input: unknown) => {
            inputs.push(input)
            return Stream.fromQueue(items)
          }
        } as never
      })
      yield* office.connected(session)
      yield* settle
      return {
        send: (...sent: ReadonlyArray<OrchestrationShellStreamItem>) =>
          Effect.andThen(Queue.offerAll(items, sent), settle),
        sendUnreadable: Effect.andThen(Queue.failCause(items, Cause.die("no such kind")), settle),
        refuse: Effect.andThen(
          Queue.fail(items, new OrchestrationGetSnapshotError({ message: "no" })),
          settle
        )
      }
    })

    const brief = () => {
      const { error, snapshot, status } = SubscriptionRef.getUnsafe(shell)
      return [status, snapshot?.snapshotSequence, ...(error === null ? [] : [error])].join(" ")
    }
    const wake = (kind: ConnectionWakeup) => Effect.andThen(Queue.offer(wakeups, kind), settle)
    const pass = (ms: number) => Effect.andThen(TestClock.adjust(ms), settle)
    const close = Scope.close(scope, Exit.void)
    return { office, connect, brief, heard, wake, pass, close, inputs, saved, loads: () => loads }
  })

const removed = (sequence: number): OrchestrationShellStreamItem =>
  ({ kind: "project-removed", sequence, projectId: "x" }) as OrchestrationShellStreamItem

describe("the list of a computer", () => {
  it.effect("is what was last known while the computer is away", () =>
    Effect.gen(function* () {
      const { brief, office } = yield* setup()
      assert.strictEqual(brief(), "synchronizing 7")
      yield* office.lost({ phase: "offline" })
      yield* settle
      assert.strictEqual(brief(), "cached 7")
    })
  )

  it.effect("is live at once from HTTP, and goes on from there", () =>
    Effect.gen(function* () {
      const { brief, connect, inputs, pass, saved } = yield* setup({
        http: shellSnapshotFixture({ sequence: 40 })
      })
      const { send } = yield* connect
      assert.strictEqual(brief(), "live 40")
      assert.deepStrictEqual(inputs, [{ afterSequence: 40 }])
      yield* send(removed(40), removed(41))
      assert.strictEqual(brief(), "live 41")
      yield* send(removed(42))
      yield* pass(250)
      assert.strictEqual(brief(), "live 42")
      assert.deepStrictEqual(saved, [])
      yield* pass(250)
      assert.deepStrictEqual(saved, [[7, 42]])
    })
  )

  it.effect("changes four times a second while an agent writes, and is written down now and then", () =>
    Effect.gen(function* () {
      const { connect, heard, pass, saved } = yield* setup({ http: shellSnapshotFixture({ sequence: 0 }) })
      const { send } = yield* connect
      heard.length = 0
      for (let word = 1; word <= 120; word++) {
        yield* send(removed(word))
        yield* pass(50)
      }
      assert.isAtMost(heard.length, 25)
      assert.strictEqual(saved.length, 1)
      yield* pass(500)
      assert.strictEqual(heard.at(-1), 120)
      assert.deepStrictEqual(saved[1], [saved[0]?.[1], 120])
    })
  )

  it.effect("is written down at once where the phone has none yet", () =>
    Effect.gen(function* () {
      const { connect, pass, saved } = yield* setup({
        http: shellSnapshotFixture({ sequence: 40 }),
        isNew: true
      })
      yield* connect
      yield* pass(1)
      assert.deepStrictEqual(saved, [[undefined, 40]])
    })
  )

  it.effect("is written down at the end, unless the computer was removed", () =>
    Effect.gen(function* () {
      for (const isRemoved of [false, true]) {
        const { close, connect, office, saved } = yield* setup({
          http: shellSnapshotFixture({ sequence: 40 })
        })
        yield* connect
        if (isRemoved) yield* office.removed
        yield* close
        assert.deepStrictEqual(saved, isRemoved ? [] : [[7, 40]])
      }
    })
  )

  it.effect("is live only after the computer's mark, where it sends one", () =>
    Effect.gen(function* () {
      const { brief, connect, inputs, pass } = yield* setup({
        http: shellSnapshotFixture({ sequence: 40 }),
        marker: true
      })
      const { send } = yield* connect
      yield* send(removed(41))
      yield* pass(250)
      assert.strictEqual(brief(), "synchronizing 41")
      yield* send({ kind: "synchronized" })
      assert.strictEqual(brief(), "live 41")
      assert.deepStrictEqual(inputs, [{ afterSequence: 40, requestCompletionMarker: true }])
    })
  )

  it.effect("resumes on the same session, and never on the next", () =>
    Effect.gen(function* () {
      const { brief, connect, inputs, loads, office, wake } = yield* setup()
      const { send } = yield* connect
      yield* send({ kind: "snapshot", snapshot: shellSnapshotFixture({ sequence: 50 }) })
      yield* wake("application-active-reconnect")
      yield* wake("application-active")
      assert.deepStrictEqual(inputs, [{}, { afterSequence: 50 }])
      assert.strictEqual(loads(), 1)
      yield* office.lost({ phase: "backoff" })
      yield* settle
      assert.strictEqual(brief(), "cached 50")
      yield* connect
      assert.deepStrictEqual(inputs.at(-1), {})
      assert.strictEqual(brief(), "synchronizing 50")
    })
  )

  it.effect("is no longer live once the computer is there by another connection", () =>
    Effect.gen(function* () {
      const { brief, connect, office } = yield* setup({ http: shellSnapshotFixture({ sequence: 40 }) })
      yield* connect
      assert.strictEqual(brief(), "live 40")
      yield* office.connected(fakeSession({ initialConfig: Effect.never }))
      yield* settle
      assert.strictEqual(brief(), "synchronizing 40")
    })
  )

  it.effect("says that it could not be synchronized, also once the computer is gone", () =>
    Effect.gen(function* () {
      const { brief, connect, office } = yield* setup()
      const { refuse } = yield* connect
      yield* refuse
      assert.strictEqual(brief(), "cached 7 Could not synchronize environment data.")
      yield* office.lost({ phase: "backoff" })
      yield* settle
      assert.strictEqual(brief(), "cached 7 Could not synchronize environment data.")
    })
  )

  it.effect("starts from a whole one after a record that cannot be read", () =>
    Effect.gen(function* () {
      const { brief, connect, inputs } = yield* setup()
      const { send, sendUnreadable } = yield* connect
      yield* send({ kind: "snapshot", snapshot: shellSnapshotFixture({ sequence: 50 }) })
      assert.strictEqual(brief(), "live 50")
      yield* sendUnreadable
      assert.strictEqual(brief(), "synchronizing 50 Could not synchronize environment data.")
      yield* TestClock.adjust(1000)
      yield* settle
      assert.deepStrictEqual(inputs, [{}, {}])
    })
  )

  it.effect("asks again on the same session after a refusal", () =>
    Effect.gen(function* () {
      const { connect, inputs } = yield* setup()
      const { refuse } = yield* connect
      yield* refuse
      yield* TestClock.adjust(249)
      assert.strictEqual(inputs.length, 1)
      yield* TestClock.adjust(1)
      yield* settle
      assert.strictEqual(inputs.length, 2)
    })
  )
})
