import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import { assistantCardView } from "./assistantCardView"
import { assistantHeaderSubtitle } from "./assistantHeaderSubtitle"
import { assistantLead, scopeAssistantSnapshot } from "./assistantSummary"
import { doneRowView, routineRowViews } from "./rowViews"
import { assistantSnoozePresets } from "./snoozePresets"

const at = (day: number, hour: number, minute = 0) => new Date(2026, 11, day, hour, minute)
const WEDNESDAY = at(9, 9, 20).getTime()

const cards = (...cases: ReadonlyArray<string | null>) =>
  cases.map((projectId, index) => ({
    id: `${index}`,
    version: 1,
    status: "pending",
    class: "confirm",
    kind: "doc_insert",
    projectId,
    headline: [],
    createdAt: ""
  }))

const snapshot = (fields: Partial<VeskoraAssistantSnapshot> = {}): VeskoraAssistantSnapshot => ({
  generatedAt: "",
  today: "",
  runtimeStage: "",
  patrol: {},
  waiting: cards("借贷", "借贷", null),
  doing: cards("借贷"),
  doneToday: [],
  waitingCount: 3,
  routines: [{ id: "r", title: "查执行进展", enabled: true }],
  truncated: false,
  ...fields
})

const summary = (date: Date) => ({
  patrolSummary: { at: date.toISOString(), trigger: "", text: " 有两件急事 " }
})

it.each([
  ["in a case", snapshot(), "借贷", "这个案子有 *2 件*等你点头，在办 1 件。"],
  ["in a case without anything", snapshot(), "离婚", "这个案子眼下没有要你点头的事。"],
  ["of all cases", snapshot(), null, "有 *3 件*等你点头。"],
  ["this morning", snapshot(summary(at(9, 8))), null, "有两件急事"],
  ["yesterday", snapshot(summary(at(8, 8))), null, "有 *3 件*等你点头。"]
])("how things stand %s", (_, given, projectId, expected) => {
  const runs = assistantLead(given, scopeAssistantSnapshot(given, projectId), projectId, WEDNESDAY)
  expect(runs.map(({ strong, text }) => (strong ? `*${text}*` : text)).join("")).toBe(expected)
})

it.each([
  ["本周安排 08:05 做完 · 在做 2 件", at(9, 8, 5), "week_start", cards("借贷", null)],
  ["早间盘点 00:00 做完", at(9, 0), undefined, []],
  ["在做 1 件", at(8, 23, 59), "manual", cards("借贷")],
  [null, null, null, []]
])("what the steward has been at today: %s", (expected, ran, lastTrigger, doing) => {
  const patrol = { lastRunAt: ran && ran.toISOString(), ...(lastTrigger !== undefined && { lastTrigger }) }
  expect(assistantHeaderSubtitle({ patrol, doing }, WEDNESDAY)).toBe(expected)
})

it.each([
  ["on a Friday before nine", at(11, 8), ["1 小时后 11T09:00", "今晚 20:00 11T20:00", "明早 8:00 12T08:00"]],
  [
    "on a Friday after nine",
    at(11, 10),
    ["1 小时后 11T11:00", "今晚 20:00 11T20:00", "明早 8:00 12T08:00", "下周一 9:00 14T09:00"]
  ],
  [
    "on a Sunday night",
    at(13, 21),
    ["1 小时后 13T22:00", "明晚 20:00 14T20:00", "明早 8:00 14T08:00", "下周一 9:00 14T09:00"]
  ],
  ["an hour before the evening", at(9, 19), ["1 小时后 09T20:00", "明早 8:00 10T08:00", "周五 9:00 11T09:00"]]
])("a card can be put aside %s", (_, now, expected) => {
  const presets = assistantSnoozePresets(now.getTime())
  expect(presets.map(({ label, snoozeUntil }) => `${label} ${snoozeUntil.slice(8)}`)).toEqual(expected)
})

it("what is checked regularly says how often and when, unless it rests", () => {
  const routine = { id: "r", title: "查执行进展", enabled: true, cadence: "每天", runCount: 0 }
  const states = routineRowViews(
    [
      { ...routine, runCount: 4, nextRunAt: at(10, 9).toISOString() },
      routine,
      { ...routine, enabled: false },
      { ...routine, endedAt: at(8, 9).toISOString() }
    ],
    WEDNESDAY
  )
  expect(states.map(({ subtitle }) => subtitle)).toEqual([
    "已查 4 次 · 下次 12 月 10 日 09:00",
    "每天",
    "已暂停"
  ])
})

it.each([
  ["the proposed case", "已办：归入「周砚秋诉贺临川民间借贷」", "提到贺临川 · 09:00"],
  ["another client's case", "已办：归入「林知夏劳动争议」", "09:00"],
  ["a case that is not named", "已归档", "提到贺临川 · 09:00"]
])("a note that was filed in %s", (_, result, subtitle) => {
  const candidate = { projectId: "借贷", title: "周砚秋诉贺临川民间借贷", reason: "提到贺临川" }
  const card = {
    ...cards(null)[0]!,
    kind: "note_file",
    status: "done",
    settledAt: at(9, 9).toISOString(),
    payload: { selectedProjectId: "借贷", candidates: [candidate] },
    result: { summary: result, canUndo: true }
  }
  expect(doneRowView(card, assistantCardView(card, WEDNESDAY), WEDNESDAY).subtitle).toBe(subtitle)
})
