import { CommandId, EnvironmentId, ThreadId } from "@quarnix/contracts/identifiers"
import type {
  OrchestrationShellSnapshot,
  OrchestrationThreadShell
} from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { IsoDateTime } from "@quarnix/contracts/schema"
import * as Schema from "effect/Schema"
import { placesOf, replaced } from "../places.ts"

// What a user does to a conversation as a whole is shown before its computer says so: laid over the computer's list, for
// as long as that has the conversation as it was before.

/** One thing that a user has done to a conversation. */
export const ThreadChange = Schema.Struct({
  environmentId: EnvironmentId,
  threadId: ThreadId,
  /** The id of the command, which is the same for every try: a computer carries it out once. */
  commandId: CommandId,
  /** The id of the press, which is the same for all changes that were made with it. */
  press: Schema.String,
  pressedAt: IsoDateTime,
  /** Named like the command that it becomes. */
  does: Schema.Literals([
    "archive",
    "unarchive",
    "delete",
    "settle",
    "unsettle",
    "snooze",
    "unsnooze",
    "pin",
    "unpin",
    "reorderPin",
    "reorderActive",
    "updateMetadata"
  ]),
  /** Further fields of the command, each for some commands only. */
  snoozedUntil: Schema.optionalKey(IsoDateTime),
  orderKey: Schema.optionalKey(Schema.String),
  title: Schema.optionalKey(Schema.String),
  /** The value that is changed, such as the title, as it was before the change. */
  before: Schema.NullOr(Schema.Union([Schema.String, Schema.Boolean])),
  /** When the user had last said something there, by the clock of the device that she said it on. */
  saidAt: Schema.optionalKey(Schema.NullOr(IsoDateTime))
})
export type ThreadChange = typeof ThreadChange.Type

type Shell = OrchestrationThreadShell

interface Effect {
  /** The value that is changed, such as the title. If the computer has a new one by now, somebody has decided otherwise. */
  readonly subject: (thread: Shell | undefined) => ThreadChange["before"]
  readonly result: (change: ThreadChange, thread: Shell) => Partial<Shell>
  /** True if the change puts the conversation away. A later message of a user in it takes that back. */
  readonly putsAway?: true
}

const isListed = (thread: Shell | undefined) => thread?.archivedAt === null

const leavesLists: Effect = {
  subject: isListed,
  result: ({ pressedAt }) => ({ archivedAt: pressedAt }),
  putsAway: true
}

const EFFECTS: Readonly<Record<ThreadChange["does"], Effect>> = {
  archive: leavesLists,
  delete: leavesLists,
  unarchive: { subject: isListed, result: () => ({ archivedAt: null }) },
  settle: {
    subject: (thread) => thread?.settledOverride ?? null,
    result: ({ pressedAt }) => ({
      settledOverride: "settled",
      settledAt: pressedAt,
      unsettledAt: null,
      activeOrderKey: null
    }),
    putsAway: true
  },
  unsettle: {
    subject: (thread) => thread?.settledOverride ?? null,
    result: ({ pressedAt }) => ({ settledOverride: "active", settledAt: null, unsettledAt: pressedAt })
  },
  snooze: {
    subject: (thread) => thread?.snoozedUntil ?? null,
    result: ({ pressedAt, snoozedUntil = null }) => ({ snoozedUntil, snoozedAt: pressedAt }),
    putsAway: true
  },
  unsnooze: {
    subject: (thread) => thread?.snoozedUntil ?? null,
    result: () => ({ snoozedUntil: null, snoozedAt: null })
  },
  pin: {
    subject: (thread) => thread?.pinnedAt ?? null,
    // A pinned conversation also comes back from wherever it was put away.
    result: ({ orderKey, pressedAt }, { pinOrderKey = null, settledOverride }) => ({
      pinnedAt: pressedAt,
      pinOrderKey: orderKey ?? pinOrderKey,
      settledOverride: settledOverride === "settled" ? null : settledOverride,
      snoozedUntil: null
    })
  },
  unpin: {
    subject: (thread) => Boolean(thread?.pinnedAt),
    result: () => ({ pinnedAt: null, pinOrderKey: null })
  },
  reorderPin: {
    subject: (thread) => thread?.pinOrderKey ?? null,
    result: ({ orderKey = null }) => ({ pinOrderKey: orderKey })
  },
  reorderActive: {
    subject: (thread) => thread?.activeOrderKey ?? null,
    result: ({ orderKey = null }) => ({ activeOrderKey: orderKey })
  },
  updateMetadata: {
    subject: (thread) => thread?.title ?? null,
    result: ({ title }, thread) => ({ title: title ?? thread.title })
  }
}

/** The present value of what a change changes, such as the title. */
export const subjectOf = (does: ThreadChange["does"], thread: Shell | undefined): ThreadChange["before"] =>
  EFFECTS[does].subject(thread)

/** The conversation with the change. If the computer has a new value itself, that counts, and nothing is changed. */
export const withThreadChange = <Thread extends Shell>(thread: Thread, change: ThreadChange): Thread =>
  subjectOf(change.does, thread) === change.before
    ? { ...thread, ...EFFECTS[change.does].result(change, thread) }
    : thread

/**
 * The list of a computer, or its archive, with all changes of the user, in their order. A conversation that was archived
 * or deleted leaves the list, and one that was taken back leaves the archive.
 */
export const withThreadChanges = (
  snapshot: OrchestrationShellSnapshot,
  changes: ReadonlyArray<ThreadChange>
): OrchestrationShellSnapshot => {
  const places = placesOf(snapshot.threads)
  const listed = changes.filter(({ threadId }) => places.has(threadId))
  if (listed.length === 0) return snapshot
  let { threads } = snapshot
  for (const change of listed) {
    const place = places.get(change.threadId)!
    threads = replaced(threads, place, withThreadChange(threads[place]!, change))
  }
  const stays = (thread: Shell, place: number) => isListed(thread) === isListed(snapshot.threads[place])
  return { ...snapshot, threads: threads.every(stays) ? threads : threads.filter(stays) }
}

const isAfter = (time: string | null, than: string) => time !== null && Date.parse(time) > Date.parse(than)

/**
 * Whether a change still has to be sent to the computer. `listed` is the conversation in the computer's present list. If
 * it has another value than before the change, the computer has made the change, or somebody has decided otherwise.
 */
export const isStillDue = (change: ThreadChange, listed: Shell | undefined, now: number): boolean => {
  const { before, does, pressedAt, saidAt, snoozedUntil } = change
  // An archived conversation is in no list. It can come back, and have another name.
  if (listed === undefined) return does === "unarchive" || does === "updateMetadata"
  if (subjectOf(does, listed) !== before) return false
  if (snoozedUntil !== undefined && Date.parse(snoozedUntil) <= now) return false
  // What was known at the press was said before it, whatever the clocks say.
  const hasGoneOn = listed.latestUserMessageAt !== saidAt && isAfter(listed.latestUserMessageAt, pressedAt)
  return !(EFFECTS[does].putsAway && hasGoneOn)
}
