import * as Exit from "effect/Exit"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { OrchestrationEvent } from "./orchestration/orchestrationEvents.ts"
import { OrchestrationThread, OrchestrationThreadShell } from "./orchestration/orchestrationReadModel.ts"
import { OrchestrationProjectShell } from "./orchestration/projects.ts"
import { at, encodedShellSnapshot } from "./orchestration/shellSnapshot.testing.ts"
import { VeskoraAssistantCard } from "./product/assistantSnapshot.ts"
import { VeskoraWorkbenchEvent } from "./product/workbenchMethods.ts"

const list = encodedShellSnapshot(1)
const thread = {
  ...list.threads[0],
  title: "  民间借贷纠纷 ",
  linkedPullRequest: {
    projectId: "p1",
    repository: "office/letters",
    number: 3,
    url: "https://code.example/3"
  },
  deletedAt: null,
  messages: [
    {
      id: "m1",
      role: "user",
      text: " 请看借条 ",
      attachments: [{ type: "file", id: "a1", name: "借条.pdf", mimeType: "application/pdf", sizeBytes: 9 }],
      turnId: "turn-1",
      streaming: false,
      createdAt: at(0),
      updatedAt: at(1),
      veskora: { segment: { index: 0, final: true } }
    }
  ],
  activities: [
    {
      id: "e1",
      tone: "tool",
      kind: "tool.completed",
      summary: "读取文件",
      payload: { data: [1, { exitCode: 0 }] },
      turnId: null,
      sequence: 4,
      createdAt: at(0)
    }
  ],
  checkpoints: []
}
const event = {
  sequence: 7,
  eventId: "e7",
  aggregateKind: "thread",
  aggregateId: "t1",
  occurredAt: at(7),
  commandId: null,
  causationEventId: null,
  correlationId: null,
  metadata: { origin: { surface: "mobile" } },
  type: "thread.turn-start-requested",
  payload: { threadId: "t1", messageId: "m1", createdAt: at(7) }
}
const hearing = {
  key: "k1",
  eventId: "e1",
  title: "开庭",
  kind: "hearing",
  startsAt: "2026-05-13",
  endsAt: "2026-05-15",
  location: null,
  deadline: { rolledOver: true, legalBasis: null }
}
const card = {
  id: "c1",
  version: 2,
  status: "waiting",
  class: "confirm",
  kind: "deadline",
  projectId: "p1",
  headline: [{ text: "上诉期到 5 月 13 日", strong: true }, "，请确认"],
  sources: [{ label: "判决书", resourceId: "r1" }],
  createdAt: at(1),
  payload: { dates: [{ at: at(2) }] },
  result: { summary: "已登记", canUndo: true },
  progress: { done: 1, total: 3 }
}
const TurnStartRequested = OrchestrationEvent.members.find(
  ({ fields }) => fields.type.literal === event.type
)!

const ODD = [undefined, null, true, -1, 1.5, "", "  ", " x ", "settled", [], [null], {}, { later: 1 }]

/** The record with one odd value somewhere, without one of its fields, with one more, or with its fields turned round. */
const variants = (value: unknown): ReadonlyArray<unknown> => {
  if (typeof value !== "object" || value === null) return ODD
  if (Array.isArray(value)) {
    return [
      ...ODD,
      ...value.flatMap((entry, index) => variants(entry).map((other) => value.with(index, other)))
    ]
  }
  const fields = Object.entries(value)
  return [
    ...ODD,
    { ...value, later: 1 },
    Object.fromEntries(fields.toReversed()),
    ...fields.map(([name]) => Object.fromEntries(fields.filter(([other]) => other !== name))),
    ...fields.flatMap(([name, field]) => variants(field).map((other) => ({ ...value, [name]: other })))
  ]
}

describe("records that are quick to read", () => {
  it.each<readonly [string, Schema.Codec<unknown, unknown>, unknown]>([
    ["a case of the list", OrchestrationProjectShell, list.projects[0]],
    ["a conversation of the list", OrchestrationThreadShell, list.threads[0]],
    ["a conversation", OrchestrationThread, thread],
    ["an event", TurnStartRequested, event],
    ["a date", VeskoraWorkbenchEvent, hearing],
    ["a steward's card", VeskoraAssistantCard, card]
  ])("are what the library reads: %s", (_, schema, sample) => {
    const quick = Schema.toCodecJson(schema)
    const read = Schema.decodeUnknownExit(quick)
    const readByLibrary = Schema.decodeUnknownExit(Schema.make<typeof quick>(quick.ast).annotate({}))
    expect(Exit.isSuccess(read(sample))).toBe(true)
    for (const variant of [sample, ...variants(sample)]) {
      const [found, expected] = [read(variant), readByLibrary(variant)]
      expect(String(found), JSON.stringify(variant)).toBe(String(expected))
    }
  })
})
