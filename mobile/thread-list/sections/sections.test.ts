import { scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { EnvironmentId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import { describe, expect, it } from "vitest"
import { idsOf, threadOf } from "../../docket/thread.testing"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import { foldShelves } from "./foldShelves"
import {
  canSnooze,
  effectiveSnoozed,
  resolveSnoozePresets,
  resolveThreadListV2SnoozeGateExpiryMs,
  resolveThreadListV2SnoozeMenuSelection,
  snoozeWakeLabel
} from "./snooze"
import { createThreadListBuilder, type ListRules } from "./threadListEntries"
import { buildThreadListV2Items, filterThreads } from "./threadSections"
import { threadWokeAt } from "./threadWokeAt"

const at = (minute: number, second = 0) => new Date(Date.UTC(2026, 2, 2, 8, minute, second)).toISOString()
const now = at(30)
const turn = (given: object) => ({ latestTurn: { turnId: "turn", state: "completed", ...given } })

it.each([
  ["at rest", {}, true],
  ["that asks for leave", { hasPendingApprovals: true }, false],
  ["that is about to answer", { latestUserMessageAt: at(29, 30) }, false],
  ["to the last moment of its grace", { latestUserMessageAt: at(28) }, false],
  ["that never began", { latestUserMessageAt: at(27, 59) }, true],
  ["that has begun", { latestUserMessageAt: at(29, 30), ...turn({ requestedAt: at(29, 30) }) }, true],
  ["that failed", { latestUserMessageAt: at(29, 30), session: { status: "error" } }, true]
])("a conversation %s can be snoozed: %s", (_, given, expected) => {
  expect(canSnooze(threadOf("a", given), { now })).toBe(expected)
})

it.each([
  ["has just been told something", {}, at(31, 30)],
  ["has been told that long ago", { latestUserMessageAt: at(27) }, null],
  ["also asks something", { hasPendingUserInput: true }, null]
])("a conversation that %s can be snoozed from %s on", (_, given, expected) => {
  const thread = threadOf("a", { latestUserMessageAt: at(29, 30), ...given })
  const opensAt = resolveThreadListV2SnoozeGateExpiryMs(thread, { now })
  expect(opensAt && new Date(opensAt).toISOString()).toBe(expected)
})

it.each([
  ["sleeps", {}, true],
  ["wakes on the minute", { snoozedUntil: now }, false],
  ["wakes to ask something", { hasPendingUserInput: true }, false],
  ["wakes when it has finished", turn({ completedAt: at(20) }), false],
  ["sleeps although it finished before", turn({ completedAt: at(5) }), true],
  ["wakes when it fails", { session: { status: "error", updatedAt: at(20) } }, false],
  ["sleeps although it failed before", { session: { status: "error", updatedAt: at(5) } }, true],
  ["does not sleep until a time that is none", { snoozedUntil: "soon" }, false]
])("a snoozed conversation %s", (_, given, expected) => {
  const snoozed = threadOf("a", { snoozedAt: at(10), snoozedUntil: at(59), ...given })
  expect(effectiveSnoozed(snoozed, { now })).toBe(expected)
})

it.each([
  ["has not woken yet", {}, null],
  ["woke on the minute", { snoozedUntil: now }, now],
  ["woke when it had finished", turn({ completedAt: at(20) }), at(20)],
  ["woke to ask something", { hasPendingUserInput: true, session: { updatedAt: at(25) } }, at(25)],
  ["woke to ask something, and has no session", { hasPendingUserInput: true }, at(10)],
  ["was never snoozed", { snoozedUntil: null, hasPendingUserInput: true }, null]
])("a snoozed conversation %s", (_, given, expected) => {
  const snoozed = threadOf("a", { snoozedAt: at(10), snoozedUntil: at(59), session: null, ...given })
  expect(threadWokeAt(snoozed, { now })).toBe(expected)
})

describe("the snooze menu", () => {
  /** A time by the clock of the phone. March 2026 begins on a Sunday. */
  const march = (day: number, hour: number, minute = 0) => new Date(2026, 2, day, hour, minute)
  const presets = (from: Date) =>
    Object.fromEntries(resolveSnoozePresets(from).map(({ id, snoozedUntil }) => [id, new Date(snoozedUntil)]))

  it.each([
    ["a Wednesday before five", march(4, 16, 59), { evening: march(4, 18), "next-week": march(9, 9) }],
    ["a Wednesday at five", march(4, 17), { evening: undefined, tomorrow: march(5, 9) }],
    ["a Sunday", march(1, 20), { tomorrow: march(2, 9), "next-week": undefined }],
    ["a Monday", march(2, 20), { "next-week": march(9, 9) }],
    ["the last day of a month", march(31, 20), { tomorrow: march(32, 9) }]
  ])("on %s", (_, from, expected) => {
    const offered = presets(from)
    expect(Object.fromEntries(Object.keys(expected).map((id) => [id, offered[id]]))).toEqual(expected)
  })

  it("counts hours from the choice, and keeps an evening that still lies ahead", () => {
    const displayedPresets = resolveSnoozePresets(march(4, 16, 50))
    const choose = (event: string, from: Date) => {
      const choice = resolveThreadListV2SnoozeMenuSelection({ event, displayedPresets, now: from })
      return choice._tag === "selected" ? new Date(choice.preset.snoozedUntil) : choice._tag
    }
    expect(choose("snooze:hour", march(4, 17, 5))).toEqual(march(4, 18, 5))
    expect(choose("snooze:evening", march(4, 17, 5))).toEqual(march(4, 18))
    expect(choose("snooze:evening", march(4, 18))).toBe("expired")
    expect(choose("settle", march(4, 18))).toBe("not-snooze")
  })

  it.each([
    [1, "1分钟后"],
    [3_600_000, "1小时后"],
    [3_659_000, "1小时后"],
    [3_661_000, "2小时后"],
    [0, "现在"]
  ])("wakes in %i ms: %s", (left, label) => {
    expect(snoozeWakeLabel(new Date(Date.parse(now) + left).toISOString(), { now })).toBe(label)
  })

  it.each([
    ["tomorrow", "1天后"],
    ["next-week", "7天后"]
  ])("counts days by the calendar, also in the early morning: %s", (id, label) => {
    const monday = march(2, 7)
    const { snoozedUntil } = resolveSnoozePresets(monday).find((each) => each.id === id)!
    expect(snoozeWakeLabel(snoozedUntil, { now: monday.toISOString() })).toBe(label)
  })
})

const office = EnvironmentId.make("office")
const settled = (name: string, minute: number) =>
  threadOf(name, { settledOverride: "settled", settledAt: at(minute) })
const snoozed = (name: string, minute: number) =>
  threadOf(name, { snoozedAt: at(1), snoozedUntil: at(minute) })

const THREADS = [
  threadOf("active"),
  settled("done", 1),
  snoozed("later", 59),
  settled("justDone", 2),
  threadOf("pinned", { pinnedAt: at(1) }),
  snoozed("soon", 40),
  threadOf("steward", { pinned: true, settledOverride: "settled", settledAt: at(1) })
]

describe("sections", () => {
  const sectionsWith = (rules: object) =>
    Object.values(buildThreadListV2Items(THREADS, { now, ...rules })).map(idsOf)

  it.each([
    ["of all cases", {}, ["pinned", "active", "soon later", "justDone done steward"]],
    ["of one case", { stewardFirst: true }, ["steward pinned", "active", "soon later", "justDone done"]],
    [
      "of a computer that knows no shelves",
      { settlementEnvironmentIds: new Set(), snoozeEnvironmentIds: new Set() },
      ["pinned", "active done justDone later soon steward", "", ""]
    ],
    [
      "with a message that still waits",
      { queuedThreadKeys: new Set(["office:done"]) },
      ["pinned", "active done", "soon later", "justDone steward"]
    ]
  ])("%s", (_, rules, expected) => {
    expect(sectionsWith(rules)).toEqual(expected)
  })

  it("leave out what was not asked for", () => {
    const threads = [
      threadOf("title", { title: "Lease 合同" }),
      threadOf("message"),
      threadOf("other@home"),
      threadOf("gone", { title: "lease", archivedAt: now })
    ]
    const found = (filter: Parameters<typeof filterThreads>[1]) => idsOf(filterThreads(threads, filter))
    expect(found({ searchQuery: " lease" })).toBe("title")
    expect(found({ searchQuery: "le", matchedThreadKeys: new Set(['["office","message"]']) })).toBe(
      "title message"
    )
    expect(found({ environmentId: office })).toBe("title message")
    expect(found({ projectRefs: [{ environmentId: office, projectId: ProjectId.make("other") }] })).toBe("")
  })
})

interface Shown {
  readonly expanded?: boolean
  readonly limit?: number
  readonly open?: string
}

describe("the list", () => {
  const rules: ListRules = { now, pendingTasks: [] }
  const keysOf = ({ entries }: ReturnType<ReturnType<typeof createThreadListBuilder>>) =>
    entries.map(({ key }) => key.split(":").at(-1)).join(" ")

  it("has what was not sent above what rests and what is done", () => {
    const task = { kind: "draft", key: "draft-task:new" } as PendingNewTask
    const list = createThreadListBuilder()(THREADS, { ...rules, pendingTasks: [task] })
    expect(keysOf(list)).toBe(
      "pinned active new v2-snoozed-shelf soon later v2-settled-shelf justDone done steward"
    )
    expect(list.nextSnoozeWakeAt).toBe(at(40))
  })

  it("keeps every line but that of the agent that writes", () => {
    const build = createThreadListBuilder()
    const before = build(THREADS, rules).entries
    const after = build(THREADS.with(0, { ...THREADS[0]!, updatedAt: now }), rules).entries
    expect(after.map((entry, place) => entry === before[place])).toEqual(
      before.map(({ key }) => !key.endsWith(":active"))
    )
  })

  it.each([
    ["is pinned", 0, { pinnedAt: now }],
    ["gets another place", 0, { activeOrderKey: "n" }],
    ["is settled", 0, { settledOverride: "settled", settledAt: now }],
    ["is taken up again", 1, { settledOverride: null, settledAt: null, unsettledAt: now }],
    ["wakes to ask something", 2, { hasPendingUserInput: true }]
  ])("stands as if made anew after a conversation %s", (_, place, change) => {
    const build = createThreadListBuilder()
    build([...THREADS, threadOf("last")], rules)
    const changed = [...THREADS, threadOf("last")].with(place, { ...THREADS[place]!, ...change } as never)
    expect(build(changed, rules)).toEqual(createThreadListBuilder()(changed, rules))
  })
})

it.each([
  ["both folded", {}, "active snoozed: settled:", 0],
  ["the open conversation on each", { open: "later" }, "active snoozed: later settled:", 0],
  ["the open conversation on each", { open: "3" }, "active snoozed: settled: 3", 0],
  ["the first page", { expanded: true }, "active snoozed: soon later settled: 1 2", 2],
  [
    "the open conversation below its page",
    { expanded: true, open: "4" },
    "active snoozed: soon later settled: 1 2 4",
    1
  ],
  ["the next page", { expanded: true, limit: 27 }, "active snoozed: soon later settled: 1 2 3 4", 0]
])("shelves show %s: %o", (_, { expanded = false, limit = 2, open }: Shown, expected, hidden) => {
  const done = [1, 2, 3, 4].map((place) => settled(`${place}`, 20 - place))
  const threads = [threadOf("active"), snoozed("soon", 40), snoozed("later", 59), ...done]
  const { entries, hiddenSettledCount } = foldShelves(
    createThreadListBuilder()(threads, { now, pendingTasks: [] }).entries,
    {
      snoozedShelfExpanded: expanded,
      settledShelfExpanded: expanded,
      settledLimit: limit,
      selectedThreadKey: open === undefined ? null : scopedThreadKey(office, ThreadId.make(open))
    }
  )
  const names = entries.map((entry) =>
    entry.type === "v2-thread" ? entry.item.thread.id : `${entry.key.split("-")[1]}:`
  )
  expect([names.join(" "), hiddenSettledCount]).toEqual([expected, hidden])
})
