import { expect, it } from "vitest"
import { resolveComputerRouteSelection } from "./computerSelection"

it.each([
  ["the one that was looked at last", "home", "cases", ["office", "home"], "home", "cases"],
  ["the first once that has gone", "old", undefined, ["office", "home"], "office", "conversation"],
  ["none where there is none", "home", "files", [], undefined, "conversation"]
])("shows %s", (_, preferredEnvironmentId, preferredTab, availableEnvironmentIds, environmentId, tab) => {
  const given = { preferredEnvironmentId, preferredTab, availableEnvironmentIds }
  expect(resolveComputerRouteSelection(given)).toEqual({ environmentId, tab })
})
