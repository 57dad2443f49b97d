import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { activityFixture, snapshotFixture } from "@quarnix/client-runtime/state/threads/thread.testing"
import { ApprovalRequestId, ThreadId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import type { OrchestrationThreadStreamItem } from "@quarnix/contracts/orchestration/orchestrationStreams"
import { settled } from "@quarnix/shared/settled.testing"
import * as Effect from "effect/Effect"
import * as Queue from "effect/Queue"
import * as Stream from "effect/Stream"
import { beforeEach, expect, it, onTestFinished, vi } from "vitest"
import { office } from "../../connection/runtime/connectionRuntime.testing"

vi.spyOn(console, "warn").mockReturnValue()
const rememberUploads = vi.fn()
vi.doMock("../../outbox/attachments/ownerlessUploads", () => ({ rememberUploads }))
const { composerDrafts, getComposerDraftSnapshot } = await import("../../outbox/drafts/composerDrafts")
const { threadSendRejectionsAtom } = await import("../../outbox/delivery/deliveryCells")
const { mergeComposerDraftContent, withSettings, withText } = await import("../../outbox/drafts/draftChanges")
const { settleClosedQuestions } = await import("./closedQuestions")
const { questionDraftKey } = await import("./questionDrafts")
const { answeredAfterAtom, dismissUserInput, openUserInputAtom, submitUserInput } =
  await import("./userInputAnswers")

const { environmentId } = office
const thread = { environmentId, threadId: ThreadId.make("t1") }
const FIELD = "office:t1" as ScopedThreadKey
const upload = { uploadedAttachmentId: "u", uploadEnvironmentId: environmentId }
const photograph = {
  type: "image",
  id: "p",
  name: "借条.jpg",
  mimeType: "image/jpeg",
  sizeBytes: 1,
  previewUri: "",
  dataUrl: "data:,1",
  ...upload
} as const

const items = Effect.runSync(Queue.unbounded<OrchestrationThreadStreamItem>())

/** What the conversation tells of one request. */
const request = (requestId: string) => {
  const activity = (kind: string, payload: object = {}) =>
    activityFixture(`${requestId}-${kind}`, { kind, payload: { requestId, ...payload } })
  const key = questionDraftKey(thread, ApprovalRequestId.make(requestId), "q")
  return {
    asked: activity("user-input.requested", {
      responseMode: "message",
      questions: [{ id: "q", header: "期限", question: "几天？", options: [] }]
    }),
    closed: activity("user-input.resolved"),
    failed: activity("provider.user-input.respond.failed", { detail: "timed out" }),
    answered: (text: string, ...files: ReadonlyArray<object>) =>
      activity("user-input.answer-submitted", {
        answers: { q: text },
        attachmentsByQuestionId: { q: files }
      }),
    write: (text = "七天") =>
      composerDrafts.change(() => mergeComposerDraftContent({}, key, { text, attachments: [photograph] })),
    fields: () => {
      const { attachments, text } = getComposerDraftSnapshot(FIELD)
      return {
        answer: getComposerDraftSnapshot(key).text,
        field: text,
        files: attachments.length,
        isTold: appAtomRegistry.get(threadSendRejectionsAtom).has(FIELD)
      }
    }
  }
}

let sequence = 0
/** What the conversation holds by now. */
const shows = (...activities: ReadonlyArray<object>) => {
  const snapshot = snapshotFixture(++sequence, { thread: { activities } })
  Effect.runSync(Queue.offer(items, { kind: "snapshot", snapshot }))
  return settled()
}

office.connect(
  serverConfigFixture({ capabilities: { questionAttachments: true, attachmentUploads: false } }),
  {
    [ORCHESTRATION_WS_METHODS.subscribeShell]: () => {
      const snapshot = shellSnapshotFixture({ threads: ["t1@case"] })
      const threads = snapshot.threads.map((each) => ({ ...each, hasPendingUserInput: true }))
      return Stream.concat(
        Stream.succeed({ kind: "snapshot", snapshot: { ...snapshot, threads } }),
        Stream.never
      )
    },
    [ORCHESTRATION_WS_METHODS.subscribeThread]: () => Stream.fromQueue(items)
  }
)
appAtomRegistry.mount(openUserInputAtom(thread))
settleClosedQuestions(thread)

const open = () => appAtomRegistry.get(openUserInputAtom(thread))!

beforeEach(() => {
  appAtomRegistry.set(threadSendRejectionsAtom, new Map())
  rememberUploads.mockClear()
})

const STILL_THERE = { answer: "七天", field: "", files: 0, isTold: false }
const GIVEN = { answer: "", field: "", files: 0, isTold: false }
const BACK = { answer: "", field: "七天", files: 1, isTold: true }

it("what an agent did not get of an answer stands in the field of its conversation", async () => {
  const { answered, asked, closed, fields, write } = request("answered elsewhere")
  await shows(asked)
  write()
  await shows(asked, closed, answered("三十天"))
  expect(fields()).toEqual(BACK)
  expect(rememberUploads).not.toHaveBeenCalled()
})

it.each(["七天", ""])(
  "a file that was still being chosen when somebody else closed the question is in that field too, beside %j",
  async (text) => {
    const { asked, closed, fields, write } = request(`chosen late ${text}`)
    await shows(asked, closed)
    write(text)
    await settled()
    expect(fields()).toEqual({ ...BACK, field: text })
  }
)

it.each(["before", "after"])(
  "who closes a question is not told that nothing was sent; its end is heard of %s the reply",
  async (when) => {
    const { asked, closed, fields, write } = request(`dismissed ${when}`)
    await shows(asked)
    write()
    void dismissUserInput(thread, open())
    await settled()
    if (when === "before") await shows(asked, closed)
    await office.sent.pop()!.accept()
    expect(fields()).toEqual({ ...BACK, isTold: false })
    expect(rememberUploads).not.toHaveBeenCalled()
  }
)

it("an answer that was given is gone, and its files are the conversation's", async () => {
  const { answered, asked, closed, fields, write } = request("given")
  await shows(asked)
  write()
  void submitUserInput(thread, open())
  await settled()
  await office.sent.pop()!.accept()
  // The computer tells only later what was answered.
  await shows(asked, closed)
  expect(fields()).toEqual(STILL_THERE)
  await shows(asked, closed, answered("七天", { ...photograph, id: "u" }))
  expect(fields()).toEqual(GIVEN)
  expect(rememberUploads.mock.calls).toMatchObject([[[{ sentTo: { threadId: "t1" } }]]])
})

it("an answer that comes too late stands there as well", async () => {
  const { asked, closed, fields, write } = request("too late")
  await shows(asked)
  write()
  void submitUserInput(thread, open())
  await shows(asked, closed)
  expect(fields()).toEqual(STILL_THERE)
  await office.sent.pop()!.refuse("这个提问已经结束。")
  expect(fields()).toEqual(BACK)
})

it("an answer that the computer could not pass on stands there once the question is closed", async () => {
  const { answered, asked, closed, failed, fields, write } = request("not passed on")
  write()
  const given = answered("七天", { ...photograph, id: "u" })
  await shows(asked, given, failed)
  expect(fields()).toEqual(STILL_THERE)
  await shows(asked, given, failed, closed)
  expect(fields()).toEqual(BACK)
})

it.each([
  ["is told a moment later", true, GIVEN],
  ["never comes", false, BACK]
])("after a lost connection, an answer that %s", async (name, isTold, expected) => {
  composerDrafts.change(() => ({}))
  const { answered, asked, closed, fields, write } = request(name)
  await shows(asked)
  write()
  void submitUserInput(thread, open())
  await settled()
  await office.sent.pop()!.lose()
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] })
  onTestFinished(() => void vi.useRealTimers())
  await shows(asked, closed)
  expect(fields()).toEqual(STILL_THERE)
  if (isTold) await shows(asked, closed, answered("七天", { ...photograph, id: "u" }))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(fields()).toEqual(expected)
})

