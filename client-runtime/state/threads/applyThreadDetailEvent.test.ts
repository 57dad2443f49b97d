import type { OrchestrationEvent } from "@quarnix/contracts/orchestration/orchestrationEvents"
import type { OrchestrationThread } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import { describe, expect, it } from "vitest"
import { applyThreadDetailEvent } from "./applyThreadDetailEvent.ts"
import {
  activityFixture,
  at,
  checkpointFixture,
  eventFixture as event,
  messageFixture,
  sessionFixture,
  threadFixture,
  turnFixture
} from "./thread.testing.ts"

const fold = (thread: OrchestrationThread, ...events: ReadonlyArray<OrchestrationEvent>) =>
  events.reduce((current, next) => {
    const change = applyThreadDetailEvent(current, next)
    return change.kind === "updated" ? change.thread : current
  }, thread)

const said = (text: string, sequence: number, given: object = {}) =>
  event(
    "thread.message-sent",
    { messageId: "m1", role: "assistant", text, turnId: "turn1", streaming: true, ...given },
    sequence
  )

const sessionSet = (status: string, turnId: string | null = null) =>
  event("thread.session-set", { session: sessionFixture(status, turnId) })

const diff = (given: object = {}) =>
  event("thread.turn-diff-completed", { ...checkpointFixture(1), ...given }, 3)

const question = (id: string, minute: number) => messageFixture(id, { role: "user", createdAt: at(minute) })

const appended = (id: string, given: object = {}) =>
  event("thread.activity-appended", { activity: activityFixture(id, given) })

const reading = (id: string, turnId: string, sequence: number, usedTokens: unknown = 5) =>
  appended(id, { kind: "context-window.updated", payload: { usedTokens }, turnId, sequence })

const link = (number: number, given: object = {}) => ({
  host: "github.com",
  repository: "firm/site",
  number,
  url: `https://github.com/firm/site/pull/${number}`,
  source: "manual",
  linkedAt: at(0),
  snapshot: null,
  stack: null,
  ...given
})

const key = (number: number) => ({ host: "GitHub.com", repository: "Firm/Site", number })

describe("a message", () => {
  it("grows by what is streamed, and ends with its time", () => {
    const growing = fold(threadFixture(), said("借款", 1), said("合同", 2))
    expect(growing.messages).toMatchObject([{ text: "借款合同", streaming: true, updatedAt: at(1) }])
    const ended = fold(growing, said("", 3, { streaming: false }))
    expect(ended.messages).toMatchObject([{ text: "借款合同", streaming: false, updatedAt: at(3) }])
    const replaced = fold(growing, said("判决", 3, { streaming: false }))
    expect(replaced.messages).toMatchObject([{ text: "判决" }])
  })

  it("keeps its files, also when they are not named again", () => {
    const attachments = [
      { type: "file", id: "a", name: "借条.pdf", mimeType: "application/pdf", sizeBytes: 9 }
    ]
    const next = fold(
      threadFixture(),
      said("看", 1, { role: "user", attachments }),
      said("这份", 2, { role: "user" })
    )
    expect(next.messages).toMatchObject([{ text: "看这份", attachments }])
  })

  it("leaves the others and the turn untouched while it grows", () => {
    const before = fold(
      threadFixture({ messages: [messageFixture("m0")], checkpoints: [checkpointFixture(1)] }),
      said("借款", 1)
    )
    const after = fold(before, said("合同", 2))
    expect(after.messages[0]).toBe(before.messages[0])
    expect(after.latestTurn).toBe(before.latestTurn)
    expect(after.activities).toBe(before.activities)
    expect(after.checkpoints).toBe(before.checkpoints)
  })

  it("comes last however old it is, and its turn's checkpoint names it", () => {
    const messages = [messageFixture("m0", { createdAt: at(9) })]
    const next = fold(threadFixture({ messages, checkpoints: [checkpointFixture(1)] }), said("答", 1))
    expect(next.messages.map(({ id }) => id)).toEqual(["m0", "m1"])
    expect(next.checkpoints).toMatchObject([{ assistantMessageId: "m1" }])
  })
})

