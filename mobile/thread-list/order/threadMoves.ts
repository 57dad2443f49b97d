import { type ScopedThreadKey, scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import type { ThreadCapability } from "../actions/threadCapabilities"
import { effectiveSnoozed } from "../sections/snooze"
import { type KeysById, type KeyUpdate, planPinnedReorder } from "./orderKeys"

/** The sections in which the user can change the order. */
export type OrderedSection = "pinned" | "active"
export type ThreadSection = OrderedSection | "snoozed" | "settled"

/** One place up or down, or before or after another row. If `targetId` is null: to the start or the end of the section. */
export type ThreadMove =
  | "up"
  | "down"
  | {
      readonly section?: ThreadSection
      readonly targetId: string | null
      readonly placement: "before" | "after"
    }

export const rowId = ({ environmentId, id }: ScopedThreadShell): ScopedThreadKey =>
  scopedThreadKey(environmentId, id)

const orderKeyOf = (thread: ScopedThreadShell, section: OrderedSection): string | null =>
  (section === "pinned" ? thread.pinOrderKey : thread.activeOrderKey) ?? null

const newPlace = (
  ids: ReadonlyArray<string>,
  from: number,
  others: ReadonlyArray<string>,
  move: ThreadMove
) => {
  if (move === "up" || move === "down") {
    const to = move === "up" ? from - 1 : from + 1
    return from === -1 || to < 0 || to >= ids.length ? null : to
  }
  if (move.section === "settled" || (from === -1 && move.section === undefined)) return null
  if (move.targetId === null) {
    if (move.section === undefined) return null
    return move.placement === "before" ? 0 : others.length
  }
  const target = others.indexOf(move.targetId)
  if (target === -1) return null
  return move.placement === "after" ? target + 1 : target
}

/** The rows in their new order; null where the move leads nowhere. A row of another section may come in. */
export const threadOrderAfterMove = (
  ids: ReadonlyArray<string>,
  movedId: string,
  move: ThreadMove
): ReadonlyArray<string> | null => {
  const from = ids.indexOf(movedId)
  const others = ids.filter((id) => id !== movedId)
  const to = newPlace(ids, from, others, move)
  return to === null || to === from ? null : others.toSpliced(to, 0, movedId)
}

export type ThreadMovePlanner = (movedId: string, move: ThreadMove) => ReadonlyArray<KeyUpdate> | null

/**
 * Answers which keys a move changes, and null where it cannot be made: also where it would need another key for a row of
 * a computer that keeps no order.
 */
export const createThreadMovePlanner = ({
  allThreads,
  ordered,
  reorderableEnvironmentIds,
  section
}: {
  /** The section as it is shown. */
  readonly ordered: ReadonlyArray<ScopedThreadShell>
  /** All conversations, also those outside the section: their keys are not given out again. */
  readonly allThreads: ReadonlyArray<ScopedThreadShell>
  readonly section: OrderedSection
  readonly reorderableEnvironmentIds: ReadonlySet<EnvironmentId>
}): ThreadMovePlanner => {
  const ids = ordered.map(rowId)
  const keysById: KeysById = new Map(allThreads.map((thread) => [rowId(thread), orderKeyOf(thread, section)]))
  const reorderable = new Set<string>(
    allThreads.filter(({ environmentId }) => reorderableEnvironmentIds.has(environmentId)).map(rowId)
  )
  return (movedId, move) => {
    if (!reorderable.has(movedId)) return null
    const orderedIds = threadOrderAfterMove(ids, movedId, move)
    if (orderedIds === null) return null
    const updates = planPinnedReorder({ orderedIds, keysById, movedId })
    return updates.length > 0 && updates.every(({ id }) => reorderable.has(id)) ? updates : null
  }
}

/** What has to end before a conversation can stand in another section. */
export const threadDropLifecycle = (thread: ScopedThreadShell, target: ThreadSection, now: string) => {
  const comesToPins = target === "pinned"
  return {
    pin: comesToPins,
    unpin: !comesToPins && Boolean(thread.pinnedAt),
    unsettle: !comesToPins && thread.settledOverride === "settled",
    unsnooze: !comesToPins && effectiveSnoozed(thread, { now })
  }
}

/** Whether the computer of a conversation can end what keeps it out of a section. */
export const canEnterSection = (
  thread: ScopedThreadShell,
  section: OrderedSection,
  now: string,
  can: (capability: ThreadCapability) => boolean
): boolean => {
  const { pin, unpin, unsettle, unsnooze } = threadDropLifecycle(thread, section, now)
  return (
    (!(pin || unpin) || can("threadPinning")) &&
    (!unsettle || can("threadSettlement")) &&
    (!unsnooze || can("threadSnooze"))
  )
}

/** The name of what a drop in the target section does, such as 置顶. Null where the row cannot be dropped. */
export const threadDragAction = (source: ThreadSection, target: ThreadSection): string | null => {
  if (target === "snoozed") return null
  if (target === "settled") return source === "settled" ? null : "收起"
  if (source === target) return "调整顺序"
  if (target === "pinned") return "置顶"
  return { pinned: "取消置顶", settled: "取消收起", snoozed: "取消暂停", active: null }[source]
}