it("an answer of which the phone never heard again is known by what the conversation shows", async () => {
  const { answered, asked, closed, fields, write } = request("lost")
  write()
  await shows(asked, closed, answered("七天", { ...photograph, id: "u" }))
  expect(fields()).toEqual(GIVEN)
})

/** Two questions with options, of which some are ticked. */
const choices = (requestId: string, ...ids: ReadonlyArray<string>) => {
  const activity = (kind: string, payload: object = {}) =>
    activityFixture(`${requestId}-${kind}`, { kind, payload: { requestId, ...payload } })
  const options = [
    { label: "同意", description: "", value: "yes" },
    { label: "不同意", description: "", value: "no" }
  ]
  const questions = ids.map((id) => ({ id, header: id, question: `${id}？`, options }))
  const change = (id: string, settings: object, text = "") =>
    composerDrafts.change((drafts) => {
      const key = questionDraftKey(thread, ApprovalRequestId.make(requestId), id)
      return withSettings(withText(drafts, key, text), key, settings)
    })
  return {
    asked: activity("user-input.requested", { questions }),
    tooLate: activity("provider.user-input.respond.failed", { detail: "Stale pending user-input request" }),
    answered: (answers: object) => activity("user-input.answer-submitted", { answers }),
    tick: (id: string, text?: string) => change(id, { selectedOptionValues: ["no"] }, text)
  }
}

