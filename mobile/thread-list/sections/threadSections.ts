import {
  scopedProjectKey,
  type ScopedThreadKey,
  scopedThreadKey
} from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { textFinder } from "@quarnix/shared/textFinder"
import {
  resolveSettledThreadTimestamp,
  sortActiveThreadsByOrderKey,
  sortPinnedThreadsByOrderKey,
  timeOf
} from "../../docket/threadOrder"
import type { OrderedSection } from "../order/threadMoves"
import { effectiveSnoozed } from "./snooze"
import { threadSearchMatchKey } from "./threadSearchKeys"

/** Every case has one conversation with its assistant that stands above the others. */
const STEWARD_THREAD_TITLE = "本案律助"

/** Whether this is a case's conversation with its assistant. One that the user has pinned has a `pinnedAt` instead. */
export const isStewardThread = ({ pinned }: ScopedThreadShell): boolean => pinned === true

export const threadDisplayTitle = (thread: ScopedThreadShell): string =>
  isStewardThread(thread) ? STEWARD_THREAD_TITLE : thread.title

const stewardFirst = (threads: ReadonlyArray<ScopedThreadShell>): ReadonlyArray<ScopedThreadShell> => [
  ...threads.filter(isStewardThread),
  ...threads.filter((thread) => !isStewardThread(thread))
]

/** What decides, beside a conversation itself, whether it lies on a shelf. */
export interface ShelfRules {
  /** ISO 8601. */
  readonly now: string
  /** Computers whose conversations can be settled, and snoozed; without a set those of all. */
  readonly settlementEnvironmentIds?: ReadonlySet<EnvironmentId> | undefined
  readonly snoozeEnvironmentIds?: ReadonlySet<EnvironmentId> | undefined
  /** Conversations in which a message waits to be sent. They are never shown as settled. */
  readonly queuedThreadKeys?: ReadonlySet<ScopedThreadKey> | undefined
}

const shelfOf = (thread: ScopedThreadShell, rules: ShelfRules): "snoozed" | "settled" | null => {
  const { environmentId, id, settledOverride, snoozedUntil } = thread
  const { queuedThreadKeys, settlementEnvironmentIds, snoozeEnvironmentIds } = rules
  if (snoozedUntil && (snoozeEnvironmentIds?.has(environmentId) ?? true) && effectiveSnoozed(thread, rules)) {
    return "snoozed"
  }
  const isSettled =
    settledOverride === "settled" &&
    (settlementEnvironmentIds?.has(environmentId) ?? true) &&
    !queuedThreadKeys?.has(scopedThreadKey(environmentId, id))
  return isSettled ? "settled" : null
}

const SORT = { pinned: sortPinnedThreadsByOrderKey, active: sortActiveThreadsByOrderKey } as const

/** A whole section, whatever a list leaves out of it: what moves and drags are measured against. */
export const getThreadListV2OrderedSection = ({
  section,
  threads,
  ...rules
}: ShelfRules & {
  readonly threads: ReadonlyArray<ScopedThreadShell>
  readonly section: OrderedSection
}): ReadonlyArray<ScopedThreadShell> =>
  SORT[section](
    threads.filter(
      (thread) =>
        thread.archivedAt === null &&
        Boolean(thread.pinnedAt) === (section === "pinned") &&
        shelfOf(thread, rules) === null
    )
  )

/** What a list leaves out. */
interface ThreadFilter {
  readonly environmentId?: EnvironmentId | null | undefined
  readonly projectRefs?: ReadonlyArray<ScopedProjectRef> | null | undefined
  readonly searchQuery?: string | undefined
  /** Conversations in which a computer has found the text. */
  readonly matchedThreadKeys?: ReadonlySet<string> | undefined
}

export const filterThreads = (
  threads: ReadonlyArray<ScopedThreadShell>,
  { environmentId = null, matchedThreadKeys, projectRefs = null, searchQuery = "" }: ThreadFilter
): ReadonlyArray<ScopedThreadShell> => {
  const finds = textFinder(searchQuery)
  const projects =
    projectRefs &&
    new Set(projectRefs.map((project) => scopedProjectKey(project.environmentId, project.projectId)))
  return threads.filter(
    (thread) =>
      thread.archivedAt === null &&
      (environmentId === null || thread.environmentId === environmentId) &&
      (projects === null || projects.has(scopedProjectKey(thread.environmentId, thread.projectId))) &&
      (finds(thread.title) ||
        matchedThreadKeys?.has(threadSearchMatchKey(thread.environmentId, thread.id)) === true)
  )
}

/** One row of the list. */
export interface ThreadListV2Item {
  readonly thread: ScopedThreadShell
  /** "slim" on the shelves. */
  readonly variant: "card" | "slim"
  readonly snoozed: boolean
  readonly pinned: boolean
}

export interface ThreadListV2Sections {
  readonly pinned: ReadonlyArray<ScopedThreadShell>
  readonly active: ReadonlyArray<ScopedThreadShell>
  /** The one that wakes first stands first. */
  readonly snoozed: ReadonlyArray<ScopedThreadShell>
  /** The one that was settled last stands first. */
  readonly settled: ReadonlyArray<ScopedThreadShell>
}

/** Where each conversation stands. The list of one case begins with its steward's, which lies on no shelf. */
export const buildThreadListV2Items = (
  threads: ReadonlyArray<ScopedThreadShell>,
  rules: ShelfRules & { readonly stewardFirst?: boolean | undefined }
): ThreadListV2Sections => {
  const groups = Map.groupBy(threads, (thread) => {
    const isSteward = rules.stewardFirst === true && isStewardThread(thread)
    if (isSteward) return "pinned"
    return shelfOf(thread, rules) ?? (thread.pinnedAt ? "pinned" : "active")
  })
  const ordered = (section: OrderedSection) => SORT[section](groups.get(section) ?? [])
  const pinned = ordered("pinned")
  const settledAt = new Map(
    groups.get("settled")?.map((thread) => [thread, timeOf(resolveSettledThreadTimestamp(thread))])
  )
  return {
    pinned: rules.stewardFirst === true ? stewardFirst(pinned) : pinned,
    active: ordered("active"),
    snoozed: (groups.get("snoozed") ?? []).toSorted(
      (a, b) => timeOf(a.snoozedUntil) - timeOf(b.snoozedUntil)
    ),
    settled: [...settledAt.keys()].toSorted((a, b) => settledAt.get(b)! - settledAt.get(a)!)
  }
}
