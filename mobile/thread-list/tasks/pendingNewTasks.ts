import type { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import { compareText } from "@quarnix/shared/compareText"
import { deriveThreadTitleFromPrompt } from "../../outbox/delivery/threadTitle"
import type { ComposerDraft, ComposerDrafts } from "../../outbox/drafts/composerDraft"
import { isNewTaskDraftKey, pendingTaskDraftKey } from "../../outbox/drafts/draftKeys"
import type { QueuedThreadMessage } from "../../outbox/queue/queuedThreadMessage"

interface NewTask {
  /** The key of the task, and of the draft in which it is changed. */
  readonly key: string
  readonly environmentId: EnvironmentId
  readonly projectId: ProjectId
  /** What the case was called when the task was written. Absent for a draft. */
  readonly projectTitle?: string | undefined
  readonly title: string
  readonly createdAt: string
}

/** A new task that is still a draft, or waits to be sent: no computer has made a conversation of it yet. */
export type PendingNewTask =
  | (NewTask & { readonly kind: "draft"; readonly draftKey: string })
  | (NewTask & { readonly kind: "pending"; readonly message: QueuedThreadMessage })

const hasContent = ({ attachments, text }: ComposerDraft) => text.trim() !== "" || attachments.length > 0

const draftTitle = ({ attachments, text }: ComposerDraft) =>
  text.trim() === "" ? `${attachments.length} 个附件` : deriveThreadTitleFromPrompt(text)

/** Drafts first, and the latest of each kind before the others. */
export const buildPendingNewTasks = ({
  drafts,
  queuedMessages
}: {
  readonly queuedMessages: ReadonlyArray<QueuedThreadMessage>
  readonly drafts: ComposerDrafts
}): ReadonlyArray<PendingNewTask> => {
  const latestFirst = (a: PendingNewTask, b: PendingNewTask) =>
    compareText(b.createdAt, a.createdAt) || compareText(a.key, b.key)
  const begun = Object.entries(drafts).flatMap(([draftKey, draft]): ReadonlyArray<PendingNewTask> => {
    if (!isNewTaskDraftKey(draftKey) || draft.project === undefined || !hasContent(draft)) return []
    return [
      { kind: "draft", key: `draft-task:${draftKey}`, draftKey, ...draft.project, title: draftTitle(draft) }
    ]
  })
  const queued = queuedMessages.flatMap((message): ReadonlyArray<PendingNewTask> => {
    const { createdAt, creation, environmentId, messageId, text } = message
    if (creation === undefined) return []
    const { projectId, projectTitle } = creation
    const title = deriveThreadTitleFromPrompt(text)
    const key = pendingTaskDraftKey(messageId)
    return [{ kind: "pending", key, environmentId, projectId, projectTitle, title, createdAt, message }]
  })
  return [...begun.toSorted(latestFirst), ...queued.toSorted(latestFirst)]
}
