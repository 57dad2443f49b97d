import { changedPlaces, placesOf } from "@quarnix/client-runtime/state/places"
import {
  OrchestrationShellSnapshot,
  OrchestrationThreadShell
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { OrchestrationProjectShell } from "@quarnix/contracts/orchestration/projects"
import { compareText } from "@quarnix/shared/compareText"
import * as Effect from "effect/Effect"
import * as Schema from "effect/Schema"
import type { CacheRow } from "./MobileDatabase"

// A computer's list lies in the database with one row for each case and each conversation. So one that changed costs one
// row, however many there are, and one that was deleted leaves nothing behind.

/** The row that holds the list without its records. If it is missing, no list is stored. */
export const AS_OF = "as-of"
export const PROJECT = "project:"
export const THREAD = "thread:"

const asText = <A>(schema: Schema.Codec<A, unknown>) => Schema.fromJsonString(Schema.toCodecJson(schema))

const EmptyList = asText(OrchestrationShellSnapshot)
const Project = asText(OrchestrationProjectShell)
const Thread = asText(OrchestrationThreadShell)

/** All rows together. */
export const ShellRows = asText(
  Schema.Struct({
    asOf: OrchestrationShellSnapshot,
    projects: Schema.Array(OrchestrationProjectShell),
    threads: Schema.Array(OrchestrationThreadShell)
  })
)

interface ShellRecord {
  readonly id: string
  readonly createdAt: string
}

const row = <A>(schema: Schema.ConstraintCodec<A, string>, cacheKey: string, value: A) =>
  Effect.map(Schema.encodeEffect(schema)(value), (payload): CacheRow => ({ cacheKey, payload }))

/** Records are compared by identity: one that did not change is the same object. */
const changesOf = Effect.fnUntraced(function* <A extends ShellRecord>(
  schema: Schema.ConstraintCodec<A, string>,
  prefix: string,
  after: ReadonlyArray<A>,
  before: ReadonlyArray<A> = []
) {
  const left = new Set(changedPlaces(after, before).map((place) => before[place]!))
  const came = changedPlaces(before, after).map((place) => after[place]!)
  return {
    saved: yield* Effect.forEach(
      came.filter((record) => !left.has(record)),
      (record) => row(schema, prefix + record.id, record)
    ),
    gone: [...left].filter(({ id }) => !placesOf(after).has(id))
  }
})

/** What to save and what to remove, so that `after` lies there instead of `before`, and what is no longer in the list. */
export const shellChanges = Effect.fnUntraced(function* (
  before: OrchestrationShellSnapshot | undefined,
  after: OrchestrationShellSnapshot
) {
  const projects = yield* changesOf(Project, PROJECT, after.projects, before?.projects)
  const threads = yield* changesOf(Thread, THREAD, after.threads, before?.threads)
  const asOf = yield* row(EmptyList, AS_OF, { ...after, projects: [], threads: [] })
  return {
    saved: [asOf, ...projects.saved, ...threads.saved],
    removed: [...projects.gone.map(({ id }) => PROJECT + id), ...threads.gone.map(({ id }) => THREAD + id)],
    goneProjects: projects.gone,
    goneThreads: threads.gone
  }
})

const oldestFirst = (a: ShellRecord, b: ShellRecord) => compareText(a.createdAt, b.createdAt)

/** Rows are read in no order. Computers list their records by the time at which they were made. */
export const listOfRows = ({
  asOf,
  projects,
  threads
}: typeof ShellRows.Type): OrchestrationShellSnapshot => ({
  ...asOf,
  projects: projects.toSorted(oldestFirst),
  threads: threads.toSorted(oldestFirst)
})
