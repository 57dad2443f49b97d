import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import type { TabEnvironment } from "../../connection/computers/tabEnvironments"
import { buildCasesSubrow } from "./casesSubrow"

const here = (day: number, hour: number, minute: number) => new Date(2026, 2, day, hour, minute)

const computers = (names: string, connectionState: "connected" | "offline" | "reconnecting") =>
  [...names].map((label) => ({
    environmentId: EnvironmentId.make(label),
    label,
    fullName: label,
    connectionState
  }))

it.each([
  ["", "", null, "3 个在办 · 还没连电脑"],
  ["甲", "乙丙", null, "3 个在办 · 3 台电脑 · 甲 在线"],
  ["甲乙丙", "", null, "3 个在办 · 3 台电脑 · 甲 等 3 台在线"],
  ["", "甲乙", null, "甲 等 2 台离线，看的是上次同步的那份"],
  ["", "甲", here(10, 9, 5), "甲 离线，看的是 09:05 同步的那份"],
  // A clock alone would pass for today's.
  ["", "甲", here(8, 9, 5), "甲 离线，看的是 3月8日 09:05 同步的那份"],
  ["", "甲", new Date(2025, 11, 24, 9, 5), "甲 离线，看的是 2025年12月24日 09:05 同步的那份"]
])("with %j there and %j away", (there, away, syncedAt, text) => {
  const subrow = buildCasesSubrow({
    caseCount: 3,
    isListed: true,
    environments: [...computers(there, "connected"), ...computers(away, "reconnecting")],
    lastSyncedAt: syncedAt?.toISOString() ?? null,
    now: here(10, 18, 0).getTime()
  })
  expect(subrow.text).toBe(text)
})

it("a phone without a network does not say that the computers are away", () => {
  const subrow = buildCasesSubrow({
    caseCount: 3,
    isListed: true,
    environments: computers("甲乙", "offline"),
    lastSyncedAt: null,
    now: 0
  })
  expect(subrow.text).toBe("当前处于离线状态，看的是上次同步的那份")
})

it.each([
  ["connected", "1 台电脑 · 甲 在线"],
  // The computer's dates have come, and its cases have not: nobody is shown a copy of them.
  ["reconnecting", "甲 离线"]
] as const)("a computer that is %s and has yet to list its cases is not said to have none", (state, text) => {
  const subrow = buildCasesSubrow({
    caseCount: 0,
    isListed: false,
    environments: computers("甲", state),
    lastSyncedAt: here(10, 9, 5).toISOString(),
    now: here(10, 18, 0).getTime()
  })
  expect(subrow.text).toBe(text)
})

it("says that computers are away only once they were tried in vain", () => {
  const textWith = (...environments: ReadonlyArray<TabEnvironment>) =>
    buildCasesSubrow({
      caseCount: 3,
      isListed: true,
      environments,
      lastSyncedAt: null,
      now: 0
    }).text
  const [coming, away] = computers("甲乙", "reconnecting")
  const [there] = computers("丙", "connected")
  expect(textWith({ ...coming!, isComing: true }, away!)).toBe("3 个在办 · 正在连接…")
  expect(textWith({ ...coming!, isComing: true }, there!)).toBe("3 个在办 · 2 台电脑 · 丙 在线")
})

it("does not call a computer switched off that another phone has taken over, or that refuses this one", () => {
  const textOf = (isTakenOver: boolean) =>
    buildCasesSubrow({
      caseCount: 3,
      environments: [{ ...computers("甲", "offline")[0]!, connectionState: "error", isTakenOver }],
      isListed: true,
      lastSyncedAt: null,
      now: 0
    }).text
  expect([textOf(true), textOf(false)]).toEqual([
    "甲 正在被另一部手机使用，看的是上次同步的那份",
    "甲 连接异常，看的是上次同步的那份"
  ])
})
