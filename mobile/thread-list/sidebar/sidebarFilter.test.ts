import { EnvironmentId } from "@quarnix/contracts/identifiers"
import { expect, it } from "vitest"
import type { HomeProjectScope } from "../projects/projectGroups"
import { filterAfterPress, narrowingOf, type SidebarFilter } from "./sidebarFilter"

const office = EnvironmentId.make("office")
const scopes = [
  { key: "office:/cases/loan", title: "借款", projectRefs: ["loan"] }
] as unknown as ReadonlyArray<HomeProjectScope>
const choices = { environments: [{ environmentId: office, label: "办公室" }], scopes }
const chosen: SidebarFilter = { environmentId: office, scopeKey: "office:/cases/loan" }

it.each([
  ["environment:all", { ...chosen, environmentId: null }],
  ["environment:gone", chosen],
  ["project:all", { ...chosen, scopeKey: null }],
  ["project:office:/cases/loan", chosen]
])("%s", (event, expected) => {
  expect(filterAfterPress(chosen, event, choices)).toEqual(expected)
})

it("shows all cases again when the chosen one is none of the chosen computer's", () => {
  expect(narrowingOf(chosen, choices).projectRefs).toEqual(["loan"])
  expect(narrowingOf(chosen, { scopes: [] }).projectRefs).toBeNull()
})
