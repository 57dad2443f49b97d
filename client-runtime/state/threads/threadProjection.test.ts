import type { OrchestrationThreadDetailSnapshot } from "@quarnix/contracts/orchestration/orchestrationReadModel"
import type { OrchestrationThreadStreamItem } from "@quarnix/contracts/orchestration/orchestrationStreams"
import { describe, expect, it } from "vitest"
import {
  activityFixture,
  checkpointFixture,
  eventFixture,
  messageFixture,
  snapshotFixture,
  threadFixture
} from "./thread.testing.ts"
import {
  afterConnectionWithCards,
  afterFailure,
  afterItem,
  afterLoadingOlder,
  afterPhase,
  afterSubscribing,
  afterSubscribingUnmarked,
  cachedThreadState,
  countTurns,
  EMPTY_ENVIRONMENT_THREAD_STATE,
  type EnvironmentThreadState,
  olderTurnsCursor,
  stateFromCache,
  type ThreadProjection,
  threadProjection,
  turnsToSendAgain,
  whileLoadingOlder,
  withoutEarlierTurns
} from "./threadProjection.ts"

type Step = (projection: ThreadProjection) => ThreadProjection

const opened = (state: Partial<EnvironmentThreadState> = {}, sequence = 10) =>
  threadProjection({ ...EMPTY_ENVIRONMENT_THREAD_STATE, ...state }, sequence)

const run = (projection: ThreadProjection, ...steps: ReadonlyArray<Step>) =>
  steps.reduce((current, step) => step(current), projection)

const data = threadFixture()

const item =
  (next: OrchestrationThreadStreamItem): Step =>
  (projection) =>
    afterItem(projection, next)
const event = (...args: Parameters<typeof eventFixture>) =>
  item({ kind: "event", event: eventFixture(...args) })
const snapshot = (next: OrchestrationThreadDetailSnapshot) => item({ kind: "snapshot", snapshot: next })
const phase =
  (next: "synchronizing" | "ready" | "disconnected"): Step =>
  (projection) =>
    afterPhase(projection, next)
const fails: Step = (projection) => afterFailure(projection, "no")
const expectMark: Step = (projection) => ({ ...projection, awaitsMarker: true })
const synchronized = item({ kind: "synchronized" })
const archived = event("thread.archived", { archivedAt: "x" }, 11)

const titled = (title: string) =>
  threadFixture({ title, messages: [messageFixture("m1"), messageFixture(title)] })

const older = (threadSequence: number) =>
  snapshotFixture(threadSequence, {
    page: { beforeCursor: "c0", hasMore: true, snapshotSequence: threadSequence, threadSequence },
    thread: {
      messages: [messageFixture("m1"), messageFixture("m3", { text: "older" })],
      activities: [activityFixture("a1"), activityFixture("a3")],
      checkpoints: [checkpointFixture(1), checkpointFixture(3)]
    }
  })

const brief = ({ state }: ThreadProjection) =>
  [
    state.data?.messages.map(({ text }) => text).join(" "),
    state.page?.beforeCursor,
    ...(state.page?.loadingOlder ? ["loading"] : [])
  ].join(" | ")

const loaded =
  (threadSequence: number, epoch = 0): Step =>
  (projection) =>
    afterLoadingOlder(projection, epoch, older(threadSequence))

