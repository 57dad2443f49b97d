import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId, MessageId, ProjectId, ThreadId } from "@quarnix/contracts/identifiers"
import type { QueuedThreadMessage } from "../queue/queuedThreadMessage"
import type { ComposerDraft, ComposerDraftProject } from "./composerDraft"

// Each message field has a draft of its own. That of a thread is named like the thread; the others begin with a word.

const NEW_TASK = "new-task:"
const RESTORED = "restored-"
const PENDING_TASK = "pending-task:"
/** Earlier versions had one field for all questions to the phone. What was written there may go into a case now. */
const PHONE = "quick-chat:home"

export const isNewTaskDraftKey = (key: string): boolean => key.startsWith(NEW_TASK) || key === PHONE

export const newTaskDraftKey = (id: string): string => NEW_TASK + id

export const freshNewTaskDraftKey = (now: number, random: number): string =>
  newTaskDraftKey(`${now.toString(36)}-${random.toString(36).slice(2, 10)}`)

/** The key of the draft for a task that the computer has refused. */
export const restoredNewTaskDraftKey = (messageId: MessageId): string =>
  newTaskDraftKey(`${RESTORED}${messageId}`)

/**
 * Whether this is the draft of a task that was never sent. A refused task is left out: it stays in the list of tasks, and no
 * empty field may take over its draft.
 */
export const isUnsentTaskDraftKey = (key: string): boolean =>
  isNewTaskDraftKey(key) && !key.startsWith(newTaskDraftKey(RESTORED))

/** The key of the draft in which a waiting task is edited. */
export const pendingTaskDraftKey = (messageId: MessageId): string => PENDING_TASK + messageId

/** The waiting task that is edited in this draft. Null for any other draft. */
export const pendingTaskOfDraft = (key: string): MessageId | null =>
  key.startsWith(PENDING_TASK) ? MessageId.make(key.slice(PENDING_TASK.length)) : null

/** Earlier versions named a new task after its case. */
export const parseLegacyNewTaskDraftKey = (key: string): Omit<ComposerDraftProject, "createdAt"> | null => {
  if (!key.startsWith(NEW_TASK)) return null
  const rest = key.slice(NEW_TASK.length)
  const colon = rest.lastIndexOf(":")
  if (colon <= 0 || colon === rest.length - 1) return null
  return {
    environmentId: EnvironmentId.make(rest.slice(0, colon)),
    projectId: ProjectId.make(rest.slice(colon + 1))
  }
}

const QUESTION = /^question-(%22.+?%22)-/
/** Matches the part of a key that belongs to the steward, with or without a case. */
const STEWARD = /^steward(?:\/|$)/

/**
 * The beginning of the keys of all answers to questions in a conversation. The colon after the computer's id
 * is the last one.
 */
export const questionDraftPrefix = ({ environmentId, threadId }: ScopedThreadRef): string =>
  `${environmentId}:question-${encodeURIComponent(JSON.stringify(threadId))}-`

/** The thread that a draft was written to, as a message or as an answer. Null for any other draft. */
export const threadOfDraft = (key: string): ScopedThreadRef | null => {
  const colon = key.lastIndexOf(":")
  if (colon <= 0 || isNewTaskDraftKey(key) || pendingTaskOfDraft(key) !== null) return null
  const rest = key.slice(colon + 1)
  if (STEWARD.test(rest)) return null
  const ofQuestion = QUESTION.exec(rest)?.[1]
  return {
    environmentId: EnvironmentId.make(key.slice(0, colon)),
    threadId: ThreadId.make(ofQuestion === undefined ? rest : JSON.parse(decodeURIComponent(ofQuestion)))
  }
}

/** The computer that a draft is meant for. */
export const composerDraftEnvironmentId = (
  key: string,
  queued: ReadonlyArray<QueuedThreadMessage>,
  draft?: ComposerDraft
): EnvironmentId | null => {
  const task = pendingTaskOfDraft(key)
  if (task !== null) {
    return (
      queued.find(({ messageId }) => messageId === task)?.environmentId ??
      draft?.project?.environmentId ??
      null
    )
  }
  if (isNewTaskDraftKey(key)) {
    return draft?.project?.environmentId ?? parseLegacyNewTaskDraftKey(key)?.environmentId ?? null
  }
  const colon = key.lastIndexOf(":")
  return colon <= 0 ? null : EnvironmentId.make(key.slice(0, colon))
}
