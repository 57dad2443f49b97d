import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { EnvironmentId, type MessageId, ThreadId } from "@quarnix/contracts/identifiers"
import { settled } from "@quarnix/shared/settled.testing"
import { expect, it } from "vitest"
import type { DraftComposerAttachment } from "../../outbox/attachments/draftAttachment"
import { queuedTask } from "../../outbox/queue/queue.testing"
import {
  dispatchingMessageIdsAtom,
  queuedMessagesAtom,
  threadOutboxManager
} from "../../outbox/queue/threadOutboxManager"
import { pressInAlert, shownAlerts } from "../../platform/screen/alerts.testing"
import { files } from "../../platform/storage/files/files"
import { buildPendingNewTasks } from "./pendingNewTasks"
import { confirmDeletePendingTask } from "./pendingTaskActions"

const photograph: DraftComposerAttachment = {
  type: "image",
  id: "p",
  name: "借条.jpg",
  mimeType: "image/jpeg",
  sizeBytes: 1,
  previewUri: "",
  dataUrl: "data:,1",
  uploadedAttachmentId: "u",
  uploadEnvironmentId: EnvironmentId.make("office")
}

/** The uploads that the computer is to delete. */
const ownerless = async () => JSON.parse((await files.readText("document/ownerless-uploads.json")) ?? "[]")

const told = () => shownAlerts.at(-1)!.slice(0, 2).join(" ")
const press = async () => {
  pressInAlert("删除")
  await settled()
  return told()
}

it("deletes a task only while it is here, and says so when it has gone out", async () => {
  const task = queuedTask("起草起诉状", { attachments: [photograph] })
  const [row] = buildPendingNewTasks({ queuedMessages: [task], drafts: {} })
  const isSending = (...ids: ReadonlyArray<MessageId>) =>
    appAtomRegistry.set(dispatchingMessageIdsAtom, new Set(ids))
  const sent = {
    ...task,
    mayHaveArrived: true,
    attachments: [{ ...photograph, sentTo: { threadId: ThreadId.make("t") } }]
  }
  confirmDeletePendingTask(row!)
  expect(await press()).toContain("任务已经发出")

  await threadOutboxManager.enqueue(sent)
  confirmDeletePendingTask(row!)
  isSending(task.messageId)
  expect(await press()).toContain("任务已经发出")
  confirmDeletePendingTask(row!)
  expect(told()).toContain("任务已经发出")

  isSending()
  confirmDeletePendingTask(row!)
  expect(await press()).toContain("可能已经送到电脑")
  expect(appAtomRegistry.get(queuedMessagesAtom)).not.toEqual({})
  expect(await ownerless()).toEqual([])
  await press()
  expect(appAtomRegistry.get(queuedMessagesAtom)).toEqual({})
  await expect.poll(ownerless).toMatchObject([{ uploadedAttachmentId: "u", sentTo: { threadId: "t" } }])
})
