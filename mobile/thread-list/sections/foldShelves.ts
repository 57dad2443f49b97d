import type { ScopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { rowId } from "../order/threadMoves"
import type { ThreadListV2ListItem } from "./threadListEntries"

/** How many settled conversations are shown at first, and how many more with each press. */
export const THREAD_LIST_V2_SETTLED_INITIAL_COUNT = 10
export const THREAD_LIST_V2_SETTLED_PAGE_COUNT = 25

export interface ShelfFolding {
  readonly snoozedShelfExpanded: boolean
  readonly settledShelfExpanded: boolean
  readonly settledLimit: number
  /** The conversation that is open beside the list: it stays, whatever is folded away. */
  readonly selectedThreadKey: ScopedThreadKey | null
}

/** What is left of a list with its shelves folded, and how many settled conversations the next pages hold. */
export const foldShelves = (
  entries: ReadonlyArray<ThreadListV2ListItem>,
  { selectedThreadKey, settledLimit, settledShelfExpanded, snoozedShelfExpanded }: ShelfFolding
): { readonly entries: ReadonlyArray<ThreadListV2ListItem>; readonly hiddenSettledCount: number } => {
  let settledCount = 0
  let hiddenSettledCount = 0
  const shown = entries.filter((entry) => {
    if (entry.type !== "v2-thread" || entry.item.variant === "card") return true
    const isSelected = rowId(entry.item.thread) === selectedThreadKey
    if (entry.item.snoozed) return isSelected || snoozedShelfExpanded
    settledCount++
    if (isSelected) return true
    if (!settledShelfExpanded) return false
    const isOnPage = settledCount <= settledLimit
    if (!isOnPage) hiddenSettledCount++
    return isOnPage
  })
  return { entries: shown, hiddenSettledCount }
}
