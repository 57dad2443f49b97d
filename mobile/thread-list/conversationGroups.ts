import type { ScopedProject, ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { changedPlaces } from "@quarnix/client-runtime/state/places"
import { compareText } from "@quarnix/client-runtime/state/threads/compareDateTimeStrings"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { activityTime } from "./status/conversationStatus"

/** A line of the list: a case, or one of its conversations. */
export type ConversationListItem =
  | {
      readonly type: "case"
      readonly key: string
      readonly title: string
      readonly environmentId: EnvironmentId
    }
  | { readonly type: "thread"; readonly key: string; readonly thread: ScopedThreadShell }

const scopedKey = (environmentId: string, id: string) => JSON.stringify([environmentId, id])

/** One line for one record, as long as it is the same object: a list redraws only what changed. */
const lineFor = <Record extends object>(make: (record: Record) => ConversationListItem) => {
  const lines = new WeakMap<Record, ConversationListItem>()
  return (record: Record) => {
    const line = lines.get(record) ?? make(record)
    lines.set(record, line)
    return line
  }
}

const threadLine = lineFor((thread: ScopedThreadShell) => ({
  type: "thread",
  key: `thread:${scopedKey(thread.environmentId, thread.id)}`,
  thread
}))
const caseLine = lineFor(({ environmentId, id, title }: ScopedProject) => ({
  type: "case",
  key: `case:${scopedKey(environmentId, id)}`,
  title,
  environmentId
}))

const newestFirst = (a: ScopedThreadShell, b: ScopedThreadShell) =>
  compareText(activityTime(b), activityTime(a)) || compareText(a.id, b.id)

const sortedByCase = (
  threads: ReadonlyArray<ScopedThreadShell>,
  projects: ReadonlyArray<ScopedProject>
): ReadonlyArray<ConversationListItem> => {
  const cases = new Map(projects.map((project) => [scopedKey(project.environmentId, project.id), project]))
  const groups = new Map<ScopedProject, Array<ConversationListItem>>()
  for (const thread of threads.filter(({ archivedAt }) => archivedAt === null).toSorted(newestFirst)) {
    const project = cases.get(scopedKey(thread.environmentId, thread.projectId))
    if (project === undefined) continue
    const lines = groups.get(project) ?? [caseLine(project)]
    lines.push(threadLine(thread))
    groups.set(project, lines)
  }
  return [...groups.values()].flat()
}

interface Grouping {
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly projects: ReadonlyArray<ScopedProject>
  readonly items: ReadonlyArray<ConversationListItem>
}

const standsLike = (a: ScopedThreadShell, b: ScopedThreadShell) =>
  a.id === b.id &&
  a.environmentId === b.environmentId &&
  a.projectId === b.projectId &&
  a.archivedAt === b.archivedAt &&
  activityTime(a) === activityTime(b)

/** An agent that writes changes its conversation many times a minute, but not where it stands. */
const inPlace = (last: Grouping, threads: ReadonlyArray<ScopedThreadShell>) => {
  const changed = changedPlaces(last.threads, threads)
  const isSameOrder =
    threads.length === last.threads.length &&
    changed.every((place) => standsLike(last.threads[place]!, threads[place]!))
  if (!isSameOrder) return undefined
  const lines = new Map(changed.map((place) => [last.threads[place], threadLine(threads[place]!)]))
  return last.items.map((item) => (item.type === "thread" ? (lines.get(item.thread) ?? item) : item))
}

let last: Grouping = { threads: [], projects: [], items: [] }

/**
 * The conversations of all computers by case, the case with the latest activity first. Archived ones are elsewhere, and
 * those of a deleted case go with it.
 */
export const groupConversations = (
  threads: ReadonlyArray<ScopedThreadShell>,
  projects: ReadonlyArray<ScopedProject>
): ReadonlyArray<ConversationListItem> => {
  const known = projects === last.projects ? inPlace(last, threads) : undefined
  last = { threads, projects, items: known ?? sortedByCase(threads, projects) }
  return last.items
}
