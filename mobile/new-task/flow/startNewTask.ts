import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { CommandId, MessageId, ThreadId } from "@quarnix/contracts/identifiers"
import { DEFAULT_RUNTIME_MODE, type ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import { refuseTooMany } from "../../composer/attachments/refuseTooMany"
import { titleBesideComputer } from "../../connection/caseNames"
import { serverEnvironment } from "../../connection/environmentServers"
import { onceAtATime } from "../../connection/underWay"
import { resolveProviderInteractionMode } from "../../models/providerOptions"
import { resolveAttachmentOnlyText } from "../../outbox/delivery/attachmentOnlyText"
import { deriveThreadTitleFromPrompt } from "../../outbox/delivery/threadTitle"
import { type ComposerDraft, EMPTY_DRAFT } from "../../outbox/drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { withDraftBack } from "../../outbox/drafts/draftChanges"
import { pendingTaskOfDraft } from "../../outbox/drafts/draftKeys"
import { clearComposerDraftContent } from "../../outbox/drafts/draftOperations"
import { keepInSight } from "../../outbox/drafts/openQuestions"
import { queuedTask, updateQueuedTask } from "../../outbox/drafts/pendingTaskEdits"
import { beginQuestionIn, isAskedIn, type QuestionPlace } from "../../outbox/drafts/questions"
import type { QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"
import { threadOutboxManager } from "../../outbox/queue/threadOutboxManager"
import { uuidv4 } from "../../persistence/identifiers"
import { showAlert } from "../../platform/screen/alerts"
import { type ShownFirst, shownFirst } from "../../theme/navigation/shownFirst"
import { userFacingErrorText } from "../../theme/text/errorTexts"
import { moveQuestion } from "./moveQuestion"
import {
  attachmentBlockAtom,
  caseOfQuestionAtom,
  isModelUnavailableAtom,
  modelOfQuestionAtom
} from "./newTaskFlow"
import { leaveEditingPendingTask } from "./pendingTaskEditing"

type TurnCommandMetadata = Pick<QueuedThreadMessage, "commandId" | "createdAt" | "messageId" | "threadId">

/** The name under which `onceAtATime` begins a task. */
export const NEW_TASK_START = "start-new-task"

const makeTurnCommandMetadata = (): TurnCommandMetadata => ({
  threadId: ThreadId.make(uuidv4()),
  commandId: CommandId.make(uuidv4()),
  messageId: MessageId.make(uuidv4()),
  createdAt: new Date().toISOString()
})

/** The waiting task that is changed in this draft. */
const waitingTask = (draftKey: string): QueuedThreadMessage | undefined => {
  const messageId = pendingTaskOfDraft(draftKey)
  return messageId === null ? undefined : queuedTask(messageId)
}

/** Where the task begins, and with which model: `before`, if none can be chosen there. Null while one of them is missing. */
const beginningOfTask = (draftKey: string, before: ModelSelection | null = null) => {
  const project = appAtomRegistry.get(caseOfQuestionAtom(draftKey))
  const modelSelection = appAtomRegistry.get(modelOfQuestionAtom(draftKey)) ?? before
  if (project === null || modelSelection === null) return null
  const { environmentId, id: projectId, workspaceRoot: projectCwd } = project
  const creation: QueuedThreadMessage["creation"] = {
    projectId,
    // Lists name the case's computer beside the title.
    projectTitle: titleBesideComputer(project),
    projectCwd,
    workspaceMode: "local",
    branch: null,
    worktreePath: null
  }
  return { environmentId, modelSelection, creation }
}

/** The message that begins the task. Null while its case, its model or its text is missing. */
const buildPendingTaskMessage = (
  draftKey: string,
  begun: TurnCommandMetadata
): QueuedThreadMessage | null => {
  const beginning = beginningOfTask(draftKey)
  if (beginning === null) return null
  const { environmentId, modelSelection } = beginning
  const draft = getComposerDraftSnapshot(draftKey)
  const text = resolveAttachmentOnlyText(draft.text, draft.attachments.length)
  if (text === "") return null
  const provider = appAtomRegistry
    .get(serverEnvironment.configValueAtom(environmentId))
    ?.providers.find(({ instanceId }) => instanceId === modelSelection.instanceId)
  return {
    // For an edited task this is the whole queued message, with notes of what the computer may already have.
    ...begun,
    ...beginning,
    text,
    attachments: draft.attachments,
    runtimeMode: draft.runtimeMode ?? DEFAULT_RUNTIME_MODE,
    interactionMode: resolveProviderInteractionMode(provider, draft.interactionMode)
  }
}

const reportUnqueued = (error: unknown) =>
  showAlert("无法排队任务", userFacingErrorText(error, "任务无法保存。"))

/** The draft that gets the text back: the one it was sent from, or a new one if that is for another case by now. */
const fieldOf = (sent: ComposerDraft, draftKey: string): string => {
  const [draft, place] = [getComposerDraftSnapshot(draftKey), sent.project ?? null]
  return draft === EMPTY_DRAFT || isAskedIn(draft, place) ? draftKey : beginQuestionIn(place)
}

/** Queues the message and empties the field at once, so that a second press finds nothing. A failed write undoes both. */
const queueNew = async (message: QueuedThreadMessage, draftKey: string, draft: ComposerDraft) => {
  const saving = threadOutboxManager.enqueue({ ...message, sentFrom: composerDrafts.sentFrom(draftKey) })
  clearComposerDraftContent(draftKey, { deferAttachmentCleanup: true })
  try {
    await saving
  } catch (error) {
    const key = fieldOf(draft, draftKey)
    composerDrafts.change((drafts) => withDraftBack(drafts, key, draft))
    keepInSight(key)
    throw error
  }
}

const queueEdited = async (message: QueuedThreadMessage) => {
  // The update keeps its place in the queue. The task may have gone meanwhile, and is then queued anew.
  if (!(await updateQueuedTask(message))) await threadOutboxManager.enqueue(message)
  await leaveEditingPendingTask(message.messageId)
}

/** Moves the task in this draft to another case. One that waits for its computer is moved in the queue too. */
export const moveTask = async (draftKey: string, place: QuestionPlace): Promise<void> => {
  moveQuestion(draftKey, place)
  const waiting = waitingTask(draftKey)
  // A computer without that model gives the task back. It must not begin in the case that it has left.
  const beginning = beginningOfTask(draftKey, waiting?.modelSelection)
  if (waiting === undefined || beginning === null) return
  // What is typed may be half a sentence. It goes into the queue when the task is sent or closed.
  const { attachments } = getComposerDraftSnapshot(draftKey)
  await updateQueuedTask({ ...waiting, ...beginning, attachments }).catch(reportUnqueued)
}

interface OpeningThread extends ScopedThreadRef {
  readonly shownFirst: ShownFirst
}

/** The parameters that open the conversation of a task. */
export const openingThread = ({ environmentId, text, threadId }: QueuedThreadMessage): OpeningThread => ({
  environmentId,
  threadId,
  shownFirst: shownFirst(deriveThreadTitleFromPrompt(text), text)
})

export interface StartedTask {
  readonly thread: OpeningThread
  /** The parameters that open the task itself, while it waits for its computer. */
  readonly waiting: {
    readonly environmentId: string
    readonly projectId: string
    readonly pendingTaskId: string
    readonly from: "sent"
  }
}

const startedTask = (message: QueuedThreadMessage): StartedTask => ({
  thread: openingThread(message),
  waiting: {
    environmentId: message.environmentId,
    projectId: message.creation?.projectId ?? "",
    pendingTaskId: message.messageId,
    from: "sent"
  }
})

/** Queues the task in this draft. Null when nothing was queued. */
export const startNewTask = (draftKey: string): Promise<StartedTask | null> =>
  onceAtATime(NEW_TASK_START, async () => {
    if (appAtomRegistry.get(attachmentBlockAtom(draftKey)) !== null) return null
    if (refuseTooMany(getComposerDraftSnapshot(draftKey).attachments)) return null
    if (appAtomRegistry.get(isModelUnavailableAtom(draftKey))) {
      showAlert("模型不可用", "请在开始前选择其他模型。")
      return null
    }
    const edited = waitingTask(draftKey)
    const message = buildPendingTaskMessage(draftKey, edited ?? makeTurnCommandMetadata())
    if (message === null) return null
    try {
      if (edited === undefined) await queueNew(message, draftKey, getComposerDraftSnapshot(draftKey))
      else await queueEdited({ ...message, sentFrom: composerDrafts.sentFrom(draftKey) })
      return startedTask(message)
    } catch (error) {
      reportUnqueued(error)
      return null
    }
  })
