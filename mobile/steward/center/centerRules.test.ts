import type { VeskoraAssistantSnapshot } from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import { centerCounts, entityRole } from "./centerRules"

it("only what is still followed counts as followed", () => {
  const routine = { id: "routine", title: "查执行进展" }
  const snapshot = {
    waitingCount: 2,
    routines: [
      { ...routine, enabled: true, endedAt: null },
      { ...routine, enabled: true, endedAt: "2026-12-01" },
      { ...routine, enabled: false }
    ],
    memories: [{}, {}],
    memoryEntities: [{}]
  } as unknown as VeskoraAssistantSnapshot
  expect(centerCounts(snapshot)).toEqual({ waiting: 2, following: 1, remembered: 3, rules: 0 })
  expect(centerCounts(null)).toEqual({ waiting: 0, following: 0, remembered: 0, rules: 0 })
})

it.each([
  ["court", "", "法院"],
  ["vessel", "审判长", "其他对象 · 审判长"],
  ["toString", null, "其他对象"]
])("a %s with the part %s is a %s", (kind, roleHint, expected) => {
  expect(entityRole({ id: "entity", kind, name: "", roleHint, traits: [], updatedAt: "" })).toBe(expected)
})
