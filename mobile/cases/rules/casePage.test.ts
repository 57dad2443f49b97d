import type { VeskoraCaseMaterial } from "@quarnix/contracts/product/caseMethods"
import { expect, it } from "vitest"
import { foldersOfNamesakes } from "../../case-files/papers/namesakes"
import { milestoneDueLabel, milestoneMoment } from "./caseActions"
import { buildMaterialRowMeta, caseMaterialFileTarget, caseMaterialUnavailableHint } from "./caseMaterials"
import { buildCaseStatCells, formatAmountInDisputeStat } from "./caseStats"
import { buildTimelineNodes, caseAgeDays, placeOfToday } from "./caseTimeline"
import { classifyMaterialThumb } from "./materialThumb"
import { partyNameFontSize } from "./partyNameFontSize"

const TODAY = "2026-03-10"

const node = (at: string, given: object = {}) => ({
  at,
  label: "开庭",
  kind: "event",
  completedAt: null,
  ...given
})

it.each([
  [null, undefined],
  [49, undefined],
  [999_949, "9,999 元"],
  [999_950, "1 万"],
  [12_345_600, "12.3 万"],
  [100_000_000, "100 万"]
])("%j cents are %j", (cents, text) => {
  const stat = formatAmountInDisputeStat(cents)
  expect(stat ? `${stat.value} ${stat.unit}` : undefined).toBe(text)
})

it("shows the next two dates beside the amount, and no figure alone", () => {
  const timeline = [
    node("2026-03-30", { label: "丙" }),
    node("2026-03-11T10:00", { label: "甲" }),
    node("2026-03-12", { label: "乙" }),
    node("2026-03-10", { completedAt: "2026-03-09" })
  ]
  const cells = buildCaseStatCells({ amountInDisputeCents: 30_000_000, timeline }, TODAY)
  expect(cells.map(({ label, unit, value }) => `${label} ${value}${unit}`)).toEqual([
    "标的 30万",
    "甲 明天",
    "乙 2天后"
  ])
  expect(buildCaseStatCells({ amountInDisputeCents: 30_000_000, timeline: [] }, TODAY)).toEqual([])
})

it("shows an event at the hour that is written, as the workbench does, whatever zone stands behind it", () => {
  const timeline = [node("2026-03-11T20:30:00.000Z"), node("2026-03-11T03:30:00-11:00")]
  const shown = buildTimelineNodes({ milestone: null, timeline }, TODAY)
  expect(shown.map(({ subtitle }) => subtitle)).toEqual(["20:30 · 还有 1 天", "03:30 · 还有 1 天"])
  const cells = buildCaseStatCells({ amountInDisputeCents: null, timeline }, TODAY)
  expect(cells.map(({ value }) => value)).toEqual(["明天", "明天"])
})

it("tells the past of a case from what it is heading for", () => {
  const milestone = { title: "", startsAt: "2026-03-20T09:30", daysLeft: 10, kind: "hearing" }
  const timeline = [
    node("2026-03-01"),
    node(TODAY, { kind: "now" }),
    node("2026-03-20T09:30"),
    node("2026-04-01", { kind: "other" }),
    node("2029-04-01", { kind: "other" }),
    node("择日")
  ]
  const shown = buildTimelineNodes({ milestone, timeline }, TODAY)
  expect(shown.map(({ dateText, subtitle, variant }) => [dateText, variant, subtitle])).toEqual([
    ["03/01", "done", null],
    ["今天", "now", null],
    ["03/20", "key", "09:30 · 还有 10 天"],
    ["04/01", "upcoming", null],
    ["2029\n04/01", "upcoming", null],
    ["择日", "upcoming", null]
  ])
  expect(placeOfToday(shown)).toBe(1)
  expect(placeOfToday(shown.filter(({ variant }) => variant !== "now"))).toBe(1)
  // Five days after its computer was last heard.
  const later = buildTimelineNodes({ milestone, timeline }, "2026-03-25")
  expect(later.map(({ dateText }) => dateText)).toEqual([
    "03/01",
    "03/20",
    "今天",
    "04/01",
    "2029\n04/01",
    "择日"
  ])
})

it.each([
  ["PDF", "PDF"],
  ["pdf（资源）-2", "PDF"],
  ["ofd", "OFD"],
  ["", "FILE"]
])("a paper with the ending %j is marked %s", (extension, badge) => {
  expect(classifyMaterialThumb(extension).badge).toBe(badge)
})

it("counts the days of a case from the day that it was here", () => {
  const lateAtNight = new Date(2026, 2, 10, 0, 30).toISOString()
  expect(caseAgeDays(lateAtNight, TODAY)).toBe(1)
  expect(caseAgeDays("2026-03-01", TODAY)).toBe(10)
})

