import * as Option from "effect/Option"
import * as Schema from "effect/Schema"
import { filePicking } from "../../platform/exchange/filePicking"
import { ComposerDraftProject } from "../drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../drafts/composerDrafts"
import { mergeComposerDraftContent, withSettings } from "../drafts/draftChanges"
import { attachmentRoom, attachPicked } from "./pickAttachments"

// The system may end the app behind its camera. What was photographed goes into the draft that it was meant for.

const Field = Schema.fromJsonString(
  Schema.Struct({
    draftKey: Schema.String,
    /** A task of which only the case is known is not kept on the disk, and would be found nowhere without it. */
    project: Schema.optionalKey(ComposerDraftProject)
  })
)

/** How the field with this draft is called while the camera is open. */
export const photographedField = (draftKey: string): string => {
  const { project } = getComposerDraftSnapshot(draftKey)
  return Schema.encodeSync(Field)({ draftKey, ...(project !== undefined && { project }) })
}

/** Answers whether there was anything to be put back. */
export const putBackPhotograph = async (): Promise<boolean> => {
  const lost = await filePicking.lostPhotograph()
  const field = lost && Option.getOrNull(Schema.decodeOption(Field)(lost.field))
  if (lost === null || field === null) return false
  const { attachments } = await attachPicked([lost.picture], attachmentRoom(null, 0))
  if (attachments.length === 0) return false
  const { draftKey, project } = field
  await composerDrafts.changeNow((drafts) => {
    const isPlaced = project === undefined || drafts[draftKey]?.project !== undefined
    const placed = isPlaced ? drafts : withSettings(drafts, draftKey, { project })
    return mergeComposerDraftContent(placed, draftKey, { text: "", attachments })
  })
  await lost.forget()
  return true
}