/** The text in the conversation's own field, and whether the user is told of it. */
const field = () => [
  getComposerDraftSnapshot(FIELD).text,
  appAtomRegistry.get(threadSendRejectionsAtom).has(FIELD)
]

const submit = async (refusal?: string) => {
  void submitUserInput(thread, open())
  await settled()
  const sent = office.sent.pop()!
  await (refusal === undefined ? sent.accept() : sent.refuse(refusal))
}

it("what was ticked and never reached the agent comes back as it read, above the words that go with it", async () => {
  composerDrafts.change(() => ({}))
  const alone = choices("tick alone", "和解")
  await shows(alone.asked)
  alone.tick("和解")
  await submit()
  await shows(alone.asked, alone.tooLate)
  expect(field()).toEqual(["不同意", true])

  composerDrafts.change(() => ({}))
  const several = choices("two questions", "和解", "上诉")
  await shows(several.asked)
  several.tick("和解", "但利息按15%")
  several.tick("上诉")
  await submit()
  await shows(several.asked, several.tooLate)
  expect(field()).toEqual(["和解？\n不同意\n但利息按15%\n\n上诉？\n不同意", true])
})

it.each([
  ["was sent, and a colleague said the opposite", true, { 和解: "yes" }, ["不同意", true]],
  ["was sent, and is what the agent got", true, { 和解: "no" }, ["", false]],
  ["was sent, and is told by its label", true, { 和解: "不同意" }, ["", false]],
  ["was only looked at", false, { 和解: "yes" }, ["", false]]
])("a tick that %s", async (name, isSent, answers, expected) => {
  composerDrafts.change(() => ({}))
  const { answered, asked, tick } = choices(name, "和解")
  await shows(asked)
  tick("和解")
  if (isSent) await submit()
  const closed = activityFixture(`${name}-closed`, {
    kind: "user-input.resolved",
    payload: { requestId: name }
  })
  await shows(asked, closed, answered(answers))
  expect(field()).toEqual(expected)
})

it("a tick that the computer refused comes back, and one that may have arrived before a new start does not", async () => {
  composerDrafts.change(() => ({}))
  const closed = (requestId: string) =>
    activityFixture(`${requestId}-closed`, { kind: "user-input.resolved", payload: { requestId } })
  const refused = choices("refused", "和解")
  await shows(refused.asked)
  refused.tick("和解")
  await submit("这个提问已经结束。")
  await shows(refused.asked, closed("refused"))
  expect(field()).toEqual(["不同意", true])

  composerDrafts.change(() => ({}))
  appAtomRegistry.set(threadSendRejectionsAtom, new Map())
  const arrived = choices("arrived", "和解")
  await shows(arrived.asked)
  arrived.tick("和解")
  await submit()
  appAtomRegistry.set(answeredAfterAtom, new Map())
  await shows(arrived.asked, closed("arrived"))
  expect(field()).toEqual(["", false])
})

it("a question that is closed without an answer takes its ticks along, but for those that its words need", async () => {
  composerDrafts.change(() => ({}))
  const { asked, tick } = choices("closed", "和解", "上诉")
  await shows(asked)
  tick("和解", "但利息按15%")
  tick("上诉")
  void dismissUserInput(thread, open())
  await settled()
  await office.sent.pop()!.accept()
  expect(field()).toEqual(["和解？\n不同意\n但利息按15%", false])
})

it("a question that was asked before the turns that are held is not taken for closed", async () => {
  const { asked, fields, write } = request("long ago")
  write()
  await shows()
  expect(fields()).toEqual(STILL_THERE)
  await shows(asked)
  expect(fields()).toEqual(STILL_THERE)
})
