import { serverConfigFixture } from "@quarnix/client-runtime/rpc/serverConfig.testing"
import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { shellSnapshotFixture } from "@quarnix/client-runtime/state/shell/shellSnapshot.testing"
import { EnvironmentId, type MessageId, ProjectId } from "@quarnix/contracts/identifiers"
import { ORCHESTRATION_WS_METHODS } from "@quarnix/contracts/orchestration/orchestrationMethods"
import { ProviderInstanceId } from "@quarnix/contracts/providers/providerInstances"
import { settled } from "@quarnix/shared/settled.testing"
import * as Atom from "effect/reactivity/Atom"
import * as Stream from "effect/Stream"
import { beforeEach, expect, it, vi } from "vitest"
import { pickInto } from "../../composer/attachments/pickInto"
import { environmentProjects } from "../../connection/environmentProjects"
import { serverEnvironment } from "../../connection/environmentServers"
import { office } from "../../connection/runtime/connectionRuntime.testing"
import { attachmentRoom, type PickedAttachments } from "../../outbox/attachments/pickAttachments"
import { ATTACHMENT_ONLY_MESSAGE_TEXT } from "../../outbox/delivery/attachmentOnlyText"
import {
  composerDrafts,
  composerDraftsAtom,
  getComposerDraftSnapshot
} from "../../outbox/drafts/composerDrafts"
import { mergeComposerDraftContent } from "../../outbox/drafts/draftChanges"
import { pendingTaskDraftKey } from "../../outbox/drafts/draftKeys"
import {
  appendComposerDraftAttachments,
  clearComposerDraftsEnvironment,
  removeComposerDraftAttachment,
  setComposerDraftText,
  updateComposerDraftSettings
} from "../../outbox/drafts/draftOperations"
import {
  askNextIn,
  openQuestion,
  questionForPhone,
  showInTab,
  tabQuestionAtom
} from "../../outbox/drafts/openQuestions"
import { isTaskChanged, loadWithInterruptedEdits, showInDraft } from "../../outbox/drafts/pendingTaskEdits"
import { beginQuestionIn, type QuestionPlace, questionIn, targetOf } from "../../outbox/drafts/questions"
import { flattenQueuedThreadMessages, type QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"
import {
  isBeingEdited,
  queuedMessagesAtom,
  threadOutboxManager
} from "../../outbox/queue/threadOutboxManager"
import { shownAlerts } from "../../platform/screen/alerts.testing"
import { files } from "../../platform/storage/files/files"
import { sendFromField } from "../../quick-chat/composer/questionsOnTheirWay"
import { askElsewhere, moveQuestion } from "./moveQuestion"
import { caseOfQuestionAtom } from "./newTaskFlow"
import * as editing from "./pendingTaskEditing"
import { moveTask, startNewTask } from "./startNewTask"

vi.spyOn(console, "warn").mockReturnValue()

const { environmentId } = office
const loan = { environmentId, projectId: ProjectId.make("loan") }
const divorce = { environmentId, projectId: ProjectId.make("divorce") }
const photograph = {
  id: "p",
  type: "file",
  name: "p.pdf",
  mimeType: "",
  sizeBytes: 1,
  fileUri: ""
} as const
const modelSelection = { instanceId: ProviderInstanceId.make("codex"), model: "m" }

office.connect(serverConfigFixture(), {
  [ORCHESTRATION_WS_METHODS.subscribeShell]: () =>
    Stream.concat(
      Stream.succeed({
        kind: "snapshot",
        snapshot: shellSnapshotFixture({ projects: ["loan", "divorce", "veskora-workbench"] })
      }),
      Stream.never
    )
})
appAtomRegistry.mount(environmentProjects.projectsAtom)
await composerDrafts.ensureLoaded()
await settled()

const queue = () => flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom))
/** The draft that is written in. */
let shown = ""
const key = () => shown
const selected = () => appAtomRegistry.get(caseOfQuestionAtom(key()))?.id ?? null
const begin = (place: QuestionPlace) => {
  shown = questionIn(place)
}
const edit = ({ messageId }: { readonly messageId: MessageId }) => {
  shown = pendingTaskDraftKey(messageId)
  return editing.beginEditingPendingTask(messageId)
}
const write = (text: string) => {
  setComposerDraftText(key(), text)
  updateComposerDraftSettings(key(), { modelSelection })
}

