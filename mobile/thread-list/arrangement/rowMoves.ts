import type { ThreadCapability } from "../actions/threadCapabilities"
import {
  canEnterSection,
  type OrderedSection,
  threadDragAction,
  type ThreadMove,
  type ThreadMovePlanner
} from "../order/threadMoves"
import type { ThreadRow } from "./useRowDrag"

export interface RowMove {
  readonly name: string
  readonly label: string
  readonly move: ThreadMove
}

interface Possibilities {
  readonly planners: Readonly<Record<OrderedSection, ThreadMovePlanner>>
  /** What the computer of the row lets its phone do. */
  readonly can: (capability: ThreadCapability) => boolean
  readonly now: string
}

/** The moves that a drag of a row can make, for screen readers and the keyboard. */
export const rowMoves = (
  { key, section, thread }: Pick<ThreadRow, "key" | "section" | "thread">,
  { can, now, planners }: Possibilities
): ReadonlyArray<RowMove> => {
  const toSections = (["pinned", "active", "settled"] as const).flatMap((target) => {
    const label = threadDragAction(section, target)
    if (target === section || label === null) return []
    const move = { section: target, targetId: null, placement: "before" } as const
    const isPossible =
      target === "settled"
        ? can("threadSettlement")
        : canEnterSection(thread, target, now, can) && planners[target](key, move) !== null
    return isPossible ? [{ name: target, label, move }] : []
  })
  if (section !== "pinned" && section !== "active") return toSections
  const within = [
    { name: "decrement", label: "上移", move: "up" },
    { name: "increment", label: "下移", move: "down" }
  ] as const
  return [...toSections, ...within.filter(({ move }) => planners[section](key, move) !== null)]
}
