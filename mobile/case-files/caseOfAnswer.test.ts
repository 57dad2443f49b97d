import { expect, it } from "vitest"
import { isOfAnotherCase } from "./caseOfAnswer"

const CASES = [
  { id: "desk", workspaceRoot: "/cases" },
  { id: "loan", workspaceRoot: "/cases/loan" },
  { id: "divorce", workspaceRoot: "/cases/divorce/" },
  { id: "appeal", workspaceRoot: "C:\\案件\\Appeal" }
]

it.each([
  ["/cases/loan", "/cases/divorce", true],
  ["veskora://case/loan", "/cases/divorce/证据", true],
  ["/cases/loan", "/cases/loan/证据", false],
  ["/cases/loan", "/volumes/loan", false],
  ["/cases/loan", "起诉状.md", false],
  ["c:\\案件\\appeal\\证据", "C:/案件/Appeal/证据/", false],
  ["/cases/loan", "/cases/loan-2", true]
])("asked for %s, answered with %s", (asked, answered, isOther) => {
  expect(isOfAnotherCase(asked, answered, CASES)).toBe(isOther)
})