beforeEach(async () => {
  for (const message of queue()) await threadOutboxManager.remove(message)
  composerDrafts.change(() => ({}))
  shownAlerts.length = 0
})

/** What no draft and no message needs any more of what computers have. */
const ownerless = async () => JSON.parse((await files.readText("document/ownerless-uploads.json")) ?? "[]")

/** Chooses a photograph that is read only once the returned function is called. */
const photographSlowly = () => {
  const [draftKey, read] = [key(), Promise.withResolvers<PickedAttachments>()]
  const picking = pickInto(
    draftKey,
    attachmentRoom(null, 0),
    () => read.promise,
    (picked) => appendComposerDraftAttachments(draftKey, picked)
  )
  return () => {
    read.resolve({ attachments: [photograph], error: null })
    return picking
  }
}

const startTask = async (text: string) => {
  begin(loan)
  write(text)
  await startNewTask(key())
  return queue().find((message) => message.text === text)!
}

it("what is half-written for one client stays with that client when a task begins for another", () => {
  begin(loan)
  write("借条的原件在哪里")
  const first = key()
  begin(divorce)
  expect(getComposerDraftSnapshot(key())).toMatchObject({ text: "", project: { projectId: "divorce" } })
  expect(getComposerDraftSnapshot(first)).toMatchObject({ project: { projectId: "loan" } })
})

it("a question goes on where it was left, also after another client's and after a new start of the app", () => {
  begin(loan)
  write("借条的原件在哪里")
  const first = key()
  begin(divorce)
  write("抚养费怎么算")
  begin(loan)
  expect(key()).toBe(first)
  begin(divorce)
  expect(getComposerDraftSnapshot(key()).text).toBe("抚养费怎么算")
})

it("what is half-written for a client is no part of a question that another screen begins, and stays where that one moves", async () => {
  begin(loan)
  write("底线是18万元，先不要告诉对方")
  appendComposerDraftAttachments(key(), [photograph])
  shown = beginQuestionIn(loan, "关于《借条》，")
  moveQuestion(key(), divorce)
  expect(getComposerDraftSnapshot(key())).toMatchObject({
    attachments: [],
    project: { projectId: "divorce" }
  })
  // The lawyer has left it as it was.
  openQuestion(key())()
  expect(Object.values(appAtomRegistry.get(composerDraftsAtom))).toHaveLength(1)
  begin(loan)
  expect(getComposerDraftSnapshot(key())).toMatchObject({
    text: "底线是18万元，先不要告诉对方",
    attachments: [photograph],
    modelSelection
  })
})

it("a question that is open on two screens stays on the one below, whatever becomes of it above", async () => {
  setComposerDraftText(beginQuestionIn(null), "诉讼费谁来出")
  shown = beginQuestionIn(null)
  write("诉讼时效是几年")
  openQuestion(key())
  openQuestion(key())()
  expect(getComposerDraftSnapshot(key()).text).toBe("诉讼时效是几年")
  // What was written in a conversation that a computer deletes does not come into it, either.
  expect(questionForPhone()).not.toBe(key())
  const closeAbove = openQuestion(key())
  moveQuestion(key(), loan)
  write("诉讼时效是几年")
  await startNewTask(key())
  closeAbove()
  expect(getComposerDraftSnapshot(key())).toMatchObject({ text: "", project: loan })
})

it("all that is half-written for the phone is in the tab, also if the app ended with two screens for it open", () => {
  const [inTab, onOwnScreen] = [beginQuestionIn(null), beginQuestionIn(null)]
  setComposerDraftText(inTab, "这张借条有效吗")
  appendComposerDraftAttachments(inTab, [photograph])
  setComposerDraftText(onOwnScreen, "诉讼费谁来出")
  begin(loan)
  write("借条的原件在哪里")
  showInTab(questionIn(null))
  const inField = getComposerDraftSnapshot(appAtomRegistry.get(tabQuestionAtom)!)
  expect(inField).toMatchObject({ text: "诉讼费谁来出\n\n这张借条有效吗", attachments: [photograph] })
  expect(getComposerDraftSnapshot(key()).text).toBe("借条的原件在哪里")
  appAtomRegistry.set(tabQuestionAtom, null)
})

