import * as Schema from "effect/Schema"
import { holdLimit } from "../../scripts/limits.ts"
import { OrchestrationShellSnapshot } from "./orchestrationReadModel.ts"
import { OrchestrationThreadStreamItem } from "./orchestrationStreams.ts"
import { at, encodedShellSnapshot } from "./shellSnapshot.testing.ts"

// How much longer it takes to read what a computer sends than to parse its JSON alone. Both are timed in turns,
// in this run, so that the ratio means the same on every machine.

const MAX_RATIO = 4
const ROUNDS = 200

const answerMeta = {
  citations: ["起诉状.md", "借条.pdf", "转账记录.xlsx"].map((label, index) => ({
    marker: `[${index + 1}]`,
    kind: "source_file",
    sourceId: `source-${index}`,
    label,
    path: `证据/${label}`
  })),
  runReceipt: { model: "gpt-5.6-sol", inputTokens: 18_230, outputTokens: 941 },
  segment: { index: 0, final: true }
}

/** A turn mostly writes its answer piece by piece, reports a tool at work now and then, and ends with its sources. */
const threadEvent = (index: number) => {
  const envelope = {
    sequence: index,
    eventId: `event-${index}`,
    aggregateKind: "thread",
    aggregateId: "thread-1",
    occurredAt: at(index),
    commandId: null,
    causationEventId: null,
    correlationId: null,
    metadata: {}
  }
  const turn = Math.floor(index / 50)
  const turnId = `turn-${turn}`
  const isLast = index % 50 === 49
  const event =
    index % 4 === 0
      ? {
          ...envelope,
          type: "thread.activity-appended",
          payload: {
            threadId: "thread-1",
            activity: {
              id: `activity-${index}`,
              tone: "tool",
              kind: "tool.completed",
              summary: "读取文件",
              payload: { itemType: "command_execution", detail: "cat 起诉状.md", data: { exitCode: 0 } },
              turnId,
              sequence: index,
              createdAt: at(index)
            }
          }
        }
      : {
          ...envelope,
          type: "thread.message-sent",
          payload: {
            threadId: "thread-1",
            messageId: `message-${turn}`,
            role: "assistant",
            text: "根据《民法典》第六百七十五条，借款人应当按照约定的期限返还借款。",
            turnId,
            streaming: !isLast,
            createdAt: at(index),
            updatedAt: at(index),
            ...(isLast && { veskora: answerMeta })
          }
        }
  return { kind: "event", event }
}

const time = (work: () => void): number => {
  const start = performance.now()
  work()
  return performance.now() - start
}

/** Read as the socket reads it: by the schema's JSON codec. */
const measure = (name: string, schema: Schema.ConstraintDecoder<unknown>, document: unknown) => {
  const text = JSON.stringify(document)
  const decode = Schema.decodeUnknownSync(Schema.toCodecJson(schema))
  const floors: Array<number> = []
  const reads: Array<number> = []
  for (let round = 0; round < ROUNDS; round++) {
    floors.push(time(() => JSON.parse(text)))
    reads.push(time(() => decode(JSON.parse(text))))
  }
  // The fastest round is the one that nothing else on the machine disturbed.
  const floor = Math.min(...floors)
  holdLimit({
    what: `reading ${name}`,
    measured: Math.min(...reads) / floor,
    most: MAX_RATIO,
    unit: "×",
    floor: `JSON.parse alone, ${floor.toFixed(2)} ms for ${(text.length / 1000).toFixed(0)} KB`
  })
}

measure("a list view of 500 threads", OrchestrationShellSnapshot, encodedShellSnapshot(500))
measure(
  "a thread of 2,000 events",
  Schema.Array(OrchestrationThreadStreamItem),
  Array.from({ length: 2_000 }, (_, index) => threadEvent(index))
)
