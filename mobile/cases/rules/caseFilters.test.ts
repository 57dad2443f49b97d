import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import { filterCaseEntries } from "./caseFilters"

const entries = ["a", "b"].map((projectId) => ({
  environmentId: EnvironmentId.make("office"),
  projectId: ProjectId.make(projectId)
}))

it.each([
  ["  ", "all", "a b"],
  [" ABC", "all", "b"],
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
    searchableTextByCase: new Map([
      ["office:a", "借款案 书房 周砚秋 贺临川 起草答辩状"],
      ["office:b", "abc 公司顾问"]
    ])
  })
  expect(shown.map(({ projectId }) => projectId).join(" ")).toBe(found)
})