it.each<[string, () => unknown]>([
  ["a computer was paired on the way there", () => askNextIn({ kind: "computer", environmentId })],
  ["the question's computer was removed meanwhile", () => clearComposerDraftsEnvironment(environmentId)]
])("the next question goes where the lawyer has chosen, also if %s", async (_, happens) => {
  for (const place of [loan, null]) {
    showInTab(beginQuestionIn(divorce))
    const question = appAtomRegistry.get(tabQuestionAtom)
    await happens()
    askElsewhere(question, targetOf(place))
    const inTab = appAtomRegistry.get(composerDraftsAtom)[appAtomRegistry.get(tabQuestionAtom)!]
    expect(inTab?.project?.projectId).toBe(place?.projectId)
    expect(inTab).toBeDefined()
  }
  appAtomRegistry.set(tabQuestionAtom, null)
})

const chosenOptions = [
  { id: "effort", value: "high" },
  { id: "webSearch", value: true }
]
const effort = { id: "effort", label: "", type: "select", options: [{ id: "high", label: "" }] }
const webSearch = { id: "webSearch", label: "", type: "boolean" }

it.each([
  ["has it too", "m", { optionDescriptors: [effort, webSearch] }, { options: chosenOptions }],
  ["has it with fewer options", "m", { optionDescriptors: [effort] }, { options: [chosenOptions[0]] }],
  ["has it without options", "m", null, {}],
  ["would refuse it", "another", null, undefined]
])("a model goes along to another computer that %s", (_, slug, capabilities, kept) => {
  const provider = {
    instanceId: modelSelection.instanceId,
    driver: "codex",
    enabled: true,
    installed: true,
    auth: { status: "authenticated" },
    models: [{ slug, name: slug, isCustom: false, capabilities }]
  }
  const config = { ...serverConfigFixture(), providers: [provider as never] }
  vi.spyOn(serverEnvironment, "configValueAtom").mockReturnValueOnce(Atom.make(config))
  begin(loan)
  write("起草起诉状")
  updateComposerDraftSettings(key(), { modelSelection: { ...modelSelection, options: chosenOptions } })
  moveQuestion(key(), { environmentId: EnvironmentId.make("home"), projectId: loan.projectId })
  expect(getComposerDraftSnapshot(key()).modelSelection).toEqual(kept && { ...modelSelection, ...kept })
})

it("a task that moves to another computer takes its files along, and has the first one delete its copies", async () => {
  const upload = { uploadedAttachmentId: "u", uploadEnvironmentId: environmentId }
  begin(loan)
  appendComposerDraftAttachments(key(), [{ ...photograph, ...upload }])
  moveQuestion(key(), divorce)
  moveQuestion(key(), { environmentId: EnvironmentId.make("home"), projectId: loan.projectId })
  expect(getComposerDraftSnapshot(key()).attachments).toEqual([photograph])
  await expect.poll(ownerless).toMatchObject([upload])
})

it("a photograph that is still being read goes to the client for whom it was chosen, and not to the next one", async () => {
  begin(loan)
  const [draftKey, photographIsRead] = [key(), photographSlowly()]
  begin(divorce)
  const next = key()
  begin(loan)
  expect(key()).toBe(draftKey)
  await photographIsRead()
  expect(getComposerDraftSnapshot(next).attachments).toEqual([])
  expect(getComposerDraftSnapshot(draftKey)).toMatchObject({
    attachments: [photograph],
    project: { projectId: "loan" }
  })
})

const deleted = { environmentId, projectId: ProjectId.make("deleted") }

it("a question whose case is gone belongs to none, and never to another client's", async () => {
  begin(deleted)
  write("准备开庭")
  await startNewTask(key())
  expect(queue()).toMatchObject([{ text: "准备开庭", creation: { projectId: "veskora-workbench" } }])
})

it("a waiting task whose case is gone does not start until another is chosen", async () => {
  edit(await startTask("准备开庭"))
  await moveTask(key(), deleted)
  expect(selected()).toBeNull()
  expect(await startNewTask(key())).toBeNull()
  await moveTask(key(), divorce)
  await startNewTask(key())
  expect(queue()).toMatchObject([{ text: "准备开庭", creation: { projectId: "divorce" } }])
})

it("a task with more files than a message may have is not sent, and stays in its field", async () => {
  begin(loan)
  write("核对这些借条")
  const photographs = Array.from({ length: 9 }, (_, index) => ({ ...photograph, id: `${index}` }))
  composerDrafts.change((drafts) =>
    mergeComposerDraftContent(drafts, key(), { text: "", attachments: photographs })
  )
  expect(await startNewTask(key())).toBeNull()
  expect([queue(), shownAlerts.length]).toEqual([[], 1])
  expect(getComposerDraftSnapshot(key()).attachments).toHaveLength(9)
})

