import { OrchestrationEvent } from "@quarnix/contracts/orchestration/orchestrationEvents"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import * as Schema from "effect/Schema"
import { holdLimit } from "../../../scripts/limits.ts"
import { applyThreadDetailEvent } from "./applyThreadDetailEvent.ts"
import { activityFixture, at, threadFixture } from "./thread.testing.ts"

// How long it takes to fold a long thread's events, beside the parsing of their JSON, which nobody can save. Both are
// timed in turns, in this run, so that the ratio means the same on every machine.

const MAX_RATIO = 3
const ROUNDS = 20
const EVENTS = 10_000

/** Of four events of a turn, three write the answer and one reports a tool at work or how full the context is. */
const payloadOf = (index: number) => {
  const turnId = `turn-${Math.floor(index / 50)}`
  if (index % 4 !== 0) {
    return {
      type: "thread.message-sent",
      payload: {
        threadId: "t1",
        messageId: `message-${turnId}`,
        role: "assistant",
        text: "根据《民法典》第六百七十五条，借款人应当按照约定的期限返还借款。",
        turnId,
        streaming: index % 50 !== 49,
        createdAt: at(index),
        updatedAt: at(index)
      }
    }
  }
  const isReading = index % 50 === 48
  const given = { turnId, sequence: index, createdAt: at(index) }
  return {
    type: "thread.activity-appended",
    payload: {
      threadId: "t1",
      activity: isReading
        ? activityFixture(`a${index}`, {
            ...given,
            kind: "context-window.updated",
            payload: { usedTokens: index }
          })
        : activityFixture(`a${index}`, {
            ...given,
            payload: { itemType: "command_execution", detail: "cat 起诉状.md", data: { exitCode: 0 } }
          })
    }
  }
}

const text = JSON.stringify(
  Array.from({ length: EVENTS }, (_, index) => ({
    sequence: index,
    eventId: `e${index}`,
    aggregateKind: "thread",
    aggregateId: "t1",
    occurredAt: at(index),
    commandId: null,
    causationEventId: null,
    correlationId: null,
    metadata: {},
    ...payloadOf(index)
  }))
)
const events = Schema.decodeUnknownSync(Schema.Array(OrchestrationEvent))(JSON.parse(text))

const fold = () => {
  let thread: OrchestrationThread = threadFixture()
  for (const event of events) {
    const change = applyThreadDetailEvent(thread, event)
    if (change.kind === "updated") thread = change.thread
  }
  return thread
}

const time = (work: () => unknown): number => {
  const start = performance.now()
  work()
  return performance.now() - start
}

const floors: Array<number> = []
const folds: Array<number> = []
for (let round = 0; round < ROUNDS; round++) {
  floors.push(time(() => JSON.parse(text)))
  folds.push(time(fold))
}
// The fastest round is the one that nothing else on the machine disturbed.
const floor = Math.min(...floors)
holdLimit({
  what: `folding ${EVENTS} events into a conversation of ${fold().messages.length} messages`,
  measured: Math.min(...folds) / floor,
  most: MAX_RATIO,
  unit: "×",
  floor: `JSON.parse of them, ${floor.toFixed(1)} ms`
})
