import { logFailure } from "@quarnix/shared/logFailure"
import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { filePicking } from "../../platform/exchange/filePicking"
import { ComposerDraftProject } from "../drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../drafts/composerDrafts"
import { mergeComposerDraftContent, withSettings } from "../drafts/draftChanges"
import { pendingTaskOfDraft } from "../drafts/draftKeys"
import { keepInSight } from "../drafts/openQuestions"
import { queuedTask, showInDraft } from "../drafts/pendingTaskEdits"
import { threadOutboxManager } from "../queue/threadOutboxManager"
import { isAttachmentThere } from "./attachmentOwners"
import { attachmentRoom, attachPicked, type PickedAttachments } from "./pickAttachments"

// The system may end the app behind its camera, or right after it. What was photographed goes into the draft that it was
// meant for.

const Field = Schema.fromJsonString(
  Schema.Struct({
    draftKey: Schema.String,
    /** The case of a new task. If nothing else was chosen or written, the task is not on the disk, and only this restores it. */
    project: Schema.optionalKey(ComposerDraftProject)
  })
)

/** Names the field with this draft for the time in which the camera is open. */
export const photographedField = (draftKey: string): string => {
  const { project } = getComposerDraftSnapshot(draftKey)
  return Schema.encodeSync(Field)({ draftKey, ...(project !== undefined && { project }) })
}

/** Call this once the picked files are in their field, or are not wanted. Until then, a photograph is also kept elsewhere. */
export const letGoOfPhotograph = async ({ forget }: Pick<PickedAttachments, "forget">): Promise<void> => {
  if (forget === undefined) return
  try {
    await composerDrafts.flush()
    await forget()
  } catch (error) {
    logFailure("[composer-attachments] a photograph is not safe yet", error)
  }
}

/**
 * Puts a photograph back that was taken before the app ended, and resolves to whether there was one. To be called before waiting
 * tasks are sent, because it may belong to one of them.
 */
export const putBackPhotograph = async (): Promise<boolean> => {
  const lost = await filePicking.lostPhotograph()
  const field = lost && Option.getOrNull(Schema.decodeOption(Field)(lost.field))
  if (lost === null || field === null) return false
  const { forget, id } = lost.picture
  await Promise.all([composerDrafts.ensureLoaded(), threadOutboxManager.load()])
  if (isAttachmentThere(id)) {
    await forget()
    return false
  }
  const { attachments } = await attachPicked([lost.picture], attachmentRoom(null, 0))
  if (attachments.length === 0) return false
  const { draftKey, project } = field
  const waiting = pendingTaskOfDraft(draftKey)
  const task = waiting === null ? undefined : queuedTask(waiting)
  if (task !== undefined) showInDraft(task)
  await composerDrafts.changeNow((drafts) => {
    const isPlaced = project === undefined || drafts[draftKey]?.project !== undefined
    const placed = isPlaced ? drafts : withSettings(drafts, draftKey, { project })
    return mergeComposerDraftContent(placed, draftKey, { text: "", attachments })
  })
  keepInSight(draftKey)
  await forget()
  return true
}
