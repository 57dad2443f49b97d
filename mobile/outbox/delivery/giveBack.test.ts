import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { ProjectId } from "@quarnix/contracts/identifiers"
import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { pressInAlert, shownAlerts } from "../../platform/screen/alerts.testing"
import { files } from "../../platform/storage/files/files"
import type { DraftComposerAttachment } from "../attachments/draftAttachment"
import { composerDrafts, composerDraftsAtom, getComposerDraftSnapshot } from "../drafts/composerDrafts"
import {
  appendComposerDraftAttachments,
  clearComposerDraftContent,
  setComposerDraftText,
  updateComposerDraftSettings
} from "../drafts/draftOperations"
import { makeThreadOutboxStorage } from "../queue/outboxFiles"
import { queuedMessage, queuedTask } from "../queue/queue.testing"
import { type QueuedThreadMessage, queuedMessageThreadKey } from "../queue/queuedThreadMessage"
import {
  dispatchingMessageIdsAtom,
  holdEditingQueuedMessage,
  isBeingEdited,
  releaseEditingQueuedMessage,
  threadOutboxManager
} from "../queue/threadOutboxManager"
import { ATTACHMENT_ONLY_MESSAGE_TEXT } from "./attachmentOnlyText"
import { pendingThreadCreationOutcomesAtom, threadSendRejectionsAtom } from "./deliveryCells"
import { editPendingThreadMessage } from "./editPendingThreadMessage"
import {
  recoveryDraftKey,
  restoreAsNewTask,
  restoreRejectedQueuedMessage,
  returnWanted,
  settleDelivered,
  takeBackIntoField
} from "./giveBack"

const KEY = "office:thread" as ScopedThreadKey

const file = (id: string, more: Partial<DraftComposerAttachment> = {}) =>
  ({
    id,
    type: "file",
    name: `${id}.pdf`,
    mimeType: "application/pdf",
    sizeBytes: 1,
    fileUri: id,
    ...more
  }) as DraftComposerAttachment

const field = (key: string = KEY) => {
  const { attachments, text } = getComposerDraftSnapshot(key)
  return { text, files: attachments.map(({ id }) => id) }
}
const isQueued = (message: QueuedThreadMessage) => threadOutboxManager.confirmQueued(message)

const queued = async (message: QueuedThreadMessage) => {
  await threadOutboxManager.enqueue(message)
  return message
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setTimeout"] })
  appAtomRegistry.set(composerDraftsAtom, {})
  shownAlerts.length = 0
})
afterEach(() => void vi.useRealTimers())

it("a refused message comes back with its files and its reason, behind what was typed meanwhile", async () => {
  const message = await queued(
    queuedMessage("a", {
      text: ATTACHMENT_ONLY_MESSAGE_TEXT,
      attachments: [file("1")],
      interactionMode: "plan"
    })
  )
  setComposerDraftText(KEY, "下一句")
  expect(await restoreRejectedQueuedMessage(message, "会话已归档")).toBe("restored")
  expect(field()).toEqual({ text: "下一句", files: ["1"] })
  expect(getComposerDraftSnapshot(KEY).interactionMode).toBe("plan")
  expect(appAtomRegistry.get(threadSendRejectionsAtom).get(KEY)).toBe("会话已归档")
  expect(await isQueued(message)).toBe(false)
})

const model = (name: string) => ({ instanceId: ProviderInstanceId.make("codex"), model: name })

it("a message that comes back leaves the model that was chosen since in its field", async () => {
  const message = await queued(
    queuedMessage("m", { modelSelection: model("first"), interactionMode: "plan" })
  )
  updateComposerDraftSettings(KEY, { modelSelection: model("since") })
  expect(await takeBackIntoField(message)).toBe("restored")
  const { interactionMode, modelSelection } = getComposerDraftSnapshot(KEY)
  expect([modelSelection?.model, interactionMode]).toEqual(["since", "plan"])
})

it.each([
  ["first", "second"],
  ["second", "first"]
])(
  "of two messages that come back, the later one says with which model she goes on, also if %s is back before %s",
  async (...order) => {
    const messages = {
      first: await queued(queuedMessage("first", { modelSelection: model("first") })),
      second: await queued(queuedMessage("second", { modelSelection: model("second") }, 1))
    }
    for (const name of order as Array<keyof typeof messages>)
      expect(await takeBackIntoField(messages[name])).toBe("restored")
    expect(getComposerDraftSnapshot(KEY).modelSelection?.model).toBe("second")
  }
)

it("how far the agent may go is as the lawyer has chosen since, also where a message came back with the same before", async () => {
  const asks = await queued(queuedMessage("asks", { runtimeMode: "approval-required" }))
  const acts = await queued(queuedMessage("acts", { runtimeMode: "full-access" }))
  expect(await restoreRejectedQueuedMessage(asks, "no")).toBe("restored")
  clearComposerDraftContent(KEY)
  updateComposerDraftSettings(KEY, { runtimeMode: "approval-required" })
  expect(await restoreRejectedQueuedMessage(acts, "no")).toBe("restored")
  expect(getComposerDraftSnapshot(KEY).runtimeMode).toBe("approval-required")
})