it("two presses start one task, and leave an empty field", async () => {
  begin(loan)
  write("起草起诉状")
  await Promise.all([startNewTask(key()), startNewTask(key())])
  expect(queue()).toHaveLength(1)
  expect(getComposerDraftSnapshot(key())).toMatchObject({ text: "", attachments: [] })
})

it("what was chosen for one task counts for no other, and nothing of it is left", async () => {
  begin(loan)
  write("起草起诉状")
  updateComposerDraftSettings(key(), { runtimeMode: "approval-required", interactionMode: "plan" })
  await startNewTask(key())
  expect(queue()).toMatchObject([{ runtimeMode: "approval-required" }])
  openQuestion(key())()
  expect(appAtomRegistry.get(composerDraftsAtom)).toEqual({})
})

it("a task that cannot be saved is back in its field with all that was chosen", async () => {
  begin(loan)
  write("起草起诉状")
  const before = getComposerDraftSnapshot(key())
  vi.spyOn(threadOutboxManager, "enqueue").mockRejectedValueOnce(new Error("disk is full"))
  expect(await startNewTask(key())).toBeNull()
  expect(getComposerDraftSnapshot(key())).toEqual(before)
  expect(shownAlerts).toContainEqual(["无法排队任务", "任务无法保存。"])
})

it("a task that cannot be saved stays with its client, also where the next one is written already", async () => {
  begin(loan)
  write("借条的原件在哪里")
  const saving = Promise.withResolvers<never>()
  vi.spyOn(threadOutboxManager, "enqueue").mockReturnValueOnce(saving.promise)
  const starting = startNewTask(key())
  begin(divorce)
  write("抚养费怎么算")
  saving.reject(new Error("disk is full"))
  await starting
  expect(getComposerDraftSnapshot(key()).text).toBe("抚养费怎么算")
  begin(loan)
  expect(getComposerDraftSnapshot(key()).text).toBe("借条的原件在哪里")
})

it("a task that cannot be saved is in the tab if the lawyer has left the screen where she sent it", async () => {
  showInTab(beginQuestionIn(loan))
  shown = beginQuestionIn(loan)
  const close = openQuestion(key())
  write("借条的原件在哪里")
  const saving = Promise.withResolvers<never>()
  vi.spyOn(threadOutboxManager, "enqueue").mockReturnValueOnce(saving.promise)
  const starting = startNewTask(key())
  close()
  saving.reject(new Error("disk is full"))
  await starting
  const inTab = getComposerDraftSnapshot(appAtomRegistry.get(tabQuestionAtom)!)
  expect(inTab).toMatchObject({ text: "借条的原件在哪里", project: loan })
  appAtomRegistry.set(tabQuestionAtom, null)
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
  // Sent as it was, it would take the edit with it.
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
  // Without the photograph, nothing is left that she has written.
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

it("a question that the phone could not take comes back into the tab, and not into what is written about a client by now", async () => {
  begin(null)
  showInTab(beginQuestionIn(null))
  const sending = Promise.withResolvers<boolean>()
  const question = { text: "诉讼时效是几年", attachments: [] }
  const own = { restore: () => undefined, take: () => [] }
  const sent = sendFromField({ draftKey: key(), own }, question, () => sending.promise)
  moveQuestion(key(), loan)
  write("借条的原件在哪里")
  sending.resolve(false)
  await sent
  expect(getComposerDraftSnapshot(key()).text).toBe("借条的原件在哪里")
  const inTab = () => getComposerDraftSnapshot(appAtomRegistry.get(tabQuestionAtom)!).text
  expect(inTab()).toBe("诉讼时效是几年")

  showInTab(beginQuestionIn(null))
  const inConversation = { draftKey: "quick-chat:c", own }
  await sendFromField(inConversation, { ...question, text: "利息从哪天起算" }, async () => false)
  expect(inTab()).toBe("")
})

it("a question of the tab waits for its case while only an old list lacks that, and is not asked outside of it", async () => {
  office.lose()
  await settled()
  begin(deleted)
  showInTab(key())
  write("准备开庭")
  expect(await startNewTask(key())).toBeNull()
  expect(queue()).toEqual([])
})
