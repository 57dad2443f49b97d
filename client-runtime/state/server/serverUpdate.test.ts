import { assert, it } from "@effect/vitest"
import type { ServerSelfUpdateResult } from "@quarnix/contracts/server/updates"
import * as Cause from "effect/Cause"
import * as Effect from "effect/Effect"
import * as Exit from "effect/Exit"
import { RpcClientDefect, RpcClientError } from "effect/rpc/RpcClientError"
import { waitForDesktopUpdateTarget } from "./serverRestart.ts"
import { lostSocket, ready, refused } from "./serverUpdate.testing.ts"
import {
  isLegacyUpdateHandoffLoss,
  resolveServerUpdateProgressResult,
  serverUpdateStateForServerVersion,
  validateServerUpdateReadyEvent
} from "./serverUpdate.ts"

const broken = new RpcClientError({ reason: new RpcClientDefect({ message: "x", cause: null }) })

it.each([
  ["an interrupted call", Cause.interrupt(), true],
  ["a lost socket", Cause.fail(lostSocket), true],
  ["a refusal", Cause.fail(refused), false],
  ["a broken client", Cause.fail(broken), false],
  ["a refusal beside a lost socket", Cause.combine(Cause.fail(lostSocket), Cause.fail(refused)), false],
  ["nothing at all", Cause.empty, false]
])("%s: the restart cut it off: %#", (_, cause, expected) => {
  assert.strictEqual(isLegacyUpdateHandoffLoss(cause), expected)
})

const accepted: ServerSelfUpdateResult = { targetVersion: "2", method: "respawn" }

it.effect.each([
  ["accepted, then cut off", accepted, Exit.fail(lostSocket), "2"],
  ["accepted, then refused", accepted, Exit.fail(refused), refused.message],
  ["ended early", undefined, Exit.void, "The orvel@2 update ended before the server accepted the restart."],
  ["cut off early", undefined, Exit.fail(lostSocket), lostSocket.message]
] as const)("progress that %s", ([, result, end, expected]) =>
  resolveServerUpdateProgressResult<Error>("2", result, end).pipe(
    Effect.match({ onSuccess: ({ targetVersion }) => targetVersion, onFailure: ({ message }) => message }),
    Effect.map((outcome) => assert.strictEqual(outcome, expected))
  )
)

const outcome = { id: "u", fromVersion: "1", targetVersion: "2", status: "committed" }

it.effect.each([
  ["committed", ready("2", outcome), "ok"],
  ["rolled back", ready("1", { ...outcome, status: "rolled-back", reason: "磁盘已满" }), "磁盘已满"],
  [
    "on the old version",
    ready("1", outcome),
    "The service launcher resumed without committing the requested server version."
  ]
] as const)("a server that comes back %s", ([, event, expected]) =>
  validateServerUpdateReadyEvent({ ...accepted, updateId: "u" }, event).pipe(
    Effect.match({ onSuccess: () => "ok", onFailure: ({ message }) => message }),
    Effect.map((result) => assert.strictEqual(result, expected))
  )
)

it("shows a failure until the server runs another version", () => {
  const failed = {
    status: "failed",
    stage: "installing",
    fromVersion: "1",
    targetVersion: "2",
    message: "x"
  } as const
  const shown = [null, "1", "3"].map((version) => serverUpdateStateForServerVersion(failed, version).status)
  assert.deepStrictEqual(shown, ["failed", "failed", "idle"])
})

/** The desktop program comes back on these versions in turn. */
const resume = (versions: ReadonlyArray<string>, commit: Effect.Effect<unknown, RpcClientError>) => {
  let asked = 0
  let seen = 0
  return waitForDesktopUpdateTarget(
    "2",
    Effect.sync(() => ready(versions[seen++]!)),
    Effect.suspend(() => (asked++, commit))
  ).pipe(
    Effect.match({ onSuccess: () => "updated", onFailure: () => "failed" }),
    Effect.map((end) => `${end} after ${asked}`)
  )
}

it.effect("asks a desktop program again only while that costs the connection", () =>
  Effect.gen(function* () {
    assert.strictEqual(yield* resume(["1", "2"], Effect.fail(lostSocket)), "updated after 1")
    assert.strictEqual(yield* resume(["1", "1", "1"], Effect.fail(lostSocket)), "failed after 2")
    assert.strictEqual(yield* resume(["1", "2"], Effect.void), "failed after 1")
  })
)
