import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { MessageId } from "@quarnix/contracts/identifiers"
import { expect, it, vi } from "vitest"
import { ATTACHMENT_ONLY_MESSAGE_TEXT } from "../../outbox/delivery/attachmentOnlyText"
import { composerDraftsAtom, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { pendingTaskDraftKey } from "../../outbox/drafts/draftKeys"
import {
  appendComposerDraftAttachments,
  removeComposerDraftAttachment,
  setComposerDraftText,
  updateComposerDraftSettings
} from "../../outbox/drafts/draftOperations"
import { isTaskChanged, loadWithInterruptedEdits, showInDraft } from "../../outbox/drafts/pendingTaskEdits"
import type { QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"
import { isBeingEdited, threadOutboxManager } from "../../outbox/queue/threadOutboxManager"
import { caseOfQuestionAtom } from "./newTaskFlow"
import * as editing from "./pendingTaskEditing"
import {
  environmentId,
  loan,
  divorce,
  deleted,
  photograph,
  modelSelection,
  queue,
  key,
  begin,
  show,
  write,
  ownerless,
  photographSlowly
} from "./questionField.testing"
import { moveTask, startNewTask } from "./startNewTask"

const startTask = async (text: string) => {
  begin(loan)
  write(text)
  await startNewTask(key())
  return queue().find((message) => message.text === text)!
}

const edit = ({ messageId }: { readonly messageId: MessageId }) => {
  show(pendingTaskDraftKey(messageId))
  return editing.beginEditingPendingTask(messageId)
}

it("a waiting task whose case is gone does not start until another is chosen", async () => {
  edit(await startTask("准备开庭"))
  await moveTask(key(), deleted)
  expect(appAtomRegistry.get(caseOfQuestionAtom(key()))).toBeNull()
  expect(await startNewTask(key())).toBeNull()
  await moveTask(key(), divorce)
  await startNewTask(key())
  expect(queue()).toMatchObject([{ text: "准备开庭", creation: { projectId: "divorce" } }])
})

it("a waiting task is changed in its place, and held back while it is open", async () => {
  const task = await startTask("核对金额")
  expect(edit(task)).toBe(task)
  expect(isBeingEdited(task.messageId)).toBe(true)
  expect(isTaskChanged(task.messageId)).toBe(false)
  write("")
  expect(isTaskChanged(task.messageId)).toBe(true)
  write("核对金额和利息")
  await editing.leaveEditingPendingTask(task.messageId)
  const { sentFrom: _, ...same } = task
  expect(queue()).toMatchObject([{ ...same, text: "核对金额和利息" }])
  expect(isBeingEdited(task.messageId)).toBe(false)
  expect(Object.keys(appAtomRegistry.get(composerDraftsAtom))).not.toContain(`pending-task:${task.messageId}`)
})

it("a waiting task that is moved to another case stays there, also if the app ends before its editor closes", async () => {
  const task = await startTask("核对金额")
  edit(task)
  write("核对金额，不要写")
  await moveTask(key(), divorce)
  expect(queue()).toMatchObject([{ text: "核对金额", creation: { projectId: "divorce" } }])
  write("核对金额，不要写底线")
  await editing.leaveEditingPendingTask(task.messageId)
  expect(queue()).toMatchObject([{ text: "核对金额，不要写底线", creation: { projectId: "divorce" } }])
})

it("a waiting task does not begin in its first case although the computer of the next one has no model", async () => {
  const task = await startTask("核对金额")
  edit(task)
  // A model that the next computer lacks is forgotten.
  updateComposerDraftSettings(key(), { modelSelection: undefined })
  await moveTask(key(), divorce)
  await editing.leaveEditingPendingTask(task.messageId)
  expect(queue()).toMatchObject([{ modelSelection, creation: { projectId: "divorce" } }])
})

it.each<[string, (task: QueuedThreadMessage) => Promise<unknown>]>([
  ["sent again", () => startNewTask(key())],
  ["moved to another case", () => moveTask(key(), divorce)],
  ["closed", (task) => editing.leaveEditingPendingTask(task.messageId)]
])("a file that is taken out of a waiting task leaves its computer once the task is %s", async (how, act) => {
  const upload = { uploadedAttachmentId: how, uploadEnvironmentId: environmentId }
  begin(loan)
  appendComposerDraftAttachments(key(), [{ ...photograph, ...upload }])
  const task = await startTask("核对金额")
  edit(task)
  removeComposerDraftAttachment(key(), photograph.id)
  await act(task)
  expect(queue()).toMatchObject([{ attachments: [] }])
  await expect.poll(ownerless).toContainEqual(expect.objectContaining(upload))
  await editing.leaveEditingPendingTask(task.messageId)
})

it("an edit goes onto what another hand has made of the task meanwhile", async () => {
  const task = await startTask("核对金额")
  edit(task)
  write("核对金额和利息")
  const { update } = threadOutboxManager
  vi.spyOn(threadOutboxManager, "update").mockImplementationOnce(async (message, revision) => {
    await update({ ...task, mayHaveArrived: true })
    return update(message, revision)
  })
  await editing.leaveEditingPendingTask(task.messageId)
  expect(queue()).toMatchObject([{ text: "核对金额和利息", mayHaveArrived: true }])
})

it("an edit that cannot be saved is shown again the next time", async () => {
  const task = await startTask("核对金额")
  edit(task)
  write("核对金额和利息")
  vi.spyOn(threadOutboxManager, "update").mockRejectedValueOnce(new Error("disk is full"))
  await editing.leaveEditingPendingTask(task.messageId)
  expect(queue()).toEqual([task])
  // If the task were sent as it was, the edit would be lost.
  expect(isBeingEdited(task.messageId)).toBe(true)
  edit(task)
  expect(getComposerDraftSnapshot(key()).text).toBe("核对金额和利息")
  await editing.leaveEditingPendingTask(task.messageId)
})

it.each([
  ["is held back until its editor has been opened and left", "核对金额，不要写", true],
  ["is held back, if its text was deleted, until another is written", "", true],
  ["goes out if nothing was changed in it", "核对金额", false]
])("a task that was open when the app ended %s", async (_, written, isHeld) => {
  const task = await startTask("核对金额")
  showInDraft(structuredClone(task))
  setComposerDraftText(`pending-task:${task.messageId}`, written)
  await loadWithInterruptedEdits(async () => {
    expect(isBeingEdited(task.messageId)).toBe(true)
    return true
  })
  expect(isBeingEdited(task.messageId)).toBe(isHeld)
  expect(queue()).toEqual([task])
  edit(task)
  expect(isTaskChanged(task.messageId)).toBe(isHeld)
  await editing.leaveEditingPendingTask(task.messageId)
  expect(queue()).toMatchObject([{ text: written || task.text }])
  expect(isBeingEdited(task.messageId)).toBe(written === "")
})

it("a task that may have arrived says so also after it was changed and sent again", async () => {
  const task = await startTask("核对金额")
  const sent = { mayHaveArrived: true, sentAs: { text: task.text, attachmentIds: [] } }
  await threadOutboxManager.update({ ...task, ...sent })
  edit(task)
  write("核对金额和利息")
  await startNewTask(key())
  expect(queue()).toMatchObject([{ text: "核对金额和利息", ...sent }])
})

it("a photograph that was added to a waiting task goes out also where the text was deleted, but not with that text", async () => {
  const task = await startTask("核对金额")
  edit(task)
  write("")
  appendComposerDraftAttachments(key(), [photograph])
  await editing.leaveEditingPendingTask(task.messageId)
  expect(queue()).toMatchObject([{ text: ATTACHMENT_ONLY_MESSAGE_TEXT, attachments: [photograph] }])
  // Without the photograph, nothing is left that the user has written.
  edit(task)
  expect(isTaskChanged(task.messageId)).toBe(false)
  removeComposerDraftAttachment(key(), photograph.id)
  await editing.leaveEditingPendingTask(task.messageId)
  expect(isBeingEdited(task.messageId)).toBe(true)
})

it("a task waits for a photograph that is still being read when its editor closes, also if it is opened again", async () => {
  const task = await startTask("核对金额")
  edit(task)
  const photographIsRead = photographSlowly()
  const leaving = editing.leaveEditingPendingTask(task.messageId)
  edit(task)
  await Promise.all([photographIsRead(), leaving])
  expect(isBeingEdited(task.messageId)).toBe(true)
  expect(getComposerDraftSnapshot(key())).toMatchObject({ text: "核对金额", attachments: [photograph] })
  await editing.leaveEditingPendingTask(task.messageId)
  expect(queue()).toMatchObject([{ text: "核对金额", attachments: [photograph] }])
  expect(isBeingEdited(task.messageId)).toBe(false)
})

it.each([
  ["goes out if nothing was changed in it", "", false],
  ["is held back in the middle of a sentence, until its editor closes", "，不要写", true]
])("a waiting task that another screen covers %s", async (_, added, isHeld) => {
  const task = await startTask("准备提纲")
  edit(task)
  write(`准备提纲${added}`)
  await editing.coverEditedPendingTask(task.messageId)
  expect(isBeingEdited(task.messageId)).toBe(isHeld)
  await editing.leaveEditingPendingTask(task.messageId)
  expect(isBeingEdited(task.messageId)).toBe(false)
  expect(queue()).toMatchObject([{ text: `准备提纲${added}` }])
})

it("a task that has gone is not opened", async () => {
  const task = await startTask("核对金额")
  await threadOutboxManager.remove(task)
  expect(edit(task)).toBeNull()
})