describe("the latest turn", () => {
  const running = { latestTurn: turnFixture("turn1"), session: sessionFixture("running", "turn1") }

  it.each<[string, object, OrchestrationEvent, object | null]>([
    ["starts with the first answer", {}, said("答", 2), { state: "running", startedAt: at(2) }],
    ["is not another turn's answer", running, said("答", 2, { turnId: "turn2" }), { turnId: "turn1" }],
    ["is not the user's message", {}, said("问", 2, { role: "user" }), null],
    [
      "goes on after a whole answer while the agent works on it",
      running,
      said("答", 2, { streaming: false }),
      { state: "running", completedAt: null, assistantMessageId: "m1" }
    ],
    [
      "ends with the answer otherwise",
      { latestTurn: turnFixture("turn1") },
      said("答", 2, { streaming: false }),
      { state: "completed", completedAt: at(2) }
    ],
    [
      "stays interrupted when the rest of the answer comes",
      { latestTurn: turnFixture("turn1", { state: "interrupted" }) },
      said("答", 2, { streaming: false }),
      { state: "interrupted" }
    ],
    [
      "starts with the session",
      running,
      sessionSet("running", "turn2"),
      { turnId: "turn2", state: "running", startedAt: at(50) }
    ],
    ["goes on while a session starts", running, sessionSet("starting"), { state: "running" }],
    ["ends with the session", running, sessionSet("stopped"), { state: "interrupted", completedAt: at(50) }],
    [
      "is not completed twice",
      { latestTurn: turnFixture("turn1", { state: "error", completedAt: at(4) }) },
      sessionSet("ready"),
      { state: "error", completedAt: at(4) }
    ],
    [
      "is interrupted by its own interrupt",
      running,
      event("thread.turn-interrupt-requested", { turnId: "turn1" }, 3),
      { state: "interrupted", completedAt: at(3) }
    ],
    [
      "is not interrupted by another's",
      running,
      event("thread.turn-interrupt-requested", { turnId: "turn2" }, 3),
      { state: "running" }
    ],
    [
      "ends with its checkpoint",
      { latestTurn: turnFixture("turn1") },
      diff({ status: "error" }),
      { state: "error", completedAt: at(1) }
    ],
    ["outlives a checkpoint made on the way", running, diff(), { state: "running" }]
  ])("%s", (_, given, next, expected) => {
    const { latestTurn } = fold(threadFixture(given), next)
    if (expected === null) expect(latestTurn).toBeNull()
    else expect(latestTurn).toMatchObject(expected)
  })
})

it("a checkpoint that is missing never takes the place of one that is there", () => {
  // The computer has already said that the next turn has no checkpoint.
  const later = checkpointFixture(2, { status: "missing" })
  const ready = fold(threadFixture({ checkpoints: [later] }), diff({ status: "missing" }), diff())
  expect(ready.checkpoints.map(({ status, turnId }) => [turnId, status])).toEqual([
    ["turn1", "ready"],
    ["turn2", "missing"]
  ])
  expect(applyThreadDetailEvent(ready, diff({ status: "missing" }))).toEqual({ kind: "unchanged" })
})

describe("going back", () => {
  const thread = threadFixture({
    messages: [
      messageFixture("import:1", { role: "user" }),
      question("q2", 2),
      question("q1", 1),
      messageFixture("a1", { turnId: "turn1" }),
      messageFixture("a2", { turnId: "turn2" }),
      question("q3", 3),
      messageFixture("notice", { role: "system", turnId: "turn3" }),
      messageFixture("a3", { turnId: "turn3" })
    ],
    activities: [activityFixture("x", { turnId: "turn3" }), activityFixture("y", { turnId: "turn1" })],
    checkpoints: [1, 2, 3].map((turn) => checkpointFixture(turn)),
    latestTurn: turnFixture("turn3")
  })

  it.each<[number, Array<string>, string | undefined]>([
    [2, ["import:1", "q2", "q1", "a1", "a2", "notice"], "turn2"],
    [1, ["import:1", "q1", "a1", "notice"], "turn1"],
    [0, ["import:1", "notice"], undefined]
  ])("to %i turns keeps theirs alone", (turnCount, messages, turnId) => {
    const next = fold(thread, event("thread.reverted", { turnCount }))
    expect(next.messages.map(({ id }) => id)).toEqual(messages)
    expect(next.latestTurn?.turnId).toBe(turnId)
    expect(next.activities.map(({ id }) => id)).toEqual(turnCount > 0 ? ["y"] : [])
  })
})