describe("the status of a thread", () => {
  it.each<[string, Partial<EnvironmentThreadState>, ReadonlyArray<Step>, string]>([
    ["connecting", { data, status: "cached" }, [phase("synchronizing")], "synchronizing"],
    ["connecting with an error", { data, status: "cached" }, [fails, phase("synchronizing")], "cached no"],
    ["connecting when deleted", { status: "deleted" }, [phase("synchronizing")], "deleted"],
    ["connected while live", { data, status: "live" }, [phase("ready")], "live"],
    ["connected while cached", { data, status: "cached" }, [phase("ready")], "synchronizing"],
    ["lost", { data, status: "live" }, [phase("disconnected")], "cached"],
    ["lost without a thread", { status: "synchronizing" }, [phase("disconnected")], "empty"],
    ["lost with an error", { data, status: "live" }, [fails, phase("disconnected")], "cached no"],
    ["subscribing again after an error", { data }, [fails, afterSubscribing], "synchronizing"],
    ["subscribed, without a mark to wait for", { data }, [afterSubscribingUnmarked], "live"],
    ["subscribed without a thread", { status: "synchronizing" }, [afterSubscribingUnmarked], "synchronizing"],
    ["an event before the mark", { data }, [expectMark, archived], "synchronizing"],
    ["the mark", { data }, [expectMark, archived, synchronized], "live"],
    ["the mark without a thread", { status: "synchronizing" }, [expectMark, synchronized], "synchronizing"],
    ["an event without a mark", { data }, [archived], "live"],
    ["news while an error is shown", { data }, [fails, archived, synchronized], "cached no"],
    [
      "deleted on the computer",
      { data, status: "live" },
      [event("thread.deleted", { deletedAt: "x" }, 11)],
      "deleted"
    ],
    ["deleted before anything was known", {}, [event("thread.deleted", { deletedAt: "x" }, 11)], "deleted"],
    ["a deleted thread that comes back", { status: "deleted" }, [snapshot(snapshotFixture(3))], "live"]
  ])("%s", (_, state, steps, expected) => {
    const { error, status } = run(opened(state), ...steps).state
    expect([status, error].filter(Boolean).join(" ")).toBe(expected)
  })

  it.each<[EnvironmentThreadState["status"], boolean, EnvironmentThreadState["status"]]>([
    ["live", true, "live"],
    ["live", false, "empty"],
    ["synchronizing", true, "cached"],
    ["deleted", false, "deleted"]
  ])("%s (with a thread: %s) opens again as %s", (status, withData, expected) => {
    const state = { ...EMPTY_ENVIRONMENT_THREAD_STATE, status, ...(withData && { data }), error: "no" }
    expect(cachedThreadState(state)).toMatchObject({ status: expected, error: undefined })
  })
})

describe("what the computer sends", () => {
  it("counts once, and a snapshot counts however old it is", () => {
    const projection = opened({ data }, 11)
    expect(run(projection, archived)).toBe(projection)
    expect(run(projection, snapshot(snapshotFixture(3)), event("thread.unarchived", {}, 4)).sequence).toBe(4)
  })

  it("disturbs nobody where nothing changes", () => {
    const waiting = run(opened({ data }), afterSubscribing)
    expect(run(waiting, afterSubscribing, phase("synchronizing"), phase("ready"))).toBe(waiting)
  })

  it("leaves what it says again the same object", () => {
    const held = titled("a")
    const again = run(opened({ data: held }), snapshot({ snapshotSequence: 20, thread: titled("a") }))
    expect(again.state.data).toBe(held)
    const changed = run(opened({ data: held }), snapshot({ snapshotSequence: 20, thread: titled("b") }))
    expect(changed.state.data).toEqual(titled("b"))
    expect(changed.state.data?.messages[0]).toBe(held.messages[0])
  })
})

