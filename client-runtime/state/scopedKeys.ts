import type { ScopedProjectRef, ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import type { Branded } from "effect/Brand"
import * as Schema from "effect/Schema"
import { changedPlaces } from "./places.ts"

// Keys that join the id of a computer with the id of a thread, project or request on it. There are two forms, each with a
// type of its own, because code that expects one can't read the other.

// Keys of the app's own maps and stores. Stored records carry them, so their form stays.

export type ScopedProjectKey = Branded<string, "ScopedProjectKey">
export type ScopedThreadKey = Branded<string, "ScopedThreadKey">

export const scopedProjectKey = (environmentId: EnvironmentId, projectId: ProjectId) =>
  `${environmentId}:${projectId}` as ScopedProjectKey

export const scopedThreadKey = (environmentId: EnvironmentId, threadId: ThreadId) =>
  `${environmentId}:${threadId}` as ScopedThreadKey

/** Names the thread, too: the agents of two threads may give their requests the same ids. */
export const scopedRequestKey = ({ environmentId, threadId }: ScopedThreadRef, requestId: string) =>
  `${environmentId}:${threadId}:${requestId}`

// Keys of cell families, which take them apart again.

export type ProjectCellKey = Branded<string, "ProjectCellKey">
export type ThreadCellKey = Branded<string, "ThreadCellKey">

const SEPARATOR = "\u0000"

class InvalidScopedProjectKeyError extends Schema.TaggedError<InvalidScopedProjectKeyError>()(
  "InvalidScopedProjectKeyError",
  { key: Schema.String }
) {
  override get message() {
    return `Invalid scoped project atom key: ${JSON.stringify(this.key)}.`
  }
}

class InvalidScopedThreadKeyError extends Schema.TaggedError<InvalidScopedThreadKeyError>()(
  "InvalidScopedThreadKeyError",
  { key: Schema.String }
) {
  override get message() {
    return `Invalid scoped thread atom key: ${JSON.stringify(this.key)}.`
  }
}

class InvalidScopedProjectRefCollectionKeyError extends Schema.TaggedError<InvalidScopedProjectRefCollectionKeyError>()(
  "InvalidScopedProjectRefCollectionKeyError",
  { key: Schema.String, cause: Schema.Unknown }
) {
  override get message() {
    return `Invalid scoped project reference collection atom key: ${JSON.stringify(this.key)}.`
  }
}

export const projectKey = ({ environmentId, projectId }: ScopedProjectRef) =>
  `${environmentId}${SEPARATOR}${projectId}` as ProjectCellKey

export const threadKey = ({ environmentId, threadId }: ScopedThreadRef) =>
  `${environmentId}${SEPARATOR}${threadId}` as ThreadCellKey

const split = (key: string): readonly [environmentId: EnvironmentId, id: string] | undefined => {
  const end = key.indexOf(SEPARATOR)
  return end === -1 ? undefined : [EnvironmentId.make(key.slice(0, end)), key.slice(end + 1)]
}

export const parseProjectKey = (key: ProjectCellKey): ScopedProjectRef => {
  const parts = split(key)
  if (parts === undefined) throw new InvalidScopedProjectKeyError({ key })
  return { environmentId: parts[0], projectId: ProjectId.make(parts[1]) }
}

export const parseThreadKey = (key: ThreadCellKey): ScopedThreadRef => {
  const parts = split(key)
  if (parts === undefined) throw new InvalidScopedThreadKeyError({ key })
  return { environmentId: parts[0], threadId: ThreadId.make(parts[1]) }
}

export const projectRefCollectionKey = (refs: ReadonlyArray<ScopedProjectRef>) =>
  JSON.stringify(refs.map(({ environmentId, projectId }) => [environmentId, projectId]))

const decodePairs = Schema.decodeUnknownSync(
  Schema.fromJsonString(Schema.Array(Schema.Tuple([Schema.String, Schema.String])))
)

export const parseProjectRefCollectionKey = (key: string): ReadonlyArray<ScopedProjectRef> => {
  let pairs
  try {
    pairs = decodePairs(key)
  } catch (cause) {
    throw new InvalidScopedProjectRefCollectionKeyError({ key, cause })
  }
  return pairs.map(([environmentId, projectId]) => ({
    environmentId: EnvironmentId.make(environmentId),
    projectId: ProjectId.make(projectId)
  }))
}

// Equal lists let a cell keep the list it has, so that nobody who reads it is disturbed.

const listsEqual =
  <A>(same: (a: A, b: A) => boolean) =>
  (a: ReadonlyArray<A>, b: ReadonlyArray<A>): boolean =>
    a === b || (a.length === b.length && a.every((item, index) => same(item, b[index] as A)))

export const projectRefsEqual = listsEqual<ScopedProjectRef>(
  (a, b) => a.environmentId === b.environmentId && a.projectId === b.projectId
)

export const threadRefsEqual = listsEqual<ScopedThreadRef>(
  (a, b) => a.environmentId === b.environmentId && a.threadId === b.threadId
)

export const arrayElementsEqual = (a: ReadonlyArray<unknown>, b: ReadonlyArray<unknown>): boolean =>
  a === b || (a.length === b.length && changedPlaces(a, b).length === 0)
