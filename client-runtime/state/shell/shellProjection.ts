import type {
  EarlierProject,
  OrchestrationShellSnapshot,
  OrchestrationThreadShell
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type {
  OrchestrationShellStreamEvent,
  OrchestrationShellStreamItem
} from "@quarnix/contracts/orchestration/orchestrationStreams"
import { placesOf, recordIn, replaced } from "../places.ts"
import { reuseUnchanged, withFields } from "../reuseUnchanged.ts"

/**
 * The list of one computer, and how fresh it is:
 * - empty: nothing is known, and nothing is on its way
 * - cached: as it was when the phone last heard of it
 * - synchronizing: being brought up to date
 * - live: follows the computer, over the connection that it has now
 *
 * Code that sends, deletes or gives back something because of the list has to read this record, not the lists that are
 * derived from it. Those are updated one after another, and in between a conversation may seem to be gone.
 */
export interface EnvironmentShellState {
  readonly snapshot: OrchestrationShellSnapshot | null
  readonly status: "empty" | "cached" | "synchronizing" | "live"
  readonly isConnected: boolean
  readonly error: string | null
}

export const EMPTY_SHELL_STATE: EnvironmentShellState = Object.freeze({
  snapshot: null,
  status: "empty",
  isConnected: false,
  error: null
})

/** The state before the phone has even looked up what it last knew of the computer. */
export const UNREAD_SHELL_STATE: EnvironmentShellState = Object.freeze({
  ...EMPTY_SHELL_STATE,
  status: "synchronizing"
})

/** How the list counts while nobody brings it up to date. */
export const restingStatus = (snapshot: OrchestrationShellSnapshot | null) =>
  snapshot === null ? "empty" : "cached"

const upsert = <A extends { readonly id: string }>(list: ReadonlyArray<A>, item: A): ReadonlyArray<A> => {
  const place = placesOf(list).get(item.id)
  return place === undefined ? [...list, item] : replaced(list, place, reuseUnchanged(list[place], item))
}

const without = <A extends { readonly id: string }>(list: ReadonlyArray<A>, removed: string) =>
  placesOf(list).has(removed) ? list.filter(({ id }) => id !== removed) : list

/** Where a thread was until it moved. Null if it did not, or the phone has not heard of it before. */
const leftProject = (
  known: ReadonlyArray<OrchestrationThreadShell>,
  thread: OrchestrationThreadShell
): EarlierProject | null => {
  const before = recordIn(known, thread.id)
  if (before === undefined || before.projectId === thread.projectId) return null
  const { latestTurn, projectId, updatedAt } = before
  // No thread moves in the middle of a turn. If turns have begun since, nobody knows in which project.
  const hasGoneOn = latestTurn?.turnId !== thread.latestTurn?.turnId
  const movedBy = thread.updatedAt
  return { projectId, until: hasGoneOn ? updatedAt : movedBy, movedBy }
}

/** What is known of earlier projects, now that the computer lists these threads. */
const withMoves = (
  { earlierProjects, threads: known }: OrchestrationShellSnapshot,
  threads: ReadonlyArray<OrchestrationThreadShell>
): Pick<OrchestrationShellSnapshot, "earlierProjects"> => {
  let moves = earlierProjects
  for (const thread of threads) {
    const left = leftProject(known, thread)
    if (left !== null) moves = { ...moves, [thread.id]: left }
  }
  return moves === undefined ? {} : { earlierProjects: moves }
}

/** A change that the snapshot already contains leaves it the same object. */
export const applyShellStreamEvent = (
  snapshot: OrchestrationShellSnapshot,
  event: OrchestrationShellStreamEvent
): OrchestrationShellSnapshot => {
  if (event.sequence <= snapshot.snapshotSequence) return snapshot
  const next = { ...snapshot, snapshotSequence: event.sequence }
  switch (event.kind) {
    case "project-upserted":
      return { ...next, projects: upsert(snapshot.projects, event.project) }
    case "project-removed":
      return { ...next, projects: without(snapshot.projects, event.projectId) }
    case "thread-upserted":
      return {
        ...next,
        ...withMoves(snapshot, [event.thread]),
        threads: upsert(snapshot.threads, event.thread)
      }
    case "thread-removed":
      return { ...next, threads: without(snapshot.threads, event.threadId) }
    default:
      return snapshot
  }
}

interface ShellProjection {
  readonly state: EnvironmentShellState
  /** True if the computer will say when everything due has been sent. Until then, the list counts as synchronizing. */
  readonly awaitsMarker: boolean
}

export const applyShellItems = (
  projection: ShellProjection,
  items: ReadonlyArray<OrchestrationShellStreamItem>
): ShellProjection => {
  let { awaitsMarker } = projection
  let { error, snapshot, status } = projection.state
  for (const item of items) {
    if (item.kind === "synchronized") awaitsMarker = false
    // Every session sends the whole list again, and most of it has not changed.
    else if (item.kind === "snapshot") {
      const moves = snapshot && withMoves(snapshot, item.snapshot.threads)
      snapshot = reuseUnchanged(snapshot, { ...item.snapshot, ...moves })
    } else if (snapshot !== null) snapshot = applyShellStreamEvent(snapshot, item)
    // Changes of a list that is not known say nothing.
    if (snapshot === null) continue
    status = awaitsMarker ? "synchronizing" : "live"
    error = null
  }
  return { awaitsMarker, state: withFields(projection.state, { snapshot, status, error }) }
}
