import type { VeskoraReviewDetail, VeskoraReviewListItem } from "@quarnix/contracts/product/reviewMethods"
import { expect, it } from "vitest"
import { elapsedLabel } from "../../widgets/workSteps"
import { isReviewableFileName, sourceTitle } from "./contractFiles"
import { analyzingSteps, buildReviewAskText, listRowSubtitle } from "./reviewTexts"
import { scoreBand } from "./reviewValues"

const NOW = new Date(2026, 5, 3, 18).getTime()

const run: VeskoraReviewListItem = {
  runId: "run",
  sourceName: "租赁合同.docx",
  projectId: null,
  projectTitle: " 恒杉租赁 ",
  status: "completed",
  stance: "party_a",
  progress: null,
  score: 72,
  riskCounts: { high: 0, medium: 0, low: 0 },
  decidedCount: 0,
  updatedAt: new Date(2026, 5, 3, 9, 5).toISOString()
}

it.each<[Partial<VeskoraReviewListItem>, string]>([
  [{}, "恒杉租赁 · 甲方侧 · 今天 09:05"],
  [{ updatedAt: new Date(2025, 5, 3, 9, 5).toISOString() }, "恒杉租赁 · 甲方侧 · 2025年6月3日"],
  [{ projectTitle: " ", stance: "PARTY_A", updatedAt: "?" }, "中立"],
  [{ status: "reviewing", progress: { done: 3, total: 12 } }, "恒杉租赁 · 审查中 3/12"],
  [{ status: "archived" }, "恒杉租赁 · 审查失败"]
])("says of a run with %j: %s", (change, expected) => {
  const { end, start } = listRowSubtitle({ ...run, ...change }, NOW)
  expect(start + end).toBe(expected)
})

it.each([
  [null, "done active pending pending", undefined],
  [{ done: 4, total: 0 }, "done active pending pending", undefined],
  [{ done: 3, total: 10 }, "done done active pending", "第 3 / 10 段"],
  [{ done: 10, total: 10 }, "done done done active", undefined]
])("has read %j", (progress, states, trailing) => {
  const steps = analyzingSteps(progress)
  expect(steps.map(({ state }) => state).join(" ")).toBe(states)
  expect(steps[2]!.trailing).toBe(trailing)
})

it("asks about what was found, numbered as on the screen", () => {
  const finding = { riskLevel: "new", title: "没有送达地址", clausePath: " ", verdict: "missing" }
  const detail = {
    ...run,
    score: null,
    failedCount: 20,
    leftOut: 2,
    findings: [finding]
  } as unknown as VeskoraReviewDetail
  expect(buildReviewAskText(detail).split("\n")).toEqual([
    "我用梧岚审了一份合同：租赁合同.docx",
    "审查立场：甲方侧",
    "发现 1 处风险：",
    "1. [中] 没有送达地址（缺条款）",
    "另有 20 项没审成，以上不包括它们。",
    "另有 2 项没有读出，以上不包括它们。",
    "请帮我据此给客户写一段审查意见。"
  ])
})

it.each([
  [80, "green"],
  [79.5, "amber"],
  [60, "amber"],
  [59.9, "red"]
])("a score of %d is %s", (score, tone) => expect(scoreBand(score).tone).toBe(tone))

it.each([
  ["扫描件.HEIC", true, "扫描件"],
  ["租赁合同.final.docx", true, "租赁合同.final"],
  [".pdf", true, ".pdf"],
  ["说明.txt", false, "说明"],
  ["pdf", false, "pdf"]
])("%s", (name, isReviewable, title) => {
  expect([isReviewableFileName(name), sourceTitle(name)]).toEqual([isReviewable, title])
})

it.each([
  [2999, null],
  [59_999, "已用 59 秒"],
  [3_725_000, "已用 62 分 5 秒"],
  [Number.NaN, null]
])("after %d ms says %s", (ms, label) => expect(elapsedLabel(0, ms)).toBe(label))
