import { expect, it } from "vitest"
import { summarizeShells } from "./shellAtoms.ts"
import { EMPTY_SHELL_STATE, type EnvironmentShellState, UNREAD_SHELL_STATE } from "./shellProjection.ts"
import { shellSnapshotFixture } from "./shellSnapshot.testing.ts"

const told: EnvironmentShellState = {
  ...EMPTY_SHELL_STATE,
  snapshot: shellSnapshotFixture(),
  status: "cached"
}

it.each([
  ["one whose list is still on its way", [told, UNREAD_SHELL_STATE], false],
  ["one that is brought up to date", [told, { ...told, status: "synchronizing" }], true],
  ["one that is away and was never heard", [told, EMPTY_SHELL_STATE], false],
  ["nobody", [], false]
] as const)("says whether the lists are whole with %s", (_, states, isWhole) => {
  expect(summarizeShells(states).isWhole).toBe(isWhole)
})
