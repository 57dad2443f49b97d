import type {
  OrchestrationShellStreamEvent,
  OrchestrationShellStreamItem
} from "@quarnix/contracts/orchestration/orchestrationStreams"
import { expect, it } from "vitest"
import { applyShellItems, applyShellStreamEvent, EMPTY_SHELL_STATE } from "./shellProjection.ts"
import { shellSnapshotFixture } from "./shellSnapshot.testing.ts"

const before = shellSnapshotFixture({ sequence: 5, projects: ["a", "b"], threads: ["t@a", "u@b"] })
const other = shellSnapshotFixture({ projects: ["a", "c"], threads: ["t@b"] })

const ids = (list: ReadonlyArray<{ readonly id: string }>) => list.map(({ id }) => id).join()

it.each([
  ["replaces in place", { kind: "project-upserted", sequence: 6, project: other.projects[0] }, "a,b", "t,u"],
  ["appends", { kind: "project-upserted", sequence: 6, project: other.projects[1] }, "a,b,c", "t,u"],
  ["removes a thread", { kind: "thread-removed", sequence: 6, threadId: "t" }, "a,b", "u"],
  ["removes nothing", { kind: "project-removed", sequence: 6, projectId: "x" }, "a,b", "t,u"]
] as const)("%s", (_, event, projects, threads) => {
  const after = applyShellStreamEvent(before, event as unknown as OrchestrationShellStreamEvent)
  expect([after.snapshotSequence, ids(after.projects), ids(after.threads)]).toEqual([6, projects, threads])
})

it("leaves every record alone that a change does not name", () => {
  const changed = { kind: "thread-upserted", sequence: 6, thread: other.threads[0]! } as const
  const after = applyShellStreamEvent(before, changed)
  expect(after.projects).toBe(before.projects)
  expect(after.threads[0]).toEqual(other.threads[0])
  expect(after.threads[0]?.modelSelection).toBe(before.threads[0]?.modelSelection)
  expect(after.threads[1]).toBe(before.threads[1])
  expect(applyShellStreamEvent(before, { ...changed, sequence: 5 })).toBe(before)
})

const [AT_HOME, MOVED, LATER] = [
  "2026-03-02T09:00:00.000Z",
  "2026-03-02T10:00:00.000Z",
  "2026-03-03T10:00:00.000Z"
]

it.each([
  ["while the phone looks on", "turn-1", { projectId: "a", until: MOVED, movedBy: MOVED }],
  ["and goes on before the phone hears of it", "turn-2", { projectId: "a", until: AT_HOME, movedBy: MOVED }]
])("remembers where a thread was that moves %s", (_, turnId, earlierProject) => {
  const thread = (projectId: string, updatedAt: string, turn: string) =>
    ({ ...before.threads[0], projectId, updatedAt, latestTurn: { turnId: turn } }) as never
  const listed = (sequence: number, moved: never) => ({
    kind: "snapshot" as const,
    snapshot: { ...before, snapshotSequence: sequence, threads: [moved] }
  })
  const { state } = applyShellItems({ state: EMPTY_SHELL_STATE, awaitsMarker: false }, [
    listed(6, thread("a", AT_HOME, "turn-1")),
    listed(7, thread("b", MOVED, turnId)),
    // The conversation is archived, and taken back.
    { kind: "thread-removed", sequence: 8, threadId: before.threads[0]!.id },
    { kind: "thread-upserted", sequence: 9, thread: thread("b", LATER, "turn-3") },
    listed(10, thread("b", LATER, "turn-3"))
  ])
  expect(state.snapshot?.earlierProjects).toEqual({ t: earlierProject })
})

it("takes no changes of a list that it does not have", () => {
  const items = [
    { kind: "project-upserted", sequence: 6, project: other.projects[0] },
    { kind: "synchronized" }
  ]
  const { awaitsMarker, state } = applyShellItems(
    { state: EMPTY_SHELL_STATE, awaitsMarker: true },
    items as ReadonlyArray<OrchestrationShellStreamItem>
  )
  expect(state).toBe(EMPTY_SHELL_STATE)
  expect(awaitsMarker).toBe(false)
})

it("keeps the records that the next session sends again unchanged", () => {
  const held = { state: { ...EMPTY_SHELL_STATE, snapshot: before }, awaitsMarker: false }
  const again = shellSnapshotFixture({ sequence: 9, projects: ["a", "b"], threads: ["t@a", "u@a"] })
  const { snapshot } = applyShellItems(held, [{ kind: "snapshot", snapshot: again }]).state
  expect(snapshot).toMatchObject(again)
  expect(snapshot?.projects).toBe(before.projects)
  expect(snapshot?.threads[0]).toBe(before.threads[0])
})