it.each([
  ["2026-03-12T09:30:00+08:00", "3月12日 周\u2060四 09:30"],
  ["2026-03-12T00:00", null],
  ["2026-03-12", null],
  ["择日", null]
])("a hearing at %s is at %s", (startsAt, expected) => {
  expect(milestoneMoment(startsAt, TODAY)).toBe(expected)
})

it.each([
  ["2026-03-12T09:30", "2 天后"],
  ["2026-03-10", "今天"],
  ["择日", "5 天后"]
])("a hearing at %s that its computer counted days ago is due %s", (startsAt, expected) => {
  expect(milestoneDueLabel({ daysLeft: 5, startsAt }, TODAY).text).toBe(expected)
})

const paper = (given: Partial<VeskoraCaseMaterial> = {}): VeskoraCaseMaterial => ({
  id: "a",
  source: "upload",
  name: "借条.pdf",
  extension: "pdf",
  size: 2000,
  modifiedAt: "2026-03-05",
  version: null,
  versionCount: 0,
  path: "/案件/借条.pdf",
  availability: "available",
  ...given
})

it.each([
  [{}, "there", "3月5日 · 2 KB", false],
  [{ modifiedAt: "2025-12-24" }, "there", "2025年12月24日 · 2 KB", false],
  [{}, "away", "3月5日 · 2 KB · 电脑开机后可看", true],
  [{}, "away, as the phone is", "3月5日 · 2 KB · 联网后可看", true],
  [{}, "away, saved", "3月5日 · 2 KB", false],
  [{ size: null, modifiedAt: "" }, "away", "电脑开机后可看", true],
  [{ availability: "missing" }, "there", "电脑上找不到了", true]
])("a paper %j whose computer is %s", (given, state, subline, disabled) => {
  const meta = buildMaterialRowMeta(paper(given), {
    isAway: state.startsWith("away"),
    isPhoneOffline: state.endsWith("as the phone is"),
    isSaved: state.endsWith("saved"),
    today: "2026-03-10"
  })
  expect(meta).toEqual({ subline, disabled })
})

it.each([
  [{}, "/案件", "借条.pdf"],
  [{}, null, "把电脑上的梧岚更新到最新版，就能在手机上打开。"],
  [{ path: "借条.pdf" }, "/案件", "把电脑上的梧岚更新到最新版，就能在手机上打开。"],
  [{ path: "C:\\案件\\借条.pdf" }, "C:\\案件", "借条.pdf"],
  [{ path: "\\\\档案\\案件\\借条.pdf" }, "\\\\档案\\案件", "借条.pdf"],
  [{ path: "C:\\案件\\" }, "C:\\案件", "把电脑上的梧岚更新到最新版，就能在手机上打开。"],
  [{ path: "/案件/" }, "/案件", "把电脑上的梧岚更新到最新版，就能在手机上打开。"],
  [{ availability: "missing" }, "/案件", "电脑上找不到这份文件了。"]
])("a paper %j in %j is opened, or says why not", (given, root, expected) => {
  const material = paper(given)
  expect(caseMaterialFileTarget(material, root)?.name ?? caseMaterialUnavailableHint(material)).toBe(expected)
})

it.each([
  [
    ["/案/李静/笔录.pdf", "/案/王海涛/笔录.pdf", "/案/王海涛/合同.pdf"],
    ["李静", "王海涛", ""]
  ],
  [
    ["/案/扫描件.pdf", "/案/证据/第二册/扫描件.pdf", "/案/证据/扫描件.pdf"],
    ["", "证据 › 第二册", "证据"]
  ],
  [
    ["C:\\案\\一\\票.jpg", "C:\\案\\二\\票.jpg", "C:\\案\\二\\票.jpg"],
    ["一", "二", "二"]
  ]
])("of %j, those of one name are told apart as %j", (paths, expected) => {
  const folders = foldersOfNamesakes(paths)
  expect(paths.map((path) => folders.get(path))).toEqual(expected)
})

const NAMES = { base: { fontSize: 22, lineHeight: 28 }, minSize: 16, letterSpacing: -0.4, fontScale: 1 }

it.each([
  [["周某", "贺某"], 150, 22],
  [["周某", "栎岸餐饮有限公司"], 150, 18],
  [["周某", "安衡财产保险股份有限公司云澜市青梧区中心支公司"], 150, 14],
  [["周某", "安衡财产保险股份有限公司云澜支公司"], null, 22]
])("both names of %j fit into columns of %j", (names, columnWidth, fontSize) => {
  expect(partyNameFontSize({ ...NAMES, names, columnWidth }).fontSize).toBe(fontSize)
})
