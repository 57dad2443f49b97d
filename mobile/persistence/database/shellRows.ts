import { changedPlaces, placesOf } from "@quarnix/client-runtime/state/places"
import {
  ListedThread,
  OrchestrationShellSnapshot,
  OrchestrationThreadShell
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { ListedProject, OrchestrationProjectShell } from "@quarnix/contracts/orchestration/projects"
import { LEFT_OUT, withEntries } from "@quarnix/contracts/schema"
import { compareText } from "@quarnix/shared/compareText"
import * as Schema from "effect/Schema"
import type { CacheRow } from "./cacheEntry"

// A computer's list lies in the database with one row for each case and each conversation. So one that changed costs one
// row, however many there are, and one that was deleted leaves nothing behind.

/** The row that holds the list without its records. If it is missing, no list is stored. */
export const AS_OF = "as-of"
export const PROJECT = "project:"
export const THREAD = "thread:"

const asText = <A>(schema: Schema.Codec<A, unknown>) => Schema.fromJsonString(Schema.toCodecJson(schema))

/** All rows of a list, as one text. One that only a later version of the app can read costs none of the others. */
export const ShellRows = asText(
  withEntries(
    Schema.Struct({
      ...LEFT_OUT,
      asOf: OrchestrationShellSnapshot,
      projects: Schema.Array(OrchestrationProjectShell),
      threads: Schema.Array(OrchestrationThreadShell)
    }),
    { projects: ListedProject, threads: ListedThread }
  )
)

interface ShellRecord {
  readonly id: string
  readonly createdAt: string
}

/**
 * In memory, too, these records are nothing but texts, numbers and lists. So they are written as they are, and checked when
 * they are read: checking a thousand here as well would stop a phone's screen for a third of a second.
 */
const row = (cacheKey: string, value: object): CacheRow => ({ cacheKey, payload: JSON.stringify(value) })

/** Records are compared by identity: one that did not change is the same object. */
const changesOf = <A extends ShellRecord>(
  prefix: string,
  after: ReadonlyArray<A>,
  before: ReadonlyArray<A> = []
) => {
  const left = new Set(changedPlaces(after, before).map((place) => before[place]!))
  const came = changedPlaces(before, after).map((place) => after[place]!)
  return {
    saved: came.filter((record) => !left.has(record)).map((record) => row(prefix + record.id, record)),
    gone: [...left].filter(({ id }) => !placesOf(after).has(id))
  }
}

/** What to save and what to remove, so that `after` lies there instead of `before`, and what is no longer in the list. */
export const shellChanges = (
  before: OrchestrationShellSnapshot | undefined,
  after: OrchestrationShellSnapshot
) => {
  const projects = changesOf(PROJECT, after.projects, before?.projects)
  const threads = changesOf(THREAD, after.threads, before?.threads)
  const asOf = row(AS_OF, { ...after, projects: [], threads: [] })
  return {
    saved: [asOf, ...projects.saved, ...threads.saved],
    removed: [...projects.gone.map(({ id }) => PROJECT + id), ...threads.gone.map(({ id }) => THREAD + id)],
    goneProjects: projects.gone,
    goneThreads: threads.gone
  }
}

const oldestFirst = (a: ShellRecord, b: ShellRecord) => compareText(a.createdAt, b.createdAt)

/** Puts the rows, which are read in no order, into the order in which computers list them: by creation time. */
export const listOfRows = ({
  asOf,
  projects,
  threads
}: typeof ShellRows.Type): OrchestrationShellSnapshot => ({
  ...asOf,
  projects: projects.toSorted(oldestFirst),
  threads: threads.toSorted(oldestFirst)
})
