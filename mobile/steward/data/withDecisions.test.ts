import type { VeskoraAssistantDecision } from "@quarnix/contracts/product/assistantMethods"
import type {
  VeskoraAssistantCard,
  VeskoraAssistantSnapshot
} from "@quarnix/contracts/product/assistantSnapshot"
import { expect, it } from "vitest"
import type { Decision } from "../../mailbox/decision"
import { QUIET_SNAPSHOT } from "./stewardSnapshot.testing"
import { withDecisions } from "./withDecisions"

const card = (id: string, fields: Partial<VeskoraAssistantCard> = {}): VeskoraAssistantCard => ({
  id,
  version: 2,
  status: "pending",
  class: "confirm",
  kind: "deadline_add",
  headline: [],
  createdAt: "2026-03-02T08:00:00Z",
  ...fields
})

const SNAPSHOT: VeskoraAssistantSnapshot = {
  ...QUIET_SNAPSHOT,
  generatedAt: "2026-03-02T09:00:00Z",
  waiting: [card("appeal"), card("letter")],
  waitingCount: 2,
  doing: [card("export", { status: "executing" })],
  doneToday: [card("filed", { status: "done" })],
  infoCards: [card("notice", { class: "info", kind: "finding" })],
  snoozed: []
}

const queued: Omit<Decision, "op" | "payload"> = {
  environmentId: "office",
  id: "m-1",
  decidedAt: "2026-03-02T09:01:00Z",
  isQueued: true,
  doneAt: null
}
const asked = { ...queued, isQueued: false }
const done = { ...asked, doneAt: 7 }

const decision = (
  when: typeof queued,
  cardId: string,
  decided: VeskoraAssistantDecision,
  more: { readonly version?: number; readonly patch?: object; readonly reply?: unknown } = {}
): Decision => ({
  ...when,
  op: "assistant.decide",
  payload: {
    commandId: when.id,
    cardId,
    version: more.version ?? 2,
    decision: decided,
    ...(more.patch && { patch: more.patch })
  },
  reply: more.reply
})

/** The ids in each list: waiting, doing, done, notices, snoozed. */
const lists = ({ doing, doneToday, infoCards, snoozed, waiting }: VeskoraAssistantSnapshot) =>
  [waiting, doing, doneToday, infoCards, snoozed].map((cards) => cards?.map(({ id }) => id).join(" "))

const unchanged = lists(SNAPSHOT)

it.each<readonly [string, Decision, ReadonlyArray<string | undefined>, ReadonlyArray<string>]>([
  ["stays while the computer is asked", decision(asked, "appeal", "approve"), unchanged, []],
  [
    "is under way once the computer will find it",
    decision(queued, "appeal", "approve"),
    ["letter", "appeal export", "filed", "notice", ""],
    ["appeal"]
  ],
  [
    "is put aside",
    decision(queued, "letter", "snooze"),
    ["appeal", "export", "filed", "notice", "letter"],
    ["letter"]
  ],
  [
    "is gone once dismissed",
    decision(done, "notice", "dismiss"),
    ["appeal letter", "export", "filed", "", ""],
    []
  ],
  [
    "stands where the computer says",
    decision(done, "appeal", "approve", {
      reply: { ok: true, card: card("appeal", { version: 3, status: "done" }) }
    }),
    ["letter", "export", "appeal filed", "notice", ""],
    []
  ],
  [
    "waits again where the computer has failed",
    decision(done, "appeal", "approve", {
      reply: { ok: true, card: card("appeal", { version: 3, status: "failed" }) }
    }),
    unchanged,
    []
  ],
  [
    "is a notice again once it is taken back",
    decision(done, "notice", "undo", {
      reply: { ok: true, card: card("notice", { version: 3, class: "info", kind: "finding" }) }
    }),
    unchanged,
    []
  ],
  [
    "waits anew when the steward has changed it",
    decision(queued, "appeal", "approve", { version: 1 }),
    unchanged,
    []
  ]
])("a decided card %s", (_, decided, expected, queuedIds) => {
  const shown = withDecisions(SNAPSHOT, [decided])
  expect(lists(shown.snapshot)).toEqual(expected)
  expect(shown.snapshot.waitingCount).toBe(shown.snapshot.waiting.length)
  expect(shown.queuedIds).toEqual(queuedIds)
})

it("what was given to another case stands there while its computer sleeps", () => {
  const payload = { candidates: [{ projectId: "b", title: "林知夏诉栎岸" }] }
  const paper = card("paper", {
    kind: "file_triage",
    projectId: "a",
    projectTitle: "周砚秋诉贺临川",
    payload
  })
  const moved = decision(queued, "paper", "approve", { patch: { triageProjectId: "b" } })
  const { snapshot } = withDecisions({ ...SNAPSHOT, waiting: [paper] }, [moved])
  expect(snapshot.doing[0]).toMatchObject({ projectId: "b", projectTitle: "林知夏诉栎岸" })
})

it("what is to be taken back stays in its place, and says so, until its computer has done it", () => {
  const doneToday = ["传票", "话术"].map((text) =>
    card(text, { status: "done", headline: [{ text }], result: { summary: "已归档", canUndo: true } })
  )
  const { queuedIds, snapshot } = withDecisions({ ...SNAPSHOT, doneToday }, [
    decision(queued, "话术", "undo")
  ])
  const result = { summary: "已归档 话术，待撤销", canUndo: false }
  expect(snapshot.doneToday).toEqual([doneToday[0], { ...doneToday[1], result }])
  expect(queuedIds).toEqual(["话术"])
})

it("a prompt is a message from the moment at which it was written", () => {
  const prompt: Decision = {
    ...queued,
    op: "assistant.sendPrompt",
    payload: { commandId: "m-1", text: "盘点今天的期限" }
  }
  const { queuedIds, snapshot } = withDecisions(SNAPSHOT, [prompt])
  expect(snapshot.messages).toEqual([
    { id: "queued-m-1", role: "user", content: "盘点今天的期限", createdAt: "2026-03-02T09:01:00Z" }
  ])
  expect(queuedIds).toEqual(["queued-m-1"])
})

it("a prompt that the computer already shows stands there once, and its repetition too", () => {
  const prompt = (id: string): Decision => ({
    ...done,
    id,
    op: "assistant.sendPrompt",
    payload: { commandId: id, text: "继续" }
  })
  const said = (id: string, createdAt: string) => ({ id, role: "user", content: "继续", createdAt })
  const messages = [said("old", "2026-03-02T09:00:50Z"), said("new", "2026-03-02T09:00:58Z")]
  const shown = withDecisions({ ...SNAPSHOT, messages }, [prompt("m-1"), prompt("m-2"), prompt("m-3")])
  expect(shown.snapshot.messages?.map(({ id }) => id)).toEqual(["old", "new", "queued-m-2", "queued-m-3"])
})

it("a prompt is found also at a computer whose clock is minutes behind", () => {
  const prompt: Decision = {
    ...done,
    op: "assistant.sendPrompt",
    payload: { commandId: "m-1", text: "继续" }
  }
  const messages = [{ id: "there", role: "user", content: "继续", createdAt: "2026-03-02T08:51:02Z" }]
  const shown = withDecisions({ ...SNAPSHOT, messages }, [prompt], -600_000)
  expect(shown.snapshot.messages).toEqual(messages)
})
