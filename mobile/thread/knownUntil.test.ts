import type { OrchestrationLatestTurn } from "@quarnix/contracts/orchestration/threadContents"
import { expect, it } from "vitest"
import { knownUntil } from "./knownUntil"

const MONDAY = "2026-03-02T08:00:00Z"
const FRIDAY = "2026-03-06T08:00:00Z"

const thread = (turnId: string, state = "completed", updatedAt = MONDAY) => ({
  updatedAt,
  latestTurn: { turnId, state } as OrchestrationLatestTurn
})

it.each([
  ["the last contact, however long ago it changed", thread("a"), thread("a"), FRIDAY, FRIDAY],
  ["its last change when there was a turn since", thread("a"), thread("b"), FRIDAY, MONDAY],
  ["its last change when its turn went on", thread("a", "running"), thread("a"), FRIDAY, MONDAY],
  ["its last change when no contact is known", thread("a"), thread("a"), null, MONDAY],
  ["its last change when that was later", thread("a", "completed", FRIDAY), thread("a"), MONDAY, FRIDAY]
])("a thread is known until %s", (_, known, listed, lastContactAt, expected) => {
  expect(knownUntil(known, listed, lastContactAt)).toBe(expected)
})
