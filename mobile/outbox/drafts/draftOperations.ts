import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { PROVIDER_SEND_TURN_MAX_ATTACHMENTS } from "@quarnix/contracts/orchestration/sendTurnLimits"
import type { DraftComposerAttachment } from "../attachments/draftAttachment"
import {
  releaseUnusedComposerAttachmentFiles,
  scheduleUnusedComposerAttachmentCleanup
} from "../attachments/unusedAttachments"
import { flattenQueuedThreadMessages } from "../queue/queuedThreadMessage"
import { queuedMessagesAtom } from "../queue/threadOutboxManager"
import type { ComposerDraft } from "./composerDraft"
import { composerDrafts, composerDraftsAtom, getComposerDraftSnapshot } from "./composerDrafts"
import {
  type ClearedSettings,
  type DraftSettings,
  withAttachmentChanged,
  withAttachments,
  withoutImagesOn,
  withoutContent,
  withoutMerge,
  withSettings,
  withText
} from "./draftChanges"
import { composerDraftEnvironmentId } from "./draftKeys"

// What screens and workers do with drafts. Attachments that are taken out are deleted once nothing else refers to them.

const { change, changeNow } = composerDrafts

export const setComposerDraftText = (key: string, text: string): void =>
  change((drafts) => withText(drafts, key, text))

export const updateComposerDraftSettings = (key: string, settings: DraftSettings): void =>
  change((drafts) => withSettings(drafts, key, settings))

/**
 * Adds attachments while there is room, and returns how many had none. `heldElsewhere` counts those in other fields that are sent
 * together with this one.
 */
export const appendComposerDraftAttachments = (
  key: string,
  attachments: ReadonlyArray<DraftComposerAttachment>,
  { heldElsewhere = 0 }: { readonly heldElsewhere?: number } = {}
): number => {
  const held = getComposerDraftSnapshot(key).attachments.length + heldElsewhere
  const room = Math.max(0, PROVIDER_SEND_TURN_MAX_ATTACHMENTS - held)
  const added = attachments.slice(0, room)
  if (added.length > 0) change((drafts) => withAttachments(drafts, key, (own) => [...own, ...added]))
  const refused = attachments.slice(room)
  scheduleUnusedComposerAttachmentCleanup(refused)
  return refused.length
}

export const replaceComposerDraftAttachments = (
  key: string,
  attachments: ReadonlyArray<DraftComposerAttachment>
): void => {
  const before = getComposerDraftSnapshot(key).attachments
  change((drafts) => withAttachments(drafts, key, () => attachments))
  const kept = new Set(attachments.map(({ id }) => id))
  scheduleUnusedComposerAttachmentCleanup(before.filter(({ id }) => !kept.has(id)))
}

export const removeComposerDraftAttachment = (key: string, attachmentId: string): void =>
  replaceComposerDraftAttachments(
    key,
    getComposerDraftSnapshot(key).attachments.filter(({ id }) => id !== attachmentId)
  )

/** Changes the attachment in every draft for this computer. False when it is in none any more. */
export const changeDraftAttachment = (
  environmentId: EnvironmentId,
  attachmentId: string,
  changed: (attachment: DraftComposerAttachment) => DraftComposerAttachment
): boolean => {
  const queued = flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom))
  const keys = Object.entries(appAtomRegistry.get(composerDraftsAtom))
    .filter(
      ([key, draft]) =>
        draft.attachments.some(({ id }) => id === attachmentId) &&
        composerDraftEnvironmentId(key, queued, draft) === environmentId
    )
    .map(([key]) => key)
  change((drafts) =>
    keys.reduce((next, key) => withAttachmentChanged(next, key, attachmentId, changed), drafts)
  )
  return keys.length > 0
}

/** `deferAttachmentCleanup` keeps the files, because something else is about to refer to them. */
export const clearComposerDraftContent = (
  key: string,
  {
    deferAttachmentCleanup = false,
    ...settings
  }: ClearedSettings & { readonly deferAttachmentCleanup?: boolean } = {}
): void => {
  const { attachments } = getComposerDraftSnapshot(key)
  change((drafts) => withoutContent(drafts, key, settings))
  if (!deferAttachmentCleanup) scheduleUnusedComposerAttachmentCleanup(attachments)
}

export const clearComposerDraft = (key: string): ReadonlyArray<DraftComposerAttachment> => {
  const { attachments } = getComposerDraftSnapshot(key)
  change((drafts) => {
    if (drafts[key] === undefined) return drafts
    const { [key]: _, ...others } = drafts
    return others
  })
  return attachments
}

/** Takes out again what a merge has added. `merged` is the draft as the merge left it. */
export const undoComposerDraftMerge = (
  key: string,
  snapshot: ComposerDraft,
  merged: ComposerDraft
): Promise<void> => changeNow((drafts) => withoutMerge(drafts, key, snapshot, merged))

/** Deletes all drafts for a computer that was removed. */
export const clearComposerDraftsEnvironment = async (environmentId: EnvironmentId): Promise<void> => {
  await composerDrafts.ensureLoaded()
  const queued = flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom))
  const isOf = ([key, draft]: readonly [string, ComposerDraft]) =>
    composerDraftEnvironmentId(key, queued, draft) === environmentId
  const removed = Object.entries(appAtomRegistry.get(composerDraftsAtom)).filter(isOf)
  await changeNow((drafts) =>
    Object.fromEntries(
      Object.entries(drafts)
        .filter((entry) => !isOf(entry))
        .map(([key, draft]) => [key, withoutImagesOn(draft, environmentId)])
    )
  )
  await releaseUnusedComposerAttachmentFiles(
    removed.flatMap(([, { attachments }]) => attachments),
    { releaseRemoteUploads: false }
  )
}
