import { type ScopedThreadKey, scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import { threadFamily } from "@quarnix/client-runtime/state/threads/threadFamily"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { DEFAULT_RUNTIME_MODE } from "@quarnix/contracts/orchestration/turnInputs"
import * as Atom from "effect/reactivity/Atom"
import { environmentPresentations } from "../../connection/computers/environments"
import { environmentProjects } from "../../connection/environmentProjects"
import { serverEnvironment } from "../../connection/environmentServers"
import { isModelSelectionUnavailable } from "../../models/modelSelection"
import { composerAttachmentUploadsAtom } from "../../outbox/attachments/attachmentUploadCells"
import { composerAttachmentUploadBlockReason } from "../../outbox/attachments/uploadRules"
import { acknowledgedThreadMessagesAtom, threadSendRejectionsAtom } from "../../outbox/delivery/deliveryCells"
import { composerDraftOf } from "../../outbox/drafts/composerDraft"
import { composerDraftsAtom } from "../../outbox/drafts/composerDrafts"
import { chosenLast, type TurnSettings } from "../../outbox/drafts/draftChanges"
import { type QueuedThreadMessage, queuedMessageThreadKey } from "../../outbox/queue/queuedThreadMessage"
import { queuedMessagesAtom } from "../../outbox/queue/threadOutboxManager"
import { selectedThreadAtom } from "../creation/threadCreationAtom"

/** Names the thread's draft, its queue and what became of its messages. */
export const threadDraftKey = ({ environmentId, threadId }: ScopedThreadRef): ScopedThreadKey =>
  scopedThreadKey(environmentId, threadId)

export const threadDraftAtom = threadFamily("composer-draft", (get, thread) =>
  composerDraftOf(get(composerDraftsAtom), threadDraftKey(thread))
)

export const sendRejectionAtom = threadFamily(
  "send-rejection",
  (get, thread) => get(threadSendRejectionsAtom).get(threadDraftKey(thread)) ?? null
)

export const isComputerConnectedAtom = threadFamily(
  "computer-connected",
  (get, { environmentId }) =>
    get(environmentPresentations.presentationAtom(environmentId))?.connection.phase === "connected"
)

/**
 * What the user has chosen on this phone and the conversation does not show yet: in its field, or for a message that is on
 * its way. Once the conversation shows that message, only its own settings count, because another device may change them.
 */
export const chosenSettingsAtom = threadFamily("chosen-settings", (get, thread): TurnSettings => {
  const key = threadDraftKey(thread)
  const shownUntil = get(selectedThreadAtom(thread))?.latestUserMessageAt ?? ""
  const isToShow = (message: QueuedThreadMessage) =>
    queuedMessageThreadKey(message) === key && message.createdAt > shownUntil
  return chosenLast([
    ...get(acknowledgedThreadMessagesAtom).filter(isToShow),
    ...(get(queuedMessagesAtom)[key] ?? []),
    get(threadDraftAtom(thread))
  ])
})

/** With which model the next message is answered. */
export const nextModelSelectionAtom = threadFamily(
  "next-model-selection",
  (get, thread) =>
    get(chosenSettingsAtom(thread)).modelSelection ?? get(selectedThreadAtom(thread))?.modelSelection ?? null
)

/** How much the agent does without asking when it gets the next message. */
export const nextRuntimeModeAtom = threadFamily(
  "next-runtime-mode",
  (get, thread) =>
    get(chosenSettingsAtom(thread)).runtimeMode ??
    get(selectedThreadAtom(thread))?.runtimeMode ??
    DEFAULT_RUNTIME_MODE
)

/** The key of the thread whose sheet of models is open. */
export const openModelSheetAtom = Atom.make<string | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:thread:open-model-sheet")
)

/** Whether the chosen model is not offered any more. False while the computer is away: only the computer can say so. */
export const isModelUnavailableAtom = threadFamily(
  "model-unavailable",
  (get, thread) =>
    get(isComputerConnectedAtom(thread)) &&
    isModelSelectionUnavailable(
      get(serverEnvironment.configValueAtom(thread.environmentId)),
      get(nextModelSelectionAtom(thread))
    )
)

/** Why a message that is ready waits for its attachments. */
export const attachmentBlockAtom = threadFamily("attachment-block", (get, thread) =>
  composerAttachmentUploadBlockReason({
    environmentId: thread.environmentId,
    attachments: get(threadDraftAtom(thread)).attachments,
    connected: get(isComputerConnectedAtom(thread)),
    capabilities:
      get(serverEnvironment.configValueAtom(thread.environmentId))?.environment.capabilities ?? null,
    states: get(composerAttachmentUploadsAtom)
  })
)

export const threadProjectAtom = threadFamily("project", (get, thread) => {
  const shell = get(selectedThreadAtom(thread))
  return shell === null
    ? null
    : get(
        environmentProjects.projectAtom({ environmentId: thread.environmentId, projectId: shell.projectId })
      )
})
