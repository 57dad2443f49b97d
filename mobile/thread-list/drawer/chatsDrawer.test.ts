import type { ScopedThreadShell } from "@quarnix/client-runtime/state/scopedRecords"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { textFinder } from "@quarnix/shared/textFinder"
import { expect, it } from "vitest"
import { buildActiveGroups, chatsDrawerWidth, formatRecentThreadTime, groupRecentByDay } from "./chatsDrawer"

const environmentId = EnvironmentId.make("office")

const thread = (title: string, day: number, more: object = {}) =>
  ({
    environmentId,
    projectId: "loan",
    title,
    archivedAt: null,
    latestUserMessageAt: `2026-03-0${day}T08:00:00.000Z`,
    ...more
  }) as ScopedThreadShell

const entry = (projectId: string) => ({
  environmentId,
  projectId: ProjectId.make(projectId),
  title: projectId,
  threadCount: 1,
  folder: "",
  latestActivityAt: null
})

const THREADS = [
  thread("利息", 1),
  thread("付款", 1, { hasPendingApprovals: true }),
  thread("证据 A", 4),
  thread("管辖", 2),
  thread("诉状", 3),
  thread("已归档", 5, { archivedAt: "2026-03-05" }),
  thread("离婚", 5, { projectId: "family" })
]

it.each([
  [
    "three of a case at first, and what waits for the user",
    "",
    [],
    ["loan 证据 A 诉状 管辖 付款 +1", "family 离婚"]
  ],
  ["all once they are asked for", " ", ["office:loan"], ["loan 证据 A 诉状 管辖 利息 付款", "family 离婚"]],
  ["whatever a search finds", "a", [], ["loan 证据 A"]]
])("shows %s", (_, query, expanded, expected) => {
  const groups = buildActiveGroups({
    entries: [entry("loan"), entry("empty"), entry("family")],
    threads: THREADS,
    isFound: ({ title }) => textFinder(query)(title),
    isSearched: query.trim() !== "",
    expandedKeys: new Set(expanded)
  })
  const lines = groups.map(({ entry: { title }, hiddenCount, visible }) =>
    [title, ...visible.map((found) => found.title), ...(hiddenCount > 0 ? [`+${hiddenCount}`] : [])].join(" ")
  )
  expect(lines).toEqual(expected)
})

it("goes by the calendar day, not by 24 hours", () => {
  const at = (day: number, hour: number, minute = 0) => new Date(2026, 2, day, hour, minute).toISOString()
  const now = Date.parse(at(5, 0, 10))
  const times = [at(5, 0, 5), at(4, 23, 55), at(3, 23, 59), "2025-12-31T12:00:00", at(6, 1), "?"]
  const days = groupRecentByDay(times, (time) => time, now)
  expect(days.map(({ items, label }) => [label, items.length])).toEqual([
    ["今天", 2],
    ["昨天", 1],
    ["更早", 3]
  ])
  expect(times.map((time) => formatRecentThreadTime(time, now))).toEqual([
    "5分钟前",
    "昨天",
    "3/3",
    "2025/12/31",
    "刚刚",
    "刚刚"
  ])
})

it("leaves some of the window free", () => {
  expect([
    chatsDrawerWidth(380),
    chatsDrawerWidth(500),
    chatsDrawerWidth(900, 24),
    chatsDrawerWidth(40)
  ]).toEqual([324, 340, 364, 0])
})
