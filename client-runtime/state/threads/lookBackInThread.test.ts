import { assert, it } from "@effect/vitest"
import { ThreadId } from "@quarnix/contracts/identifiers"
import {
  ORCHESTRATION_WS_METHODS,
  OrchestrationGetSnapshotError
} from "@quarnix/contracts/orchestration/orchestrationMethods"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Effect from "effect/Effect"
import * as Stream from "effect/Stream"
import { connectionByHand } from "../../connection/supervisor.testing.ts"
import { EnvironmentSupervisor } from "../../connection/supervisor.ts"
import { serverConfigFixture } from "../../rpc/serverConfig.testing.ts"
import { fakeSession } from "../../rpc/session.testing.ts"
import { shellSnapshotFixture } from "../shell/shellSnapshot.testing.ts"
import { lookBackInThread } from "./lookBackInThread.ts"
import { eventFixture, messageFixture, snapshotFixture } from "./thread.testing.ts"

const threadId = ThreadId.make("t1")
const day = (number: number) => new Date(Date.UTC(2026, 2, number)).toISOString()

/** A hundred turns, one on each day. The lawyer's own device is a year behind. */
const turns = Array.from({ length: 100 }, (_, turn) => [
  messageFixture(`q${turn}`, { role: "user", updatedAt: day(turn - 365) }),
  messageFixture(`a${turn}`, { updatedAt: day(turn) })
])

/** Gives the answer, and how many turns were asked for each time. */
const lookFor = Effect.fnUntraced(function* (
  id: string,
  after?: string,
  subscribe?: () => Stream.Stream<any, any>,
  archive: Effect.Effect<unknown, unknown> = Effect.succeed(shellSnapshotFixture())
) {
  const asked: Array<number | undefined> = []
  const office = yield* connectionByHand
  yield* office.connected(
    fakeSession({
      initialConfig: Effect.succeed(serverConfigFixture({ overrides: { threadSnapshotPagination: true } })),
      client: {
        [ORCHESTRATION_WS_METHODS.getArchivedShellSnapshot]: () => archive,
        [ORCHESTRATION_WS_METHODS.subscribeThread]: ({ turnLimit }: { readonly turnLimit?: number }) => {
          asked.push(turnLimit)
          const messages = turns.slice(-(turnLimit ?? 0)).flat()
          const page = { beforeCursor: "c", hasMore: messages.length < 200, snapshotSequence: 1 }
          const snapshot = snapshotFixture(1, { page, thread: { messages } })
          return subscribe?.() ?? Stream.concat(Stream.succeed({ kind: "snapshot", snapshot }), Stream.never)
        }
      } as never
    })
  )
  const isWanted = ({ messages }: OrchestrationThread) => messages.some((message) => message.id === id)
  const found = yield* lookBackInThread({ threadId, after, isWanted }).pipe(
    Effect.provideService(EnvironmentSupervisor, office.supervisor)
  )
  return { asked, found: found && found.isThere }
})

it.effect("goes back to turns that are clearly older, whatever the clocks of users say", () =>
  Effect.gen(function* () {
    assert.deepStrictEqual(yield* lookFor("q99", day(99)), { asked: [20], found: true })
    assert.deepStrictEqual(yield* lookFor("none", day(99)), { asked: [20], found: false })
    // More than the newest turns have passed since.
    assert.deepStrictEqual(yield* lookFor("q60", day(60)), { asked: [20, 80], found: true })
    // On the same day, the clock may have been set.
    assert.deepStrictEqual(yield* lookFor("none", day(80)), { asked: [20, 80], found: false })
    assert.deepStrictEqual(yield* lookFor("none"), { asked: [20, 80, 320], found: false })
  })
)

it.effect("knows a deleted thread from one that the computer cannot read, or does not show", () =>
  Effect.gen(function* () {
    const deleted = { kind: "event", event: eventFixture("thread.deleted", { deletedAt: day(1) }) }
    assert.isNull((yield* lookFor("q1", undefined, () => Stream.succeed(deleted))).found)
    const refusal = new OrchestrationGetSnapshotError({ message: "忙" })
    const refuses = () => Stream.fail(refusal)
    assert.strictEqual(yield* Effect.flip(lookFor("q1", undefined, refuses)), refusal)
    for (const archive of [
      Effect.succeed(shellSnapshotFixture({ projects: ["p"], threads: ["t1@p"] })),
      Effect.fail(refusal)
    ]) {
      const error = yield* Effect.flip(lookFor("q1", undefined, refuses, archive))
      assert.notStrictEqual((error as { readonly _tag: string })._tag, refusal._tag)
    }
  })
)
