import type { OrchestrationSession } from "@quarnix/contracts/orchestration/threadContents"
import { expect, it } from "vitest"
import type { PendingThreadCreation } from "../../outbox/delivery/pendingThreadCreation"
import { resolvePendingThreadCreation } from "./threadCreation"

const message = { messageId: "first" } as PendingThreadCreation["message"]
const queued: PendingThreadCreation = { message, outcome: null }
const delivered: PendingThreadCreation = { message, outcome: { kind: "delivered", message } }
const failed: PendingThreadCreation = { message, outcome: { kind: "failed", message, reason: "磁盘已满" } }

const detail = (given: { readonly turn?: object; readonly shows?: string; readonly status?: string }) =>
  ({
    latestTurn: given.turn ?? null,
    messages: given.shows === undefined ? [] : [{ id: given.shows }],
    session: given.status === undefined ? null : ({ status: given.status } as OrchestrationSession)
  }) as never

it.each([
  ["while it waits in the queue", queued, null, null, queued],
  ["once the computer has it, and nobody else speaks of it yet", null, delivered, null, delivered],
  ["while its first turn has not begun", null, delivered, detail({ shows: "first" }), delivered],
  ["no more once its message stands in a turn", null, delivered, detail({ shows: "first", turn: {} }), null],
  ["no more when its agent could not start", delivered, null, detail({ status: "error" }), null],
  ["as failed, whatever the computer shows", failed, null, detail({ shows: "first", turn: {} }), failed],
  ["no more when it was thrown away before it was sent", null, queued, null, null]
])("a new thread counts as being begun %s", (_, pending, previous, known, expected) => {
  expect(resolvePendingThreadCreation({ pending, previous, detail: known })).toBe(expected)
})
