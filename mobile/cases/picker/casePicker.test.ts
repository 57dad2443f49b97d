import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import type { VeskoraCaseListEntry } from "@quarnix/contracts/product/caseMethods"
import { expect, it } from "vitest"
import {
  buildProjectPickerGroups,
  type CaseChoice,
  caseChoices,
  foundLines,
  placesInList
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

/** Away is whatever lies at home. */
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

/** What a list shows that has just been opened. */
const opened = (choices: ReadonlyArray<CaseChoice>, isPhoneOffline = false) =>
  buildProjectPickerGroups(choices, placesInList(new Map(), choices), isPhoneOffline)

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

it("what happens elsewhere moves no case of an open list: new ones come last, and nobody's computer changes places", () => {
  const first = ["办公室/借款", "书房/离婚", "办公室/对话"].map(choice)
  const [loan, divorce, talk] = first as [CaseChoice, CaseChoice, CaseChoice]
  const later = [
    { ...divorce },
    choice("办公室/继承"),
    { ...talk, offline: true },
    { ...loan, offline: true }
  ]
  const places = placesInList(placesInList(new Map(), first), later)
  const rows = buildProjectPickerGroups(later, places).flatMap((computer) => computer.rows)
  expect(rows.map((row) => row.choice.title)).toEqual(["对话", "借款", "继承", "离婚"])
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
