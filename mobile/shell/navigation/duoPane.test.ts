import { expect, it } from "vitest"
import { detectDuoPaneTransition, extractCaseParamsFromRoute, planDuoPaneTransition } from "./duoPane"

const shown = { environmentId: "e", projectId: "p" }

it.each([
  ["folds over the cases", "two", "single", { topRouteName: "MainTabs" }, "push-case"],
  ["folds over another tab", "two", "single", { topRouteName: "MainTabs", selectedMainTab: "tools" }, "noop"],
  ["folds over the cases, none chosen", "two", "single", { rightPaneCase: null }, "noop"],
  ["folds over a conversation", "two", "single", { topRouteName: "Thread" }, "noop"],
  ["unfolds over a case", "single", "two", { topRouteName: "CaseThreads" }, "pop-case"],
  [
    "unfolds over a case that a link has opened",
    "single",
    "two",
    { topRouteName: "CaseThreads", routeBelow: undefined },
    "pop-case"
  ],
  [
    "unfolds over a case that a question leads to",
    "single",
    "two",
    { topRouteName: "CaseThreads", routeBelow: "Home" },
    "noop"
  ],
  [
    "unfolds over a broken link",
    "single",
    "two",
    { topRouteName: "CaseThreads", topCaseParams: null },
    "noop"
  ],
  ["unfolds over the cases", "single", "two", { topRouteName: "MainTabs" }, "noop"],
  ["only turns", "two", "two", {}, null]
] as const)("a window that %s keeps its case", (_, previous, next, given, expected) => {
  const direction = detectDuoPaneTransition(previous, next)
  const plan =
    direction &&
    planDuoPaneTransition({
      topRouteName: "MainTabs",
      routeBelow: "MainTabs",
      topCaseParams: shown,
      selectedMainTab: "cases",
      rightPaneCase: shown,
      ...given,
      direction
    })
  expect(plan && plan.type).toBe(expected)
})

it.each([
  [{ environmentId: ["e", "other"], projectId: " p " }, shown],
  [{ environmentId: "e", projectId: "  " }, null],
  [{ environmentId: [], projectId: "p" }, null],
  [undefined, null],
  ["e", null]
])("the case of %j is %j", (params, expected) => {
  expect(extractCaseParamsFromRoute(params)).toEqual(expected)
})
