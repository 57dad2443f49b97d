import { expect, it } from "vitest"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { selectRecentProjectWithConversation } from "./homeProject"
import { homeTargetAfterComputerRemoval, homeTargetWithoutV2Workbench, settledHomeTarget } from "./homeTarget"
import { greetingForHour } from "./homeTexts"

const WORKBENCH = "veskora-workbench"

const on = (environmentId: string, projectId?: string): HomeConversationTarget => ({
  kind: "computer",
  environmentId,
  ...(projectId !== undefined && { projectId })
})

const computer = (environmentId: string, connected = false) => ({ environmentId, connected })

it.each([
  [
    "its computer is there",
    on("A", "p"),
    { environments: [computer("A"), computer("B", true)] },
    on("A", "p")
  ],
  ["its computer is gone", on("X", "p"), { environments: [computer("A"), computer("B", true)] }, on("B")],
  ["nothing is known yet", on("X"), { loading: true }, on("X")],
  ["no computer is left", on("X"), { hasConnections: false }, { kind: "quick" }]
])("where a conversation goes when %s", (_, target, known, expected) => {
  const computers = { loading: false, hasConnections: true, environments: [], ...known }
  expect(homeTargetAfterComputerRemoval(target, computers)).toEqual(expected)
})

it("what belongs to no case is asked on the phone where the computer hears of it", () => {
  const syncing = new Set(["A"])
  const targets = [on("A"), on("A", WORKBENCH), on("A", "p"), on("B")]
  expect(targets.map((target) => homeTargetWithoutV2Workbench(target, syncing).kind)).toEqual([
    "quick",
    "quick",
    "computer",
    "computer"
  ])
})

it("what was asked of a computer that is gone is asked on the phone where the next one hears of it", () => {
  const known = { loading: false, hasConnections: true, environments: [computer("A", true), computer("B")] }
  const settled = (target: HomeConversationTarget) => settledHomeTarget(target, new Set(["A"]), known)
  expect(settled(on("X", "p"))).toEqual({ kind: "quick" })
  const chosen = on("B")
  expect(settled(chosen)).toBe(chosen)
})

it("leads back to the case in which something was said last", () => {
  const project = (environmentId: string, id: string) => ({ environmentId, id })
  const projects = [project("A", "a1"), project("B", "b1"), project("B", WORKBENCH), project("C", "c1")]
  const thread = (
    environmentId: string,
    projectId: string,
    day: number,
    archivedAt: string | null = null
  ) => ({
    environmentId,
    projectId,
    archivedAt,
    updatedAt: `2026-03-0${day}T09:00:00Z`
  })
  const threads = [
    thread("A", "a1", 1),
    thread("C", "c1", 2),
    thread("B", WORKBENCH, 5),
    thread("B", "b1", 4, "2026-03-05"),
    thread("B", "deleted", 6)
  ]
  expect(selectRecentProjectWithConversation({ projects, threads })).toEqual(project("C", "c1"))
})

it("greets by the hour", () => {
  const hours = [4, 5, 10, 11, 12, 13, 17, 18].map(greetingForHour)
  expect(hours.join(" ")).toBe("晚上好 早上好 早上好 中午好 中午好 下午好 下午好 晚上好")
})
