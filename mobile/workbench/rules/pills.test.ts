import { expect, it } from "vitest"
import { dayRowRightTag, itemPill, resolveWorkbenchSyncBadge } from "./pills"
import { type Entry, eventFixture as event, itemsOf, taskFixture as task, today } from "./workbench.testing"

it.each<[string, Entry, pill: string, atTheEnd: string]>([
  ["a to-do that is late", task("2026-05-11"), "逾期 2 天 red", "逾期 2 天 red"],
  ["an event to be ticked", event("2026-05-12T09:00", "meeting"), "待核对 red", "待核对 red"],
  ["a hearing tomorrow", event("2026-05-14T09:30", "hearing"), "开庭 blue", "09:30 blue"],
  ["a deadline tomorrow", event("2026-05-14", "deadline"), "期限 orange", "明天截止 orange"],
  ["a to-do for today", task(today), "待办 gray", "今天截止 orange"],
  ["one that is done", task(today, { status: "done" }), "待办 gray", "待办 gray"],
  ["a deadline next week", event("2026-05-20", "deadline"), "期限 orange", "期限 orange"]
])("%s", (_, entry, pill, atTheEnd) => {
  const [item] = itemsOf(entry)
  expect(Object.values(itemPill(item!, today)).join(" ")).toBe(pill)
  expect(Object.values(dayRowRightTag(item!, today)).join(" ")).toBe(atTheEnd)
})

it.each([
  [2, 3, "2 台已同步 green"],
  [1, 1, "已加密同步 green"],
  [0, 1, "离线可用 orange"],
  [0, 0, "手机独立可用 green"]
])("with %d of %d computers there: %s", (onlineCount, totalCount, badge) => {
  expect(Object.values(resolveWorkbenchSyncBadge({ onlineCount, totalCount })).join(" ")).toBe(badge)
})
