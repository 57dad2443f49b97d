import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import type { HomeProjectScope } from "../../thread-list/projects/projectGroups"
import { casePickerEmptyState } from "./casePickerEmptyState"
import { buildProjectPickerGroups, findScopes, isHomeProjectRowSelected } from "./projectPickerGroups"

const project = (text: string) => {
  const [environmentId, id] = text.split("/")
  return { environmentId, id, title: id } as unknown as ScopedProject
}

const scope = (title: string, ...places: ReadonlyArray<string>): HomeProjectScope => {
  const projects = places.map(project)
  const projectRefs = projects.map(({ environmentId, id }) => ({ environmentId, projectId: id }))
  return { key: title, title, representative: projects[0]!, projects, projectRefs }
}

const computer = (id: string, connected: boolean) => ({
  environmentId: EnvironmentId.make(id),
  label: id,
  connected
})

it("shows a case of two computers with each, those that are there first, and what belongs to no case on top", () => {
  const groups = buildProjectPickerGroups({
    scopes: [
      scope("借款", "home/loan", "office/loan"),
      scope("工作台", "office/veskora-workbench"),
      scope("离婚", "gone/divorce")
    ],
    environments: [computer("home", false), computer("office", true)]
  })
  const rows = groups.map(({ label, online, rows: own }) => [label, online, own.map(({ title }) => title)])
  expect(rows).toEqual([
    ["office", true, ["对话", "借款"]],
    ["home", false, ["借款"]],
    ["电脑", false, ["离婚"]]
  ])
  const keys = groups.flatMap(({ rows: own }) => own.map(({ key }) => key))
  expect(new Set(keys).size).toBe(4)
})

it("finds a case by its title and by who is in it, on whichever computer that is known", () => {
  const scopes = [scope("Loan 借款", "home/loan", "office/loan"), scope("离婚", "home/divorce")]
  const texts = new Map([["office:loan", "贺临川"]])
  const found = ["", " loan", "贺临", "婚", "张"].map((query) =>
    findScopes(scopes, query, texts).map(({ title }) => title)
  )
  expect(found).toEqual([["Loan 借款", "离婚"], ["Loan 借款"], ["Loan 借款"], ["离婚"], []])
})

it.each([
  ["the case that was chosen", { kind: "computer", environmentId: "office", projectId: "loan" }, true],
  ["another case of that computer", { kind: "computer", environmentId: "office", projectId: "other" }, false],
  [
    "the current case of a computer that was chosen alone",
    { kind: "computer", environmentId: "office" },
    true
  ],
  ["no case of another computer", { kind: "computer", environmentId: "home" }, false],
  ["no case when no computer is wanted", { kind: "quick" }, false],
  ["none before the choice is read", null, false]
] as const)("marks %s", (_, target, expected) => {
  const loan = project("office/loan")
  expect(isHomeProjectRowSelected({ target, flowSelectedProject: loan, candidates: [loan] })).toBe(expected)
})

const connected = {
  isLoadingConnections: false,
  hasConnections: true,
  hasLoadedShellSnapshot: true,
  hasConnectingEnvironment: false,
  connectionState: "connected",
  connectionError: null
} as const
const unread = { hasLoadedShellSnapshot: false } as const

it.each([
  ["no computer", { hasConnections: false }, "尚未连接电脑"],
  ["a computer without cases", {}, "未找到案件"],
  ["a computer that was never there", { ...unread, connectionState: "offline" }, "电脑不可用"],
  ["a first connection", { ...unread, hasConnectingEnvironment: true }, "正在连接电脑"]
] as const)("says why there is no case to choose: %s", (_, change, title) => {
  expect(casePickerEmptyState("new-task", { ...connected, ...change }).title).toBe(title)
})
