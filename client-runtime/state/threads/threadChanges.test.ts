import { CommandId, EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { shellSnapshotFixture } from "../shell/shellSnapshot.testing.ts"
import { isStillDue, subjectOf, type ThreadChange, withThreadChanges } from "./threadChanges.ts"

const snapshot = shellSnapshotFixture({ projects: ["p"], threads: ["a@p", "b@p"] })
const [a] = snapshot.threads
const pressedAt = "2026-03-02T10:00:00.000Z"
const now = Date.parse(pressedAt) + 60_000

const change = (does: ThreadChange["does"], given: Partial<ThreadChange> = {}): ThreadChange => ({
  environmentId: EnvironmentId.make("office"),
  threadId: ThreadId.make("a"),
  commandId: CommandId.make(does),
  press: does,
  pressedAt,
  does,
  before: subjectOf(does, a),
  ...given
})

const shown = (changes: ReadonlyArray<ThreadChange>, listed: object = {}) =>
  withThreadChanges({ ...snapshot, threads: [{ ...a!, ...listed }, snapshot.threads[1]!] }, changes).threads

it("shows what was done, one thing on top of the other", () => {
  const settle = change("settle")
  const unsettle = change("unsettle", { before: "settled" })
  expect(shown([settle])[0]).toMatchObject({ settledOverride: "settled", settledAt: pressedAt })
  expect(shown([settle, unsettle])[0]).toMatchObject({ settledOverride: "active", settledAt: null })
  // The computer has carried out the first one.
  expect(shown([settle, unsettle], { settledOverride: "settled" })[0]?.settledOverride).toBe("active")
  expect(shown([change("delete")]).map(({ id }) => id)).toEqual(["b"])
  expect(withThreadChanges(snapshot, [change("pin", { threadId: ThreadId.make("gone") })])).toBe(snapshot)
})

it("hides nothing that its computer says since", () => {
  expect(shown([change("updateMetadata", { title: "mine" })], { title: "newer" })[0]?.title).toBe("newer")
  const snooze = change("snooze", { snoozedUntil: "2026-03-03T10:00:00.000Z" })
  expect(shown([snooze], { snoozedUntil: "2026-03-09T10:00:00.000Z" })[0]?.snoozedUntil).toMatch("03-09")
})

const soon = { snoozedUntil: "2026-03-02T10:00:30.000Z" }

it.each([
  ["nothing has happened since", change("settle"), {}, true],
  ["it is so already", change("settle"), { settledOverride: "settled" }, false],
  ["it was taken up again elsewhere", change("settle"), { settledOverride: "active" }, false],
  ["somebody has gone on with it", change("settle"), { latestUserMessageAt: "2026-03-02T10:00:01Z" }, false],
  ["that was said before", change("settle"), { latestUserMessageAt: "2026-03-02T09:59:59Z" }, true],
  [
    "that was said before, at a computer whose clock is ahead",
    change("settle", { saidAt: "2026-03-02T10:05:00Z" }),
    { latestUserMessageAt: "2026-03-02T10:05:00Z" },
    true
  ],
  [
    "a name is no reason to stop talking",
    change("updateMetadata"),
    { latestUserMessageAt: "2027-01-01" },
    true
  ],
  ["it has another name by now", change("updateMetadata"), { title: "newer" }, false],
  ["it was archived, and can be named there", change("updateMetadata"), null, true],
  ["it is in no list any more", change("settle"), null, false],
  ["it would have to wake again already", change("snooze", soon), {}, false]
] as const)("%s: %o", (_, made, listed, isDue) => {
  expect(isStillDue(made, listed === null ? undefined : ({ ...a, ...listed } as typeof a), now)).toBe(isDue)
})
