import type { OrchestrationShellSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { expect, it } from "vitest"
import { listingAfter } from "./goneCases"

const list = (snapshotSequence: number, ids: ReadonlyArray<string>, leftOut?: number) =>
  ({
    snapshotSequence,
    projects: ids.map((id) => ({ id })),
    ...(leftOut !== undefined && { leftOut })
  }) as unknown as OrchestrationShellSnapshot

const before = list(7, ["loan", "divorce"])

it.each([
  ["is deleted", "live", list(8, ["divorce"]), true],
  ["is not found yet by a computer that has just started", "live", list(7, ["divorce"]), false],
  ["may be among the entries that the phone could not read", "live", list(8, ["divorce"], 1), false],
  ["is missing from a list that is still being loaded", "synchronizing", list(8, ["divorce"]), false]
] as const)("a case that %s", (_, status, snapshot, isGone) => {
  const listed = listingAfter({ isGone: false, listedAt: -1 }, "loan", { status: "live", snapshot: before })
  const after = listingAfter(listed, "loan", { status, snapshot })
  expect(after.isGone).toBe(isGone)
  // Nothing changes when the computer falls asleep.
  expect(listingAfter(after, "loan", { status: "cached", snapshot }).isGone).toBe(isGone)
})

it("the case of a removed computer may be there once that is paired again", () => {
  const removed = { isGone: true, listedAt: 7 }
  expect(listingAfter(removed, "loan", { status: "synchronizing", snapshot: null }).isGone).toBe(false)
})