describe("the log of activities", () => {
  it("is the same whether it was built step by step or from a snapshot each time", () => {
    const events = [
      appended("c", { sequence: 3 }),
      appended("e", { sequence: 5 }),
      appended("late"),
      appended("d", { sequence: 4 }),
      appended("b", { createdAt: at(1) }),
      appended("a", { createdAt: at(1) }),
      appended("c", { sequence: 6, summary: "again" }),
      reading("r1", "turn1", 9),
      reading("r2", "turn2", 8),
      reading("r3", "turn1", 7),
      reading("r4", "turn1", 10, "no number"),
      appended("f", { createdAt: at(2) }),
      appended("f", { createdAt: at(2) }),
      event("thread.reverted", { turnCount: 0 }),
      appended("g", { createdAt: at(2) })
    ]
    let stepwise = threadFixture()
    for (const next of events) {
      const fromSnapshot = fold({ ...stepwise, activities: stepwise.activities.slice() }, next)
      stepwise = fold(stepwise, next)
      expect(stepwise.activities).toEqual(fromSnapshot.activities)
    }
    const beforeRevert = fold(threadFixture(), ...events.slice(0, -2))
    expect(beforeRevert.activities.map(({ id }) => id)).toEqual([
      "d",
      "e",
      "c",
      "r3",
      "r2",
      "r4",
      "late",
      "a",
      "b",
      "f"
    ])
  })
})

describe("pull requests", () => {
  const thread = threadFixture({
    pullRequests: [link(1), link(2)],
    linkedPullRequest: { projectId: "p1", repository: "firm/site", number: 1, url: link(1).url }
  })

  it("are known by their key, and the thread stays bound only to one it is linked to", () => {
    const relinked = fold(thread, event("thread.pull-request-linked", { link: link(1, key(1)) }))
    expect(relinked.pullRequests.map(({ number }) => number)).toEqual([2, 1])
    expect(relinked.linkedPullRequest).toBe(thread.linkedPullRequest)
    const unlinked = fold(relinked, event("thread.pull-request-unlinked", key(1)))
    expect(unlinked.pullRequests.map(({ number }) => number)).toEqual([2])
    expect(unlinked.linkedPullRequest).toBeNull()
  })

  it("that are not linked are not synchronized", () => {
    const snapshot = {
      state: "open",
      title: "t",
      headBranch: "h",
      baseBranch: "b",
      isDraft: false,
      updatedAt: null,
      syncedAt: at(1)
    }
    const synced = (number: number) =>
      event("thread.pull-request-synced", { ...key(number), snapshot, stack: null })
    expect(applyThreadDetailEvent(thread, synced(3)).kind).toBe("unchanged")
    expect(fold(thread, synced(2)).pullRequests).toMatchObject([{ snapshot: null }, { snapshot }])
  })
})

it.each<[string, object, OrchestrationEvent, object]>([
  [
    "a user's return to a settled thread is dated",
    { settledOverride: "settled", settledAt: at(1) },
    event("thread.unsettled", { reason: "user" }, 5),
    { settledOverride: "active", settledAt: null, unsettledAt: at(5) }
  ],
  [
    "a second return keeps the date of the first",
    { settledOverride: "active", unsettledAt: at(1) },
    event("thread.unsettled", { reason: "activity" }, 5),
    { settledOverride: null, unsettledAt: at(1) }
  ],
  [
    "an absent field stays, and null clears",
    { title: "旧", branch: "main" },
    event("thread.meta-updated", { branch: null }, 5),
    { title: "旧", branch: null, updatedAt: at(5) }
  ],
  [
    "pinning keeps the place it had",
    { pinOrderKey: "a" },
    event("thread.pinned", { pinnedAt: at(5) }, 5),
    { pinnedAt: at(5), pinOrderKey: "a" }
  ],
  [
    "stopping the session leaves the turn to the session's own event",
    { session: sessionFixture("running", "turn1"), latestTurn: turnFixture("turn1") },
    event("thread.session-stop-requested", {}, 5),
    {
      session: { status: "stopped", activeTurnId: null, updatedAt: at(5) },
      latestTurn: { state: "running" }
    }
  ]
])("%s", (_, given, next, expected) => {
  expect(fold(threadFixture(given), next)).toMatchObject(expected)
})
