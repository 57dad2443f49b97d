import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import type { KeyUpdate } from "./orderKeys"
import { type OrderedSection, orderKeyOf, rowId, type ThreadMove, threadOrderAfterMove } from "./threadMoves"

interface RowOrder {
  readonly key: string | null
  /** Another one means that the row has left its section and come back. */
  readonly anchor: string
}

/** An order that the user has made and the computers do not know yet. */
export interface PendingThreadOrder {
  readonly section: OrderedSection
  readonly orderedIds: ReadonlyArray<string>
  /** Every row of the section as it was when the move began. */
  readonly before: ReadonlyMap<string, RowOrder>
  readonly assignments: ReadonlyMap<string, string>
  /** Rows whose new key their computer already reports. */
  readonly confirmed: ReadonlySet<string>
  readonly commandsComplete: boolean
}

const rowOrder = (thread: ScopedThreadShell, section: OrderedSection): RowOrder => ({
  key: orderKeyOf(thread, section),
  anchor: section === "pinned" ? (thread.pinnedAt ?? "") : (thread.unsettledAt ?? thread.createdAt)
})

export const createPendingThreadOrder = ({
  assignments,
  direction,
  movedId,
  ordered,
  section
}: {
  readonly section: OrderedSection
  readonly ordered: ReadonlyArray<ScopedThreadShell>
  readonly movedId: string
  readonly direction: ThreadMove
  readonly assignments: ReadonlyArray<KeyUpdate>
}): PendingThreadOrder => {
  const orderedIds = threadOrderAfterMove(ordered.map(rowId), movedId, direction)
  if (orderedIds === null) throw new Error("Cannot begin an invalid thread move")
  return {
    section,
    orderedIds,
    before: new Map(ordered.map((thread) => [rowId(thread), rowOrder(thread, section)])),
    assignments: new Map(assignments.map(({ id, orderKey }) => [id, orderKey])),
    confirmed: new Set(),
    commandsComplete: false
  }
}

/**
 * Compares the order with what the computers report of the section. Null once they show the same, and for whatever the
 * move does not explain: their own order counts then.
 */
export const reconcilePendingThreadOrder = (
  order: PendingThreadOrder,
  rows: ReadonlyArray<ScopedThreadShell>
): PendingThreadOrder | null => {
  if (rows.length !== order.before.size) return null
  const confirmed = new Set(order.confirmed)
  for (const thread of rows) {
    const id = rowId(thread)
    const before = order.before.get(id)
    const now = rowOrder(thread, order.section)
    if (before === undefined || before.anchor !== now.anchor) return null
    if (now.key !== null && order.assignments.get(id) === now.key) confirmed.add(id)
    else if (now.key !== before.key || confirmed.has(id)) return null
  }
  if (order.commandsComplete && confirmed.size === order.assignments.size) return null
  return confirmed.size === order.confirmed.size ? order : { ...order, confirmed }
}

export const applyPendingThreadOrder = (
  threads: ReadonlyArray<ScopedThreadShell>,
  section: OrderedSection,
  order: PendingThreadOrder | null
): ReadonlyArray<ScopedThreadShell> => {
  if (order?.section !== section) return threads
  const places = new Map(order.orderedIds.map((id, place) => [id, place]))
  const placeOf = (thread: ScopedThreadShell) => places.get(rowId(thread)) ?? places.size
  return threads.toSorted((a, b) => placeOf(a) - placeOf(b))
}