describe("earlier turns", () => {
  const newestTurns = snapshotFixture(10, {
    page: { beforeCursor: "c1", hasMore: true, snapshotSequence: 10 },
    thread: {
      messages: [messageFixture("m3", { text: "newer" }), messageFixture("m4")],
      activities: [activityFixture("a3")],
      checkpoints: [checkpointFixture(3)]
    }
  })
  const newest = stateFromCache(newestTurns)
  const sixth = snapshotFixture(12, {
    page: { beforeCursor: "c5", hasMore: true, snapshotSequence: 12 },
    thread: { messages: [messageFixture("m6")] }
  })
  const says = (messageId: string, sequence: number, role = "assistant") =>
    event(
      "thread.message-sent",
      { messageId, role, text: messageId, turnId: null, streaming: false },
      sequence
    )
  const grows = event(
    "thread.message-sent",
    { messageId: "m4", role: "assistant", text: "+", turnId: null, streaming: true },
    11
  )

  it.each<[string, ReadonlyArray<Step>, string]>([
    ["come in front, and what is held stays", [loaded(10)], "m1 newer m4 | c0"],
    ["are kept although a reply grew meanwhile", [grows, loaded(10)], "m1 newer m4+ | c0"],
    ["wait for events that they already know of", [loaded(11)], "newer m4 | c1 | loading"],
    ["come once those are there", [loaded(11), grows], "m1 newer m4+ | c0"],
    ["are void after a new snapshot", [snapshot(snapshotFixture(12)), loaded(10)], " | "],
    [
      "stay when the newest are sent again",
      [loaded(10), afterConnectionWithCards, snapshot(newestTurns)],
      "m1 newer m4 | c0"
    ],
    ["go when they may have come without their cards", [loaded(10), snapshot(newestTurns)], "newer m4 | c1"],
    [
      "go when they no longer meet the newest",
      [loaded(10), afterConnectionWithCards, says("m5", 11), says("m6", 12), snapshot(sixth)],
      "m6 | c5"
    ],
    [
      "go when the computer lacks something that is held",
      [loaded(10), says("m5", 11), afterConnectionWithCards, snapshot(newestTurns)],
      "newer m4 | c1"
    ],
    [
      "go when some may be missing after a revert",
      [
        loaded(10),
        afterConnectionWithCards,
        event("thread.reverted", { turnCount: 9 }, 11),
        snapshot(newestTurns)
      ],
      "newer m4 | c1"
    ],
    [
      "do not wait beyond a revert",
      [loaded(12), event("thread.reverted", { turnCount: 3 }, 11), event("thread.unarchived", {}, 12)],
      "newer m4 | c1"
    ],
    [
      "that could not be had can be asked for again",
      [(p) => afterLoadingOlder(p, 0, undefined)],
      "newer m4 | c1"
    ]
  ])("%s", (_, steps, expected) => {
    const asked = whileLoadingOlder(threadProjection(newest, 10))
    expect(olderTurnsCursor(asked)).toBeUndefined()
    expect(brief(run(asked, ...steps))).toBe(expected)
  })

  const questions = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, index) => messageFixture(`q${from + index}`, { role: "user" }))
  const turns = (from: number, to: number) =>
    snapshotFixture(10, {
      page: { beforeCursor: `q${from}`, hasMore: true, snapshotSequence: 10 },
      thread: { messages: questions(from, to) }
    })
  const laterTurns: Step = (projection) => afterLoadingOlder(projection, 0, turns(50, 190))

  it("stay however many there are, unless only the newest are to stay", () => {
    const read = run(
      threadProjection(stateFromCache(turns(190, 200)), 10),
      laterTurns,
      afterConnectionWithCards
    )
    expect(countTurns(run(read, snapshot(turns(190, 200))).state)).toBe(150)
    expect(countTurns(run(read, withoutEarlierTurns, snapshot(turns(190, 200))).state)).toBe(10)
  })

  it.each<[string, ReadonlyArray<Step>, number]>([
    ["one, to which the others are joined", [laterTurns, afterConnectionWithCards], 1],
    [
      "those since then, too",
      [afterConnectionWithCards, says("q200", 11, "user"), says("q201", 12, "user")],
      3
    ],
    [
      "the one with an answer that was still being written, though the user has said more since",
      [
        event(
          "thread.message-sent",
          { messageId: "a199", role: "assistant", text: "+", turnId: null, streaming: true },
          11
        ),
        says("q200", 12, "user"),
        afterConnectionWithCards,
        says("q201", 13, "user")
      ],
      3
    ],
    ["all, if earlier ones came without their cards", [laterTurns], 150],
    ["all after a revert", [event("thread.reverted", { turnCount: 300 }, 11)], 10]
  ])("have to be sent again: %s", (_, steps, expected) => {
    const projection = run(threadProjection(stateFromCache(turns(190, 200)), 10), ...steps)
    expect(turnsToSendAgain(projection)).toBe(expected)
  })

  it("hold every step and checkpoint once", () => {
    const { data: merged } = run(threadProjection(newest, 10), loaded(10)).state
    expect(merged?.activities.map(({ id }) => id)).toEqual(["a1", "a3"])
    expect(merged?.checkpoints.map(({ turnId }) => turnId)).toEqual(["turn1", "turn3"])
  })
})
