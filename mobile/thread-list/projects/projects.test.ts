import type { ScopedProject } from "@quarnix/client-runtime/state/scopedRecords"
import { expect, it } from "vitest"
import { buildHomeProjectScopes, type ProjectGroupingMode } from "./projectGroups"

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
