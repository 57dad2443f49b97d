import { EnvironmentId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Cause from "effect/Cause"
import * as AsyncResult from "effect/reactivity/AsyncResult"
import * as Atom from "effect/reactivity/Atom"
import * as AtomRegistry from "effect/reactivity/AtomRegistry"
import { describe, expect, it } from "vitest"
import type { ConnectionCatalogEntry } from "../../connection/registrations.ts"
import type { EnvironmentCatalog } from "../environmentCatalogAtoms.ts"
import {
  createArchivedThreadSnapshotsAtomFamily,
  makeArchivedThreadsEnvironmentKey
} from "./archivedThreads.ts"
import { createEnvironmentProjectAtoms } from "./projectAtoms.ts"
import { applyShellStreamEvent } from "./shellProjection.ts"
import { shellSnapshotFixture } from "./shellSnapshot.testing.ts"
import { createEnvironmentThreadShellAtoms } from "./threadShellAtoms.ts"

const office = EnvironmentId.make("office")
const home = EnvironmentId.make("home")
const away = EnvironmentId.make("away")

const setup = () => {
  const cells = AtomRegistry.make()
  const entries = new Map([home, office].map((id) => [id, {} as ConnectionCatalogEntry]))
  const catalogValueAtom = Atom.make<EnvironmentCatalog>({ isReady: true, entries })
  const snapshots = new Map(
    [office, home, away].map((id) => [id, Atom.make<OrchestrationShellSnapshot | null>(null)])
  )
  const snapshotAtom = (id: EnvironmentId) => snapshots.get(id)!
  const lists = { catalogValueAtom, snapshotAtom }
  return {
    cells,
    projects: createEnvironmentProjectAtoms(lists),
    threads: createEnvironmentThreadShellAtoms(lists),
    show: (id: EnvironmentId, snapshot: OrchestrationShellSnapshot | null) =>
      cells.set(snapshotAtom(id), snapshot),
    /** Reads the cell as a screen does that stays open. */
    open: <A>(cell: Atom.Atom<A>) => {
      cells.mount(cell)
      return () => cells.get(cell)
    }
  }
}

const names = (list: ReadonlyArray<{ readonly environmentId: string; readonly id: string }>) =>
  list.map(({ environmentId, id }) => `${environmentId}/${id}`).join(" ")

describe("lists across computers", () => {
  const list = shellSnapshotFixture({ sequence: 5, projects: ["a", "b"], threads: ["t@a", "u@b", "v@a"] })

  it("hold what the paired computers show, in the order of the computers", () => {
    const { open, projects, show, threads } = setup()
    const cases = open(projects.projectsAtom)
    const all = open(threads.threadShellsAtom)
    show(office, list)
    show(away, list)
    expect(names(cases())).toBe("office/a office/b")
    show(home, shellSnapshotFixture({ projects: ["c"], threads: ["w@c"] }))
    expect(names(cases())).toBe("home/c office/a office/b")
    expect(names(all())).toBe("home/w office/t office/u office/v")
    show(office, null)
    expect(names(cases())).toBe("home/c")
  })

  it("change only where something changed", () => {
    const { open, projects, show, threads } = setup()
    const cases = open(projects.projectsAtom)
    const all = open(threads.threadShellsAtom)
    const refs = open(threads.threadRefsAtom)
    const groups = open(threads.environmentThreadRefsByProjectAtom(office))
    const ofA = open(
      threads.threadShellsForProjectRefsAtom([{ environmentId: office, projectId: ProjectId.make("a") }])
    )
    const one = open(threads.threadShellAtom({ environmentId: office, threadId: ThreadId.make("t") }))
    show(office, list)
    const read = () => [cases(), all(), refs(), groups(), ofA(), one()] as const
    const before = read()

    // The same records in a new snapshot, as every change leaves them.
    show(office, { ...list, projects: [...list.projects], threads: [...list.threads], snapshotSequence: 6 })
    expect(read().every((value, index) => value === before[index])).toBe(true)

    const thread = { ...list.threads[1]!, title: "改了" }
    show(office, applyShellStreamEvent(list, { kind: "thread-upserted", sequence: 7, thread }))
    expect(read().map((value, index) => value === before[index])).toEqual([
      true,
      false,
      true,
      true,
      true,
      true
    ])
    expect(all()[1]!.title).toBe("改了")
    expect([all()[0], all()[2]].map((row) => before[1].includes(row!))).toEqual([true, true])
  })

  it("say the same after many changes as to someone who comes late", () => {
    const read = ({ open, projects, threads }: ReturnType<typeof setup>) => {
      const refs = ["a", "b"].map((id) => ({ environmentId: office, projectId: ProjectId.make(id) }))
      const cells = [
        open(projects.projectsAtom),
        open(projects.projectRefsAtom),
        open(threads.threadShellsAtom),
        open(threads.threadRefsAtom),
        open(threads.environmentThreadRefsByProjectAtom(office)),
        open(threads.threadShellsForProjectRefsAtom(refs)),
        ...["t", "u", "new"].map((id) =>
          open(threads.threadShellAtom({ environmentId: office, threadId: ThreadId.make(id) }))
        )
      ]
      return () => cells.map((cell) => cell())
    }
    const [anew] = shellSnapshotFixture({ threads: ["new@b"] }).threads
    const [moved] = shellSnapshotFixture({ threads: ["v@b"] }).threads
    const follower = setup()
    const followed = read(follower)
    let current = list
    for (const next of [
      (now) => now,
      (now) => applyShellStreamEvent(now, { kind: "thread-upserted", sequence: 6, thread: anew! }),
      (now) => applyShellStreamEvent(now, { kind: "thread-upserted", sequence: 7, thread: moved! }),
      (now) =>
        applyShellStreamEvent(now, { kind: "thread-removed", sequence: 8, threadId: ThreadId.make("t") }),
      (now) => ({ ...now, threads: now.threads.toReversed() }),
      (now) => ({ ...now, projects: now.projects.slice(1), threads: [] })
    ] satisfies ReadonlyArray<(now: OrchestrationShellSnapshot) => OrchestrationShellSnapshot>) {
      current = next(current)
      follower.show(office, current)
      const latecomer = setup()
      latecomer.show(office, current)
      expect(followed()).toEqual(read(latecomer)())
    }
  })

  it("name a thread once, however often its case is asked for", () => {
    const { open, show, threads } = setup()
    const ref = (projectId: string) => ({ environmentId: office, projectId: ProjectId.make(projectId) })
    const found = open(threads.threadShellsForProjectRefsAtom([ref("b"), ref("a"), ref("b"), ref("none")]))
    show(office, list)
    expect(names(found())).toBe("office/u office/t office/v")
  })
})

it("shows the archives that came, and says once that others did not", () => {
  const { cells } = setup()
  const results = new Map<EnvironmentId, AsyncResult.AsyncResult<OrchestrationShellSnapshot, string>>([
    [office, AsyncResult.success(shellSnapshotFixture())],
    [home, AsyncResult.failure(Cause.fail("no"))],
    [away, AsyncResult.initial(true)]
  ])
  const archives = createArchivedThreadSnapshotsAtomFamily({
    getSnapshotAtom: (id) => Atom.make(() => results.get(id)!),
    labelPrefix: "test"
  })
  const of = (...ids: ReadonlyArray<EnvironmentId>) =>
    cells.get(archives(makeArchivedThreadsEnvironmentKey(ids)))
  expect(makeArchivedThreadsEnvironmentKey([office, home])).toBe(
    makeArchivedThreadsEnvironmentKey([home, office])
  )
  expect(of(office, home, away)).toMatchObject({
    snapshots: [{ environmentId: office }],
    error: "归档没能全部加载出来。",
    isLoading: true
  })
  expect(of()).toEqual({ snapshots: [], error: null, isLoading: false })
})
