import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import {
  activityFixture,
  sessionFixture,
  snapshotFixture
} from "@quarnix/client-runtime/state/threads/thread.testing"
import { ThreadId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { settled } from "@quarnix/shared/settled.testing"
import * as Stream from "effect/Stream"
import { afterEach, expect, it, vi } from "vitest"
import { environmentThreadShells } from "../connection/environmentThreadShells"
import { office } from "../connection/runtime/connectionRuntime.testing"
import { approvalErrorsAtom, respondToApproval } from "../feed/requests/approvalResponse"
import { drainOutbox } from "../outbox/delivery/drainOutbox"
import {
  appendComposerDraftAttachments,
  clearComposerDraft,
  setComposerDraftText,
  updateComposerDraftSettings
} from "../outbox/drafts/draftOperations"
import { flattenQueuedThreadMessages } from "../outbox/queue/queuedThreadMessage"
import { queuedMessagesAtom, threadOutboxManager } from "../outbox/queue/threadOutboxManager"
import { shownAlerts } from "../platform/screen/alerts.testing"
import { sendThreadMessage } from "./composer/sendThreadMessage"
import { sendRejectionAtom, threadDraftAtom, threadDraftKey } from "./composer/threadDraftAtoms"
import { changeQuestionDraft, questionDraftKey } from "./questions/questionDrafts"
import { dismissUserInput, openUserInputAtom, submitUserInput } from "./questions/userInputAnswers"
import { stopThread } from "./stopThread"
import { pendingRequestsAtom, threadSessionAtom } from "./threadAtoms"

// What comes of a press while the computer takes its time, refuses, or is pressed for again.

vi.spyOn(console, "warn").mockReturnValue()

const { sent } = office

const thread = { environmentId: office.environmentId, threadId: ThreadId.make("t1") }
/** Its agent asks the same under the same ids. */
const other = { ...thread, threadId: ThreadId.make("t2") }

const request = (kind: "approval" | "user-input", requestId: string) =>
  activityFixture(requestId, {
    kind: `${kind}.requested`,
    payload: {
      requestId,
      requestType: "exec_command_approval",
      questions: [{ id: "days", header: "期限", question: "几天？", options: [] }]
    }
  })

office.connect(serverConfigFixture(), {
  [ORCHESTRATION_WS_METHODS.subscribeShell]: () =>
    Stream.concat(
      Stream.succeed({
        kind: "snapshot",
        snapshot: shellSnapshotFixture({ projects: ["p1"], threads: ["t1@p1", "t2@p1"] })
      }),
      Stream.never
    ),
  [ORCHESTRATION_WS_METHODS.subscribeThread]: () =>
    Stream.concat(
      Stream.succeed({
        kind: "snapshot",
        snapshot: snapshotFixture(1, {
          thread: {
            session: sessionFixture("running", "turn1"),
            activities: [
              request("approval", "leave"),
              request("user-input", "first"),
              request("user-input", "second")
            ]
          }
        })
      }),
      Stream.never
    )
})

const cells = appAtomRegistry
for (const cell of [pendingRequestsAtom, threadSessionAtom, openUserInputAtom])
  for (const each of [thread, other]) cells.mount<unknown>(cell(each))
cells.mount(environmentThreadShells.threadShellAtom(thread))
await settled()

const field = () => ({
  text: cells.get(threadDraftAtom(thread)).text,
  rejection: cells.get(sendRejectionAtom(thread))
})
const typed = (text: string) => setComposerDraftText(threadDraftKey(thread), text)
const asked = () => cells.get(openUserInputAtom(thread))

/** Presses twice before anything can have changed on the screen, and says what went out. */
const pressTwice = async (press: () => Promise<unknown>) => {
  void press()
  void press()
  await settled()
  expect(sent).toHaveLength(1)
  return sent.pop()!
}

afterEach(() => {
  expect(sent).toEqual([])
  shownAlerts.length = 0
})

it("a decision goes out once, and one that was refused can be given again", async () => {
  const approval = cells.get(pendingRequestsAtom(thread)).approvals[0]!
  const errors = () => Object.values(cells.get(approvalErrorsAtom))
  const decision = await pressTwice(() => respondToApproval(thread, approval, "accept"))
  expect(decision.command.type).toBe("thread.approval.respond")
  await decision.refuse("电脑正忙")
  expect(errors()).toEqual([{ title: "电脑没有接受这次操作", detail: "电脑正忙" }])
  const again = await pressTwice(() => respondToApproval(thread, approval, "accept"))
  expect(errors()).toEqual([])
  await again.accept()
  expect(errors()).toEqual([])
  // The agent has not heard of the first decision yet.
  await respondToApproval(thread, approval, "decline")
  // Under the same id, the computer asks for something else now.
  const changed = { ...approval, detail: "删除证据目录" }
  await (await pressTwice(() => respondToApproval(thread, changed, "decline"))).accept()
  await (await pressTwice(() => respondToApproval(other, approval, "decline"))).accept()
})

it("a question is later than what the computer said before, also where its clock is ahead", async () => {
  const end = drainOutbox()
  const { updatedAt } = cells.get(environmentThreadShells.threadShellAtom(thread))!
  vi.setSystemTime(Date.parse(updatedAt) - 180_000)
  typed("那仲裁呢？")
  const message = await pressTwice(async () => sendThreadMessage(thread))
  vi.useRealTimers()
  const next = new Date(Date.parse(updatedAt) + 1).toISOString()
  expect(message.command).toMatchObject({ type: "thread.turn.start", createdAt: next })
  await message.accept()
  end()
})

it("a message goes out once, and comes back into the field when it was refused", async () => {
  const end = drainOutbox()
  const press = async () => sendThreadMessage(thread)
  typed("起草律师函")
  const message = await pressTwice(press)
  expect(field().text).toBe("")
  typed("再问一句")
  await message.refuse("会话已归档")
  await vi.waitFor(() => expect(field()).toEqual({ text: "再问一句\n\n起草律师函", rejection: "会话已归档" }))
  await (await pressTwice(press)).accept()
  expect(field()).toEqual({ text: "", rejection: null })
  end()
})

it("a message that finds no room on the disk is in its field again, with its photographs", async () => {
  const photograph = {
    id: "photograph",
    type: "image",
    name: "收条.png",
    mimeType: "image/png",
    sizeBytes: 1,
    previewUri: "",
    dataUrl: ""
  } as const
  typed("还差一份收条")
  appendComposerDraftAttachments(threadDraftKey(thread), [photograph])
  vi.spyOn(threadOutboxManager, "enqueue").mockRejectedValueOnce(new Error("disk full"))
  sendThreadMessage(thread)
  expect(field().text).toBe("")
  await settled()
  expect(cells.get(threadDraftAtom(thread))).toMatchObject({
    text: "还差一份收条",
    attachments: [photograph]
  })
  clearComposerDraft(threadDraftKey(thread))
})

it("a choice goes with its message and those behind it, and then leaves the conversation to other devices", async () => {
  const queue = () => {
    typed("起草律师函")
    const id = sendThreadMessage(thread)
    return flattenQueuedThreadMessages(cells.get(queuedMessagesAtom)).find(
      ({ messageId }) => messageId === id
    )!
  }
  const sendNow = async () => {
    const message = queue()
    await threadOutboxManager.remove(message)
    return message
  }
  const settings = ["modelSelection", "runtimeMode", "interactionMode"]
  const chosenOf = (message: object) => Object.keys(message).filter((name) => settings.includes(name))
  expect(chosenOf(await sendNow())).toEqual([])
  updateComposerDraftSettings(threadDraftKey(thread), { interactionMode: "plan" })
  const waiting = queue()
  expect([waiting, await sendNow()].map(chosenOf)).toEqual([["interactionMode"], ["interactionMode"]])
  await threadOutboxManager.remove(waiting)
  expect(chosenOf(await sendNow())).toEqual([])
})

it("an answer makes room for the next question at once, and comes back when it did not arrive", async () => {
  const first = asked()!
  changeQuestionDraft(questionDraftKey(thread, first.requestId, "days"), () => ({ customAnswer: "七天" }))
  const answer = await pressTwice(() => submitUserInput(thread, first))
  const second = asked()!
  expect(second.requestId).toBe("second")
  await answer.refuse("no")
  expect(asked()).toBe(first)
  // The second question's card is still drawn for a moment. What was written for the first is no answer to it.
  await submitUserInput(thread, second)
  expect(shownAlerts).toEqual([["提交失败", "答案没有送达电脑，请重试。"]])
  await (await pressTwice(() => submitUserInput(thread, first))).accept()
  expect(asked()?.requestId).toBe("second")
  expect(cells.get(openUserInputAtom(other))?.requestId).toBe("first")
  await dismissUserInput(thread, first)
})

it("nothing goes out for questions that are not all answered", async () => {
  await submitUserInput(thread, asked()!)
})

it("questions that could not be closed stay, and the user is told; once closed they are gone", async () => {
  const question = asked()!
  await (await pressTwice(() => dismissUserInput(thread, question))).refuse("电脑正忙")
  expect(asked()).toBe(question)
  expect(shownAlerts).toContainEqual(["未能关闭提问", "电脑正忙"])
  await (await pressTwice(() => dismissUserInput(thread, question))).accept()
  expect(asked()).toBeNull()
})

it("a stop that failed is told of once, and can be tried again", async () => {
  await (await pressTwice(() => stopThread(thread))).refuse("no")
  expect(shownAlerts).toEqual([["未能停止", "请稍后再试。"]])
  await (await pressTwice(() => stopThread(thread))).accept()
})
