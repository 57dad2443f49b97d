import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import {
  type OrderedSection,
  rowId,
  type ThreadMove,
  type ThreadMovePlanner,
  type ThreadSection
} from "../order/threadMoves"
import type { ThreadListV2Sections } from "../sections/threadSections"

// Rows have fixed heights: where a finger is over them is known without asking the screen.

const HEADER_HEIGHT = 48
const ROW_HEIGHT = 56

export const SECTION_LABELS: Readonly<Record<ThreadSection, string>> = {
  pinned: "已置顶",
  active: "进行中",
  snoozed: "已暂停",
  settled: "已收起"
}

export interface ArrangementRow {
  readonly key: string
  readonly section: ThreadSection
  /** Null for the header of a section. */
  readonly thread: ScopedThreadShell | null
  readonly offset: number
  readonly height: number
}

export const layArrangement = (
  sections: ThreadListV2Sections,
  expanded: ReadonlySet<ThreadSection>,
  /** How much larger letters are than usual. A row has to hold two lines. */
  textScale = 1
): ReadonlyArray<ArrangementRow> => {
  const rows: Array<ArrangementRow> = []
  let offset = 0
  const add = (key: string, section: ThreadSection, thread: ScopedThreadShell | null) => {
    const height = Math.round((thread === null ? HEADER_HEIGHT : ROW_HEIGHT) * Math.max(1, textScale))
    rows.push({ key, section, thread, offset, height })
    offset += height
  }
  for (const section of ["pinned", "active", "snoozed", "settled"] as const) {
    const threads = sections[section]
    if (section === "snoozed" && threads.length === 0) continue
    add(section, section, null)
    const isOpen = section === "pinned" || section === "active" || expanded.has(section)
    if (isOpen) for (const thread of threads) add(rowId(thread), section, thread)
  }
  return rows
}

/** Changes with the rows and their order keys, because a drag would then end elsewhere. A new title does not change it. */
export const arrangementVersion = (rows: ReadonlyArray<ArrangementRow>): string =>
  rows.map(({ key, thread }) => `${key} ${thread?.pinOrderKey} ${thread?.activeOrderKey}`).join("\n")

export type DropTarget = Exclude<ThreadMove, string> & { readonly section: ThreadSection }

/** Where a conversation goes if it is dropped at this height of the whole list. Null if it can't go there. */
export const dropTargetAt = ({
  canSettle,
  id,
  planners,
  position,
  rows,
  source
}: {
  readonly rows: ReadonlyArray<ArrangementRow>
  readonly position: number
  readonly id: string
  readonly source: ThreadSection
  readonly canSettle: boolean
  readonly planners: Readonly<Record<OrderedSection, ThreadMovePlanner>>
}): DropTarget | null => {
  const row = rows.find(({ height, offset }) => offset + height > position) ?? rows.at(-1)
  if (row === undefined || row.section === "snoozed") return null
  if (row.section === "settled") {
    const target = { section: "settled", targetId: null, placement: "before" } as const
    return source !== "settled" && canSettle ? target : null
  }
  const isBelowMiddle = row.thread !== null && position >= row.offset + row.height / 2
  const target: DropTarget = {
    section: row.section,
    targetId: row.thread && row.key,
    placement: isBelowMiddle ? "after" : "before"
  }
  return planners[row.section](id, target) === null ? null : target
}

/** Where the gap opens for the dragged row. */
export const gapPosition = (
  rows: ReadonlyArray<ArrangementRow>,
  dragged: ArrangementRow,
  target: DropTarget | null
): number => {
  const row = target && rows.find(({ key }) => key === (target.targetId ?? target.section))
  if (!row || !target) return dragged.offset
  return target.targetId !== null && target.placement === "before" ? row.offset : row.offset + row.height
}

/** How far a row makes way: down for one that comes from below, up for one that comes from above. */
export const threadDragGapOffset = (
  position: number,
  origin: number,
  gap: number,
  target: number
): number => {
  if (position === origin) return 0
  if (target <= origin) return position >= target && position < origin ? gap : 0
  return position > origin && position < target ? -gap : 0
}

const EDGE = 48

/** The part of the full speed at which the list scrolls under a finger near its edge; below zero upwards. */
export const scrollSpeed = (y: number, height: number): number => {
  if (y < EDGE) return -Math.min(1, (EDGE - y) / EDGE)
  if (y > height - EDGE) return Math.min(1, (y - height + EDGE) / EDGE)
  return 0
}
