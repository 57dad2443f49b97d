import { changedPlaces } from "@quarnix/client-runtime/state/places"
import { arrayElementsEqual } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { rowId } from "../order/threadMoves"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import { snoozeWakeLabel } from "./snooze"
import { buildThreadListV2Items, type ShelfRules, type ThreadListV2Item } from "./threadSections"

/** A line of the list. */
export type ThreadListV2ListItem =
  | {
      readonly type: "v2-thread"
      readonly key: string
      readonly item: ThreadListV2Item
      /** How long the conversation still sleeps. */
      readonly snoozeWakeLabelText?: string
    }
  | {
      readonly type: "v2-pending"
      readonly key: string
      readonly pendingTask: PendingNewTask
      readonly showPendingDivider: boolean
    }
  | {
      readonly type: "v2-snoozed-shelf" | "v2-settled-shelf"
      readonly key: string
      readonly count: number
    }

export interface ListRules extends ShelfRules {
  readonly stewardFirst?: boolean | undefined
  readonly pendingTasks: ReadonlyArray<PendingNewTask>
}

interface ThreadList {
  readonly entries: ReadonlyArray<ThreadListV2ListItem>
  /** When the next conversation comes back by itself. */
  readonly nextSnoozeWakeAt: string | null
}

const rowsOf = (
  threads: ReadonlyArray<ScopedThreadShell>,
  {
    now,
    pinned = false,
    snoozed = false,
    variant
  }: Partial<ThreadListV2Item> & { readonly now: string } & Pick<ThreadListV2Item, "variant">
): ReadonlyArray<ThreadListV2ListItem> =>
  threads.map((thread) => ({
    type: "v2-thread",
    // On a shelf the conversation has another key, so that its new row shows nothing of how the old one slid out.
    key: `v2-thread:${variant}:${rowId(thread)}`,
    item: { thread, variant, snoozed, pinned },
    ...(snoozed &&
      thread.snoozedUntil && { snoozeWakeLabelText: snoozeWakeLabel(thread.snoozedUntil, { now }) })
  }))

const shelf = (
  type: "v2-snoozed-shelf" | "v2-settled-shelf",
  rows: ReadonlyArray<ThreadListV2ListItem>
): ReadonlyArray<ThreadListV2ListItem> =>
  rows.length === 0 ? [] : [{ type, key: type, count: rows.length }, ...rows]

/** Pinned and active conversations, unsent tasks, then what is snoozed and what is settled. */
const buildThreadListV2ListItems = (
  threads: ReadonlyArray<ScopedThreadShell>,
  rules: ListRules
): ThreadList => {
  const { now, pendingTasks } = rules
  const { active, pinned, settled, snoozed } = buildThreadListV2Items(threads, rules)
  return {
    entries: [
      ...rowsOf(pinned, { variant: "card", pinned: true, now }),
      ...rowsOf(active, { variant: "card", now }),
      ...pendingTasks.map((pendingTask, place): ThreadListV2ListItem => ({
        type: "v2-pending",
        key: `v2-${pendingTask.key}`,
        pendingTask,
        showPendingDivider: place === 0
      })),
      ...shelf("v2-snoozed-shelf", rowsOf(snoozed, { variant: "slim", snoozed: true, now })),
      ...shelf("v2-settled-shelf", rowsOf(settled, { variant: "slim", now }))
    ],
    nextSnoozeWakeAt: snoozed[0]?.snoozedUntil ?? null
  }
}

const PLACE = [
  "id",
  "environmentId",
  "createdAt",
  "pinned",
  "pinnedAt",
  "pinOrderKey",
  "activeOrderKey",
  "settledOverride",
  "unsettledAt",
  "snoozedUntil"
] as const

/** Whether the conversation keeps its place in the list. Other changes, such as a new title, do not move it. */
const standsLike = (before: ScopedThreadShell, after: ScopedThreadShell) =>
  before.settledOverride !== "settled" &&
  !before.snoozedUntil &&
  PLACE.every((field) => before[field] === after[field])

const sameRules = ({ pendingTasks, ...a }: ListRules, { pendingTasks: tasks, ...b }: ListRules) =>
  arrayElementsEqual(pendingTasks, tasks) &&
  [...new Set([...Object.keys(a), ...Object.keys(b)] as ReadonlyArray<keyof typeof a>)].every(
    (name) => a[name] === b[name]
  )

const sameEntry = (a: ThreadListV2ListItem | undefined, b: ThreadListV2ListItem) => {
  if (a?.type !== b.type) return false
  switch (b.type) {
    case "v2-thread": {
      const before = a as typeof b
      return (
        before.snoozeWakeLabelText === b.snoozeWakeLabelText &&
        (["thread", "variant", "snoozed", "pinned"] as const).every(
          (name) => before.item[name] === b.item[name]
        )
      )
    }
    case "v2-pending":
      return (
        (a as typeof b).pendingTask === b.pendingTask &&
        (a as typeof b).showPendingDivider === b.showPendingDivider
      )
    default:
      return (a as typeof b).count === b.count
  }
}

/**
 * Builds one list again and again. Unchanged lines stay the same objects. Nothing is sorted while an agent writes:
 * that changes its conversation many times a minute, but not its place.
 */
export const createThreadListBuilder = () => {
  let last:
    | (ThreadList & { readonly threads: ReadonlyArray<ScopedThreadShell>; readonly rules: ListRules })
    | undefined

  const inPlace = (threads: ReadonlyArray<ScopedThreadShell>, rules: ListRules): ThreadList | undefined => {
    if (last === undefined || threads.length !== last.threads.length || !sameRules(last.rules, rules)) return
    const before = last.threads
    const changed = changedPlaces(before, threads)
    if (changed.length === 0) return last
    if (!changed.every((place) => standsLike(before[place]!, threads[place]!))) return
    const newer = new Map(changed.map((place) => [before[place], threads[place]!]))
    return {
      ...last,
      entries: last.entries.map((entry) => {
        const thread = entry.type === "v2-thread" ? newer.get(entry.item.thread) : undefined
        return entry.type === "v2-thread" && thread ? { ...entry, item: { ...entry.item, thread } } : entry
      })
    }
  }

  const rebuilt = (threads: ReadonlyArray<ScopedThreadShell>, rules: ListRules): ThreadList => {
    const list = buildThreadListV2ListItems(threads, rules)
    const known = new Map(last?.entries.map((entry) => [entry.key, entry]))
    return {
      ...list,
      entries: list.entries.map((entry) => {
        const before = known.get(entry.key)
        return before !== undefined && sameEntry(before, entry) ? before : entry
      })
    }
  }

  return (threads: ReadonlyArray<ScopedThreadShell>, rules: ListRules): ThreadList => {
    const { entries, nextSnoozeWakeAt } = inPlace(threads, rules) ?? rebuilt(threads, rules)
    last = { threads, rules, entries, nextSnoozeWakeAt }
    return last
  }
}
