import * as Result from "effect/Result"
import * as Schema from "effect/Schema"
import { describe, expect, it } from "vitest"
import { WS_METHODS } from "../rpc/wsMethods.ts"
import { VeskoraAssistantSnapshot } from "./assistantSnapshot.ts"
import { VeskoraAttachmentRef } from "./attachmentChunks.ts"
import { VeskoraCaseActionItems } from "./caseMethods.ts"
import { ProductRpcs } from "./productRpcs.ts"

const decodes = (schema: Schema.Top, value: unknown) =>
  Result.isSuccess(Schema.decodeUnknownResult(schema as Schema.Codec<unknown>)(value))

const ids = (count: number) => Array.from({ length: count }, (_, index) => `a-${index}`)
const task = { commandId: "m-1", projectId: "p", title: "举证" }
const answer = { commandId: "m-1", cardId: "c", version: 1 }

it("offers every method that the table lists for the product", () => {
  const listed = Object.values(WS_METHODS).filter((method) => method.startsWith("veskora."))
  expect(new Set(ProductRpcs.requests.keys())).toEqual(new Set(listed))
})

describe("a request", () => {
  it.each([
    ["no attachment to ask about", WS_METHODS.veskoraAttachmentsStatus, { attachmentIds: [] }, false],
    ["eight of them", WS_METHODS.veskoraAttachmentsStatus, { attachmentIds: ids(8) }, true],
    ["nine of them", WS_METHODS.veskoraAttachmentsStatus, { attachmentIds: ids(9) }, false],
    ["an id in upper case", WS_METHODS.veskoraAttachmentsStatus, { attachmentIds: ["A"] }, false],
    ["nothing to discard", WS_METHODS.veskoraAttachmentsDiscard, {}, true],
    ["a task without a due date", WS_METHODS.veskoraWorkbenchCreateTask, { ...task, dueOn: null }, true],
    ["a task that leaves its due date out", WS_METHODS.veskoraWorkbenchCreateTask, task, false],
    [
      "an answer of no option and no text",
      WS_METHODS.veskoraAssistantAnswer,
      { ...answer, optionIds: [], text: null },
      true
    ],
    ["an answer that leaves its options out", WS_METHODS.veskoraAssistantAnswer, answer, false],
    [
      "a decision with null for a choice",
      WS_METHODS.veskoraAssistantDecide,
      { ...answer, decision: "approve", patch: { projectId: null } },
      false
    ],
    [
      "a finding set back to undecided",
      WS_METHODS.veskoraReviewDecide,
      { findingId: "f", decision: "pending", rewrittenText: null },
      false
    ],
    ["the release of everything", WS_METHODS.veskoraImagesRelease, {}, true]
  ] as const)("%s", (_, method, payload, accepted) => {
    expect(decodes(ProductRpcs.requests.get(method)!.payloadSchema, payload)).toBe(accepted)
  })
})

describe("an answer", () => {
  const empty = { data: "", totalBytes: 0, version: "1", name: "n", mimeType: "m" }
  const filed = { outcome: "filed", projectId: "p", projectTitle: "t", cardId: null }
  it.each([
    ["an empty case file", WS_METHODS.veskoraCaseFilesReadChunk, empty, true],
    ["an empty attachment, which cannot be", WS_METHODS.veskoraAttachmentsReadChunk, empty, false],
    ["a note in a case", WS_METHODS.veskoraCaptureNote, { ...filed, artifactId: "a" }, true],
    ["a note in a case, but nowhere in it", WS_METHODS.veskoraCaptureNote, filed, false],
    ["a registration that says nothing", WS_METHODS.veskoraRegisterDevice, null, true]
  ] as const)("%s", (_, method, reply, accepted) => {
    expect(decodes(ProductRpcs.requests.get(method)!.successSchema, reply)).toBe(accepted)
  })
})

it("takes a longer name back than it lets a phone send", () => {
  const attachment = { type: "file", id: "a", name: "名".repeat(161), mimeType: "m", sizeBytes: 1 }
  const begin = { ...attachment, sha256: "0".repeat(64) }
  expect(decodes(VeskoraAttachmentRef, attachment)).toBe(true)
  expect(
    decodes(ProductRpcs.requests.get(WS_METHODS.veskoraAttachmentsBeginUpload)!.payloadSchema, begin)
  ).toBe(false)
})

describe("what waits in a case", () => {
  const event = {
    kind: "event",
    key: "k",
    eventId: "e",
    title: "开庭",
    startsAt: "2026-05-01",
    overdueDays: 0
  }
  const decode = Schema.decodeUnknownResult(VeskoraCaseActionItems)

  it("drops what a newer computer adds, and keeps the rest", () => {
    const items = [event, { kind: "hologram", key: "h" }, null, 7, { kind: 3 }, event]
    expect(decode(items)).toMatchObject({ success: [event, event] })
  })

  it("fails as a whole when a known action is damaged", () => {
    const { eventId: _, ...damaged } = event
    expect(Result.isFailure(decode([event, damaged]))).toBe(true)
  })

  it("is written whole", () => {
    expect(Schema.encodeSync(VeskoraCaseActionItems)([event, event] as VeskoraCaseActionItems)).toEqual([
      event,
      event
    ])
  })
})

describe("the steward's snapshot", () => {
  const oldest = {
    generatedAt: "2026-05-01T08:00:00.000Z",
    today: "2026-05-01",
    runtimeStage: "idle",
    patrol: {},
    waiting: [],
    doing: [],
    doneToday: [],
    waitingCount: 0,
    routines: [],
    truncated: false
  }
  const card = {
    id: "c",
    version: 2,
    status: "pending",
    class: "confirm",
    kind: "k",
    headline: [],
    createdAt: ""
  }
  const decode = Schema.decodeUnknownSync(VeskoraAssistantSnapshot)

  it("of an older computer has nothing but the lists", () => {
    expect(decode(oldest)).toEqual(oldest)
  })

  it("of a newer one keeps cards of unknown kinds with their content, and none of its new fields", () => {
    const strange = { ...card, kind: "teleport", status: "quantum", payload: [{ deep: 1 }], result: null }
    expect(decode({ ...oldest, waiting: [{ ...strange, aura: 1 }], weather: "雨" })).toEqual({
      ...oldest,
      waiting: [strange]
    })
  })

  it("shows of a damaged card what can be read, and counts one that can't be told from others", () => {
    const damaged = { ...card, version: "two", headline: "拟发函", result: { summary: 7 } }
    const waiting = [card, damaged, { ...card, id: null }]
    const { version: _, ...rest } = card
    const read = { ...rest, headline: [{ text: "拟发函" }], result: { summary: "7", canUndo: false } }
    const snapshot = decode({ ...oldest, waiting })
    expect(snapshot).toEqual({ ...oldest, waiting: [card, read], leftOut: 1 })
    // Still counted when the phone has stored the answer and reads it again.
    expect(decode(Schema.encodeSync(VeskoraAssistantSnapshot)(snapshot))).toEqual(snapshot)
  })
})
