import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import type { VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"
import { expect, it } from "vitest"
import {
  buildProjectPickerGroups,
  type CaseChoice,
  caseChoices,
  foundLines,
  NOTHING_LISTED,
  orderOfList
} from "./caseChoices"
import { whyNoCase } from "./whyNoCase"

const NOW = Date.parse("2026-03-10T08:00:00.000Z")

const entry = (title: string, latestActivityAt: string | null = null) => ({
  environmentId: EnvironmentId.make("office"),
  projectId: ProjectId.make(title),
  environmentLabel: "办公室",
  offline: false,
  threadCount: 1,
  title,
  folder: "",
  latestActivityAt
})

const registered = (known: Partial<VeskoraCaseListEntry>) =>
  ({ stage: { label: "审理", index: 1, total: 4 }, ...known }) as VeskoraCaseListEntry

it.each([
  ["nothing but its name", undefined, "合", "还没有会话"],
  ["its stage", registered({ causeOfAction: " " }), "合", "审理 · 还没有会话"],
  [
    "what it is about, which also gives its kind",
    registered({ causeOfAction: " 民间借贷纠纷", instanceLabel: "二审" }),
    "借",
    "民间借贷纠纷 · 二审 · 还没有会话"
  ]
])("tells a case by %s", (_, known, badge, detail) => {
  const register = new Map(known && [["office:甲乙合同", known]])
  expect(caseChoices([entry("甲乙合同")], register, NOW)).toMatchObject([{ badge, detail }])
})

it("says when something happened last in a case, and in which that was", () => {
  const times = ["2026-03-10T07:00:00.000Z", "2026-03-08T07:00:00.000Z", null]
  const entries = times.map((time, place) => entry(`${place}`, time))
  expect(caseChoices(entries, new Map(), NOW).map(({ detail }) => detail)).toEqual([
    "最近 1小时前 · 最近活跃",
    "最近 2天前",
    "还没有会话"
  ])
})

const AWAY = "家里"

/** The case "title" of the computer "label", from "label/title". Only the computer `AWAY` is offline. */
const choice = (place: string): CaseChoice => {
  const [label = "", title = ""] = place.split("/")
  return {
    environmentId: EnvironmentId.make(label),
    projectId: ProjectId.make(title),
    environmentLabel: label,
    offline: label === AWAY,
    title,
    badge: title === "对话" ? null : "案",
    detail: ""
  }
}

/** What a list shows when it has just been opened. */
const opened = (choices: ReadonlyArray<CaseChoice>, isPhoneOffline = false) =>
  buildProjectPickerGroups(choices, orderOfList(NOTHING_LISTED, choices, isPhoneOffline), isPhoneOffline)

const shown = (places: ReadonlyArray<string>, query = "") =>
  foundLines(opened(places.map(choice)), ({ title }) => title.includes(query)).map((line) =>
    line.kind === "computer" ? line.title : `${line.isDimmed ? "–" : ""}${line.choice.title}`
  )

it.each([
  ["the only computer is not named", ["办公室/借款", "办公室/离婚"], ["借款", "离婚"]],
  ["but is when it is away, and then nothing is paler", ["家里/借款"], ["家里 · 离线", "借款"]],
  [
    "those that are there come first, and what belongs to no case before its cases",
    ["家里/借款", "办公室/离婚", "书房/借款", "办公室/对话"],
    ["办公室 · 在线", "对话", "离婚", "书房 · 在线", "借款", "家里 · 离线", "–借款"]
  ]
])("%s", (_, places, expected) => {
  expect(shown(places)).toEqual(expected)
})

const asleep = (place: string): CaseChoice => ({ ...choice(place), offline: true })

it.each([
  [
    "new cases come last, and a computer that falls asleep keeps its place",
    ["办公室/借款", "书房/离婚", "办公室/对话"].map(choice),
    [choice("书房/离婚"), choice("办公室/继承"), asleep("办公室/对话"), asleep("办公室/借款")],
    ["办公室 · 离线", "对话", "借款", "继承", "书房 · 在线", "离婚"]
  ],
  [
    "a deleted case takes no others of its computer with it",
    ["办公室/借款", "书房/离婚", "办公室/继承"].map(choice),
    ["书房/离婚", "办公室/继承"].map(choice),
    ["办公室 · 在线", "继承", "书房 · 在线", "离婚"]
  ],
  [
    "the only computer gets no heading when it falls asleep",
    [choice("办公室/借款")],
    [asleep("办公室/借款")],
    ["借款"]
  ],
  [
    "and keeps its heading when it is back",
    [asleep("办公室/借款")],
    [choice("办公室/借款")],
    ["办公室 · 在线", "借款"]
  ]
])("what happens elsewhere moves no case of an open list: %s", (_, first, later, expected) => {
  const order = orderOfList(orderOfList(NOTHING_LISTED, first), later)
  const lines = foundLines(buildProjectPickerGroups(later, order), () => true)
  expect(lines.map((line) => (line.kind === "computer" ? line.title : line.choice.title))).toEqual(expected)
})

it("a computer that is being connected is not called away", () => {
  const coming = { ...choice("家里/借款"), isComing: true }
  const titlesWith = (...others: ReadonlyArray<CaseChoice>) =>
    foundLines(opened([coming, ...others]), () => true).flatMap((line) =>
      line.kind === "computer" ? [line.title] : []
    )
  expect(titlesWith()).toEqual([])
  expect(titlesWith(choice("办公室/借款"))).toEqual(["办公室 · 在线", "家里 · 正在连接…"])
})

it("without a network, no computer is called away", () => {
  const lines = foundLines(opened([choice("家里/借款")], true), () => true)
  expect(lines.map(({ kind }) => kind)).toEqual(["case"])
})

it("still says on which computer a case lies that was searched for", () => {
  expect(shown(["办公室/借款", "书房/离婚"], "离婚")).toEqual(["书房 · 在线", "离婚"])
})

const connected = {
  isLoadingConnections: false,
  hasConnections: true,
  hasLoadedShellSnapshot: true,
  hasPendingShellSnapshot: false,
  connectionState: "connected",
  connectionError: null
} as const
const unread = { hasLoadedShellSnapshot: false } as const

it.each([
  ["no computer", { hasConnections: false }, "尚未连接电脑"],
  ["a computer without cases", {}, "没有可加入的案件"],
  ["a computer that was never there", { ...unread, connectionState: "available" }, "电脑不可用"],
  ["no network", { ...unread, connectionState: "offline" }, "当前处于离线状态"],
  ["a first connection", { ...unread, connectionState: "connecting" }, "正在连接电脑"],
  ["a computer that has yet to list its cases", unread, "正在连接电脑"],
  [
    "one without cases, and one that never listed its own",
    { ...unread, connectionError: "网络不通" },
    "电脑不可用"
  ]
] as const)("says why there is no case to choose: %s", (_, change, title) => {
  const ownReason = { title: "没有可加入的案件", detail: "" }
  expect(whyNoCase({ ...connected, ...change }, ownReason).title).toBe(title)
})
