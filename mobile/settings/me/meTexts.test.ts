import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { describe, expect, it } from "vitest"
import { parseAutoSettleDaysDraft } from "./autoSettleDays"
import { pickCurrentComputerId } from "./currentComputer"
import { maskPhoneNumber } from "./maskPhoneNumber"
import {
  QUICK_SYNC_UNPAIRED_COPY,
  quickSyncFeedback,
  type QuickSyncComputerStatus,
  summarizeQuickSyncIssues
} from "./quickSyncTexts"
import { formatComputerSyncSubtitle, formatSyncTimeLabel } from "./syncTime"

const NOW = new Date(2026, 2, 10, 0, 5).getTime()
const MINUTE = 60_000

describe("the time of the last sync", () => {
  it.each([
    ["just under a minute ago", NOW - MINUTE + 1, "刚刚"],
    ["a minute ago", NOW - MINUTE, "00:04"],
    ["before midnight", new Date(2026, 2, 9, 23, 50).getTime(), "昨天 23:50"],
    ["two days ago", new Date(2026, 2, 8, 23, 50).toISOString(), "3月8日 23:50"],
    ["since the screen's clock last ticked", NOW + MINUTE - 1, "刚刚"],
    ["a clock that is ahead", NOW + 5 * MINUTE, "00:10"],
    ["tomorrow", new Date(2026, 2, 11, 9, 0).getTime(), "3月11日 09:00"],
    ["never", null, null],
    ["no time at all", "gestern", null],
    ["the epoch", 0, null]
  ])("%s", (_, time, label) => {
    expect(formatSyncTimeLabel(time, NOW)).toBe(label)
  })

  it("stands behind how the computer is, unless that is about to change", () => {
    const subtitle = (
      connectionState: "connected" | "reconnecting" | "error" | "available" | "offline",
      minutes?: number,
      news: { readonly connectionError?: string; readonly isTakenOver?: boolean } = {}
    ) =>
      formatComputerSyncSubtitle({
        ...news,
        connectionState,
        lastSyncAt: minutes === undefined ? null : NOW - minutes * MINUTE,
        nowMs: NOW
      })
    expect([
      subtitle("connected", 0),
      subtitle("error", 2),
      subtitle("available"),
      subtitle("offline"),
      subtitle("reconnecting", 2),
      subtitle("reconnecting", 2, { connectionError: "电脑没有及时响应" }),
      subtitle("error", 2, { isTakenOver: true })
    ]).toEqual([
      "在线 · 刚刚同步",
      "连接异常 · 00:03 同步",
      "离线",
      "等待网络",
      "正在连接…",
      "离线 · 00:03 同步",
      "正在被另一部手机使用 · 00:03 同步"
    ])
  })
})

const [unpaired, overdue, synced] = (["unpaired", "overdue", "synced"] as const).map((kind) => ({
  kind
})) as [QuickSyncComputerStatus, QuickSyncComputerStatus, QuickSyncComputerStatus]
const pending = (count: number) => ({ kind: "pending", count }) as const
const abandoned = (count: number) => ({ kind: "abandoned", count }) as const

it.each([
  ["adds up what waits", [pending(2), pending(3)], "5 条待送达", "还有 5 条待送达"],
  ["begins with what is lost", [overdue, abandoned(1), abandoned(4)], "有 5 条无法同步", "有 1 条无法同步"],
  ["speaks of no computer that cannot take part", [unpaired, synced], null, "已同步"],
  ["says why none can", [unpaired, unpaired], QUICK_SYNC_UNPAIRED_COPY, "没有可同步的电脑"]
])("the sync of quick questions %s", (_, statuses, subtitle, feedback) => {
  expect(summarizeQuickSyncIssues(statuses)).toBe(subtitle)
  expect(quickSyncFeedback(statuses)).toBe(feedback)
})

it("does not call a sync done whose outcome is unknown", () => {
  expect(quickSyncFeedback(null)).not.toContain("已同步")
})

it.each([
  ["13900001111", "139 **** 1111"],
  [" +86-139 0000 1111", "139 **** 1111"],
  ["139****1111", "139 **** 1111"],
  ["010-6000-11112", "010 **** 1112"],
  ["12345", "12345"],
  [undefined, ""]
])("shows %s without its middle", (phone, shown) => {
  expect(maskPhoneNumber(phone)).toBe(shown)
})

it("takes whole days within the bounds", () => {
  const typed = [" 30 ", "07", "1", "90", "0", "91", "3.5", "-3", "", "三十", "３", "1e1"]
  expect(typed.map((text) => parseAutoSettleDaysDraft(text, 1, 90))).toEqual([
    30,
    7,
    1,
    90,
    ...Array<null>(8).fill(null)
  ])
})

it("turns to the computer chosen last, then to the one that conversations go to, then to one that answers", () => {
  const [a, b, c] = ["a", "b", "c"].map((id) => EnvironmentId.make(id)) as [
    EnvironmentId,
    EnvironmentId,
    EnvironmentId
  ]
  const pick = (preferredEnvironmentId?: string, homeTargetEnvironmentId?: string, onlineIds = [c]) =>
    pickCurrentComputerId({
      connectedIds: [a, b, c],
      onlineIds,
      preferredEnvironmentId,
      homeTargetEnvironmentId
    })
  expect([
    pick("b", "a"),
    pick("removed", "b"),
    pick("removed", "removed"),
    pick(undefined, undefined, [])
  ]).toEqual([b, b, c, a])
})
