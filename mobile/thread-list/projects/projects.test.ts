import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { threadOf } from "../../docket/thread.testing"
import type { PendingNewTask } from "../tasks/pendingNewTasks"
import {
  deriveProjectGroupingOverrideKey,
  getProjectOrderKey,
  mobileProjectGroupingModePatch,
  resolveProjectGroupingMode,
  selectProjectGroupingSettings
} from "./projectGroupingSettings"
import {
  buildHomeProjectScopes,
  buildProjectGroups,
  type ProjectGroupingMode,
  projectNames
} from "./projectGroups"
import { sortHomeProjectScopes } from "./sortHomeProjectScopes"

const project = (id: string, workspaceRoot: string, given: object = {}) =>
  ({
    id,
    title: id,
    workspaceRoot,
    environmentId: "office",
    repositoryIdentity: null,
    createdAt: "2026-01-01T08:00:00.000Z",
    updatedAt: "2026-01-01T08:00:00.000Z",
    ...given
  }) as unknown as ScopedProject

const repository = (rootPath: string, given: object = {}) => ({
  repositoryIdentity: { canonicalKey: "firm/site", rootPath, ...given }
})

const scopesOf = (
  projects: ReadonlyArray<ScopedProject>,
  projectGroupingMode: ProjectGroupingMode = "repository"
) => buildHomeProjectScopes({ projects, environmentId: null, projectGroupingMode })

it("shows a folder that was opened twice once, as its newest record, with the conversations of both", () => {
  const [scope, ...others] = scopesOf([
    project("old", "C:/Cases/Loan"),
    project("new", "c:\\cases\\loan\\", { updatedAt: "2026-02-01T08:00:00.000Z" })
  ])
  expect(others).toEqual([])
  expect([scope?.title, scope?.projectRefs.map(({ projectId }) => projectId)]).toEqual([
    "new",
    ["old", "new"]
  ])
})

it.each([
  ["repository", ["firm/site"]],
  ["repository_path", ["firm/site::app", "firm/site"]],
  ["separate", ["office:/repo/app", "home:/repo"]]
] as const)("groups one repository by %s", (mode, keys) => {
  const projects = [
    project("a", "/repo/app", repository("/repo")),
    project("b", "/repo", { ...repository("/repo/"), environmentId: "home" })
  ]
  expect(scopesOf(projects, mode).map(({ key }) => key)).toEqual(keys)
})

it("tells the folders of a drive apart", () => {
  const projects = ["C:\\Loan", "C:\\Family"].map((root) => project(root, root, repository("C:\\")))
  expect(scopesOf(projects, "repository_path").map(({ key }) => key)).toEqual([
    "firm/site::loan",
    "firm/site::family"
  ])
})

it.each([
  ["the title that all share", "借款", "借款", "网站", "借款"],
  ["the repository's name where titles differ", "借款", "离婚", "网站", "网站"],
  ["the first title where there is none", "借款", "离婚", undefined, "借款"]
])("calls a group by %s", (_, first, second, displayName, label) => {
  const projects = [first, second].map((title, place) =>
    project(`${place}`, `/${place}`, { title, ...repository("/", { displayName }) })
  )
  expect(scopesOf(projects).map(({ title }) => title)).toEqual([label])
})

it("names a case that the phone does not know as it was called when the task was written", () => {
  const nameOf = projectNames(scopesOf([project("loan", "/loan", { title: "借款" })]))
  const task = { environmentId: EnvironmentId.make("office"), projectTitle: "张伟案" }
  expect(["loan", "gone"].map((id) => nameOf({ ...task, projectId: ProjectId.make(id) }))).toEqual([
    "借款",
    "张伟案"
  ])
})

it("groups a folder as the user wants it, also after it was opened anew", () => {
  const [app, again] = ["a", "b"].map((id) => project(id, "/repo/app/", repository("/repo")))
  const settings = selectProjectGroupingSettings({
    sidebarProjectGroupingMode: "repository",
    sidebarProjectGroupingOverrides: { [deriveProjectGroupingOverrideKey(app!)]: "separate" }
  })
  const groups = buildProjectGroups([again!, project("root", "/repo", repository("/repo"))], (each) =>
    resolveProjectGroupingMode(each, settings)
  )
  expect(groups.map(({ key }) => key)).toEqual([getProjectOrderKey(app!), "firm/site"])
})

it.each([
  ["separate", false],
  ["repository_path", true]
] as const)("keeps the switch of older versions in step with %s", (mode, isOn) => {
  expect(mobileProjectGroupingModePatch(mode)).toEqual({
    projectGroupingMode: mode,
    projectGroupingEnabled: isOn
  })
})

it.each([
  ["updated_at", "waiting asked renamed a b"],
  ["created_at", "waiting renamed asked a b"]
] as const)("puts the cases in which something was done last first, by %s", (projectSortOrder, expected) => {
  const day = (date: number) => `2026-03-0${date}T08:00:00.000Z`
  const of = (projectId: string, given: object) => threadOf("t", { projectId, updatedAt: day(1), ...given })
  const scopes = scopesOf([
    project("b", "/b"),
    project("a", "/a"),
    project("asked", "/asked"),
    project("waiting", "/waiting"),
    project("renamed", "/renamed", { createdAt: day(3), updatedAt: day(4) })
  ])
  const sorted = sortHomeProjectScopes({
    scopes,
    threads: [
      of("asked", { createdAt: day(2), latestUserMessageAt: day(5) }),
      of("b", { createdAt: day(9), latestUserMessageAt: day(9), archivedAt: day(9) })
    ],
    pendingTasks: [{ ...of("waiting", {}), createdAt: day(8) } as unknown as PendingNewTask],
    projectSortOrder
  })
  expect(sorted.map(({ title }) => title).join(" ")).toBe(expected)
})