it("a refused task is a draft again, and its page learns why, or an alert says so where that is not open", async () => {
  const task = await queued(queuedTask("refused"))
  expect(await restoreRejectedQueuedMessage(task, "额度用完")).toBe("restored")
  expect(field(recoveryDraftKey(task)).text).toBe("refused")
  const outcomes = appAtomRegistry.get(pendingThreadCreationOutcomesAtom)
  expect(outcomes.get(queuedMessageThreadKey(task))).toMatchObject({ kind: "failed", reason: "额度用完" })
  vi.runAllTimers()
  expect(shownAlerts).toEqual([["“refused”没有发出", "额度用完\n内容已存为新任务的草稿。"]])
})

it("on a full disk it stays queued: its field would not outlast the app", async () => {
  const message = await queued(queuedMessage("full"))
  vi.spyOn(composerDrafts, "flush").mockRejectedValueOnce(new Error("disk full"))
  await expect(restoreRejectedQueuedMessage(message, "no")).rejects.toThrow("disk full")
  expect(field().text).toBe("")
  expect(await isQueued(message)).toBe(true)
  await threadOutboxManager.remove(message)
})

it.each<[string, (message: QueuedThreadMessage) => unknown]>([
  ["is queued anew", (message) => threadOutboxManager.enqueue({ ...message, text: "改过的" })],
  ["is opened in an editor", ({ messageId }) => holdEditingQueuedMessage(messageId)]
])("the field is as it was when the message %s while it comes back", async (_, meddle) => {
  const message = await queued(queuedMessage("b", { attachments: [file("2")] }))
  setComposerDraftText(KEY, "先写的")
  const before = getComposerDraftSnapshot(KEY)
  const { flush } = composerDrafts
  vi.spyOn(composerDrafts, "flush").mockImplementationOnce(async () => {
    await flush()
    expect(field().text).toBe("先写的\n\nb")
    meddle(message)
  })
  expect(await restoreRejectedQueuedMessage(message, "no")).toBe("changed")
  expect(getComposerDraftSnapshot(KEY)).toEqual(before)
  releaseEditingQueuedMessage(message.messageId)
  expect(await threadOutboxManager.remove(message)).not.toBeNull()
})

it("no file is cut off when the field fills up while the message is on its way back", async () => {
  const message = await queued(queuedMessage("c", { attachments: [file("x")] }))
  const restoring = restoreRejectedQueuedMessage(message, "no")
  appendComposerDraftAttachments(
    KEY,
    [..."12345678"].map((id) => file(id))
  )
  expect(await restoring).toBe("blocked")
  expect(field().files).toHaveLength(8)
  expect(await isQueued(message)).toBe(true)
  expect(await returnWanted(message)).toBe("blocked")
  expect(appAtomRegistry.get(threadSendRejectionsAtom).get(KEY)).toContain("请先从草稿中移除附件")
  // If the message stayed marked as being edited, it would never be sent.
  expect(isBeingEdited(message.messageId)).toBe(false)
  await threadOutboxManager.remove(message)
})

it("a message that may have arrived comes back at once only to whoever knows that", async () => {
  const message = await queued(queuedMessage("d", { mayHaveArrived: true }))
  const press = async (button: string) => {
    const isBack = editPendingThreadMessage(message)
    expect(shownAlerts.at(-1)?.[0]).toBe("这条消息可能已经送到电脑")
    pressInAlert(button)
    return [await isBack, field().text]
  }
  expect(await press("等答复")).toEqual([false, ""])
  const { messages } = await makeThreadOutboxStorage(files).load()
  expect(messages).toEqual([{ ...message, isWantedBack: true }])
  appAtomRegistry.set(dispatchingMessageIdsAtom, new Set([message.messageId]))
  expect(await press("现在取回")).toEqual([false, ""])
  appAtomRegistry.set(dispatchingMessageIdsAtom, new Set())
  expect(await press("现在取回")).toEqual([true, "d"])
})

it.each([
  ["nothing", {}, { text: "", files: [] }],
  ["its new words", { text: "改过的" }, { text: "改过的", files: [] }],
  ["its new file", { attachments: [file("old"), file("new")] }, { text: "", files: ["new"] }]
])("of a message that the computer has, %s comes back", async (_, edit, back) => {
  const sent = queuedTask("e", {
    attachments: [file("old")],
    threadId: queuedMessage("e").threadId,
    sentAs: { text: "e", attachmentIds: ["old"] }
  })
  const message = await queued({ ...sent, ...edit })
  expect(await settleDelivered(message)).toBe(true)
  expect(field()).toEqual(back)
  expect(await isQueued(message)).toBe(false)
})

it("what was said to a deleted conversation stands together in one new task of its case", async () => {
  const projectId = ProjectId.make("case")
  for (const id of ["f", "g"]) {
    const message = await queued(queuedMessage(id, { projectId }))
    expect(await restoreAsNewTask(message, "张伟案", "会话已不存在")).toBe("restored")
    // The lawyer is told with the first.
    expect(shownAlerts).toEqual([["会话已不存在", expect.stringContaining("张伟案")]])
  }
  expect(getComposerDraftSnapshot("new-task:restored-thread")).toMatchObject({
    text: "f\n\ng",
    project: { environmentId: "office", projectId }
  })
})
