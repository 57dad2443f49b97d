import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { filterCaseEntries } from "./caseFilters"

const entry = (projectId: string, title: string) => ({
  environmentId: EnvironmentId.make("office"),
  projectId: ProjectId.make(projectId),
  title
})

const entries = [entry("a", "周砚秋借款案"), entry("b", "ABC 公司顾问")]

it.each([
  ["  ", "all", "a b"],
  ["abc", "all", "b"],
  ["贺临川", "all", "a"],
  ["贺临川", "week", ""],
  ["", "attention", "b"]
] as const)("%j under %s finds %j", (query, tab, found) => {
  const shown = filterCaseEntries({
    entries,
    query,
    tab,
    scheduledKeys: new Set(),
    attentionKeys: new Set(["office:b"]),
    searchableTextByCase: new Map([["office:a", "书房 周砚秋 贺临川 起草答辩状"]])
  })
  expect(shown.map(({ projectId }) => projectId).join(" ")).toBe(found)
})
