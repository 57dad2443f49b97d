import type { CalendarDate } from "../../theme/time/calendarDate"
import { clockLabel } from "../../theme/time/clockLabel"
import { isItemOverdue, itemTone, workbenchDueLabel, type WorkbenchTone } from "./tones"
import type { WorkbenchItem } from "./workbenchItems"

// Short coloured labels: what kind an item is, or why it is urgent.

interface WorkbenchPill {
  readonly text: string
  readonly tone: WorkbenchTone
}

export const itemPill = (item: WorkbenchItem, today: CalendarDate): WorkbenchPill => {
  const { tag } = item
  // An event that waits for a tick is not late: it has taken place.
  const isLate = isItemOverdue(item, today) && tag !== "待核对"
  return { text: isLate ? workbenchDueLabel(item, today)!.text : tag, tone: itemTone(item, today) }
}

/** The label at the end of a row: the time of an event, or when an item is due. */
export const dayRowRightTag = (item: WorkbenchItem, today: CalendarDate): WorkbenchPill => {
  const { completed, startTime } = item
  if (isItemOverdue(item, today)) return itemPill(item, today)
  if (startTime !== null) return { text: clockLabel(startTime), tone: itemTone(item, today) }
  const due = completed ? undefined : workbenchDueLabel(item, today)?.text
  return due === "今天" || due === "明天" ? { text: `${due}截止`, tone: "orange" } : itemPill(item, today)
}

/** How up to date the dates are, by how many of the computers are there. */
export const resolveWorkbenchSyncBadge = ({
  onlineCount,
  totalCount
}: {
  readonly onlineCount: number
  readonly totalCount: number
}): { readonly label: string; readonly dotTone: "green" | "orange" } => {
  if (onlineCount > 0) {
    return { label: onlineCount > 1 ? `${onlineCount} 台已同步` : "已加密同步", dotTone: "green" }
  }
  return totalCount > 0
    ? { label: "离线可用", dotTone: "orange" }
    : { label: "手机独立可用", dotTone: "green" }
}
