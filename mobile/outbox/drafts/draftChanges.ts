import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { PROVIDER_SEND_TURN_MAX_ATTACHMENTS } from "@quarnix/contracts/orchestration/sendTurnLimits"
import { type DraftComposerAttachment, withoutUpload } from "../attachments/draftAttachment"
import {
  type ComposerDraft,
  composerDraftOf,
  type ComposerDraftProject,
  type ComposerDrafts,
  isComposerDraftEmpty,
  sameComposerDraftState
} from "./composerDraft"
import { isNewTaskDraftKey } from "./draftKeys"

// What can happen to drafts. Each gives a new map, or the same one when nothing changes.

export const withDraft = (drafts: ComposerDrafts, key: string, draft: ComposerDraft): ComposerDrafts => {
  if (drafts[key] === draft) return drafts
  // The draft of a question also says where that goes, and is needed while nothing is written in it.
  const isQuestion = isNewTaskDraftKey(key) || draft.project !== undefined
  if (isQuestion || !isComposerDraftEmpty(draft)) return { ...drafts, [key]: draft }
  if (drafts[key] === undefined) return drafts
  const { [key]: _, ...others } = drafts
  return others
}

export const withText = (drafts: ComposerDrafts, key: string, text: string): ComposerDrafts => {
  const draft = composerDraftOf(drafts, key)
  return draft.text === text ? drafts : withDraft(drafts, key, { ...draft, text })
}

/** A setting that is given as undefined is removed. */
export type DraftSettings = {
  readonly [Name in Exclude<keyof ComposerDraft, "text" | "attachments">]?: ComposerDraft[Name] | undefined
}

/** What can be chosen for the next turn of a conversation. */
export type TurnSettings = Pick<ComposerDraft, "interactionMode" | "modelSelection" | "runtimeMode">

/** The turn settings of a draft or a message, without those that are not set. */
export const turnSettingsOf = ({
  interactionMode,
  modelSelection,
  runtimeMode
}: TurnSettings): TurnSettings => ({
  ...(modelSelection && { modelSelection }),
  ...(runtimeMode && { runtimeMode }),
  ...(interactionMode && { interactionMode })
})

/** What the lawyer has chosen last for a conversation. To be given its messages and its field, in the order of writing. */
export const chosenLast = (written: ReadonlyArray<TurnSettings>): TurnSettings =>
  written.reduce<TurnSettings>((earlier, each) => ({ ...earlier, ...turnSettingsOf(each) }), {})

/** Settings that remove the choices for a turn from a field, because its message was sent with them. */
export const NOTHING_CHOSEN = {
  modelSelection: undefined,
  runtimeMode: undefined,
  interactionMode: undefined
} satisfies DraftSettings

export const withSettings = (
  drafts: ComposerDrafts,
  key: string,
  settings: DraftSettings
): ComposerDrafts => {
  const changed = { ...composerDraftOf(drafts, key), ...settings }
  const kept = Object.entries(changed).filter(([, value]) => value !== undefined)
  return withDraft(drafts, key, Object.fromEntries(kept) as unknown as ComposerDraft)
}

export const withAttachments = (
  drafts: ComposerDrafts,
  key: string,
  change: (attachments: ReadonlyArray<DraftComposerAttachment>) => ReadonlyArray<DraftComposerAttachment>
): ComposerDrafts => {
  const draft = composerDraftOf(drafts, key)
  const attachments = change(draft.attachments)
  return attachments === draft.attachments ? drafts : withDraft(drafts, key, { ...draft, attachments })
}

/** Changes one attachment in the draft of a field. */
export const withAttachmentChanged = (
  drafts: ComposerDrafts,
  key: string,
  attachmentId: string,
  change: (attachment: DraftComposerAttachment) => DraftComposerAttachment
): ComposerDrafts =>
  withAttachments(drafts, key, (attachments) => {
    const changed = attachments.map((each) => (each.id === attachmentId ? change(each) : each))
    return changed.every((each, index) => each === attachments[index]) ? attachments : changed
  })

/** Removes the uploads to other computers from the attachments, because the new computer does not know them. */
const retargetComposerDraftAttachments = (
  attachments: ReadonlyArray<DraftComposerAttachment>,
  environmentId: EnvironmentId
): ReadonlyArray<DraftComposerAttachment> =>
  attachments.every(
    (each) => each.uploadEnvironmentId === undefined || each.uploadEnvironmentId === environmentId
  )
    ? attachments
    : attachments.map((each) => (each.uploadEnvironmentId === environmentId ? each : withoutUpload(each)))

/** The added text below the other, unless it is there already. */
export const joinedTexts = (text: string, added: string): string => {
  if (added === "" || text === added || text.endsWith(`\n\n${added}`)) return text
  return text === "" ? added : `${text}\n\n${added}`
}

/** An answer as it reads in another field: without what was ticked, its words may say the opposite. */
export const textOutOfPlace = ({
  selectedOptionValues = [],
  text
}: Pick<ComposerDraft, "selectedOptionValues" | "text">): string =>
  `${selectedOptionValues.join("、")}\n${text.trim()}`.trim()

export interface DraftContent extends Pick<ComposerDraft, "reading"> {
  readonly text: string
  readonly attachments: ReadonlyArray<DraftComposerAttachment>
}

const joinedReading = (names: ComposerDraft["reading"], added: ComposerDraft["reading"]) =>
  names === undefined || added === undefined ? (names ?? added) : [...names, ...added]

const newAttachments = (draft: ComposerDraft, { attachments }: Pick<DraftContent, "attachments">) => {
  const known = new Set(draft.attachments.map(({ id }) => id))
  return attachments.filter(({ id }) => !known.has(id) && known.add(id))
}

/** Whether the field can take the attachments too, and still be sent. */
export const fitsIntoDraft = (draft: ComposerDraft, content: Pick<DraftContent, "attachments">): boolean => {
  const added = newAttachments(draft, content)
  return added.length === 0 || draft.attachments.length + added.length <= PROVIDER_SEND_TURN_MAX_ATTACHMENTS
}

/** Puts a message back into a field, behind what stands there. All of it comes back, even if that is too much to send. */
export const mergeComposerDraftContent = (
  drafts: ComposerDrafts,
  key: string,
  content: DraftContent
): ComposerDrafts => {
  const draft = composerDraftOf(drafts, key)
  const text = joinedTexts(draft.text, content.text)
  const added = newAttachments(draft, content)
  if (text === draft.text && added.length === 0 && content.reading === undefined) return drafts
  const attachments = added.length === 0 ? draft.attachments : [...draft.attachments, ...added]
  const reading = joinedReading(draft.reading, content.reading)
  return withDraft(drafts, key, { ...draft, text, attachments, reading })
}

/** The field in which the question stands that awaits these files. Undefined if it was deleted meanwhile. */
export const fieldAwaiting = (drafts: ComposerDrafts, name: string): string | undefined =>
  Object.entries(drafts).find(([, { reading }]) => reading?.includes(name))?.[0]

/** Notes that these files have been read, or are no longer wanted. */
export const withoutReading = (drafts: ComposerDrafts, name: string): ComposerDrafts => {
  const key = fieldAwaiting(drafts, name)
  if (key === undefined) return drafts
  const others = composerDraftOf(drafts, key).reading?.filter((each) => each !== name)
  return withSettings(drafts, key, { reading: others?.length === 0 ? undefined : others })
}

/** Puts a stored draft back, behind what stands in its field by now. */
export const withDraftBack = (drafts: ComposerDrafts, key: string, back: ComposerDraft): ComposerDrafts => {
  const held = drafts[key]
  if (held === undefined) return { ...drafts, [key]: back }
  return {
    ...drafts,
    [key]: {
      ...back,
      ...held,
      text: joinedTexts(held.text, back.text),
      attachments: [...held.attachments, ...newAttachments(held, back)]
    }
  }
}

const SETTINGS = ["modelSelection", "runtimeMode", "interactionMode", "workspaceSelection"] as const

/** Takes out what a merge has brought, and leaves what the user has done since. */
export const withoutMerge = (
  drafts: ComposerDrafts,
  key: string,
  snapshot: ComposerDraft,
  merged: ComposerDraft
): ComposerDrafts => {
  const draft = composerDraftOf(drafts, key)
  if (sameComposerDraftState(draft, merged)) return withDraft(drafts, key, snapshot)

  const addedText = merged.text.startsWith(snapshot.text) ? merged.text.slice(snapshot.text.length) : ""
  let { text } = draft
  if (addedText !== "" && text.startsWith(merged.text)) text = snapshot.text + text.slice(merged.text.length)
  else if (addedText !== "" && text.endsWith(addedText)) text = text.slice(0, -addedText.length)

  const own = new Set(snapshot.attachments.map(({ id }) => id))
  const brought = new Set(merged.attachments.map(({ id }) => id).filter((id) => !own.has(id)))
  const settings = SETTINGS.map((name) => [name, draft[name] === merged[name] ? snapshot[name] : draft[name]])
  return withSettings(
    withDraft(drafts, key, {
      ...draft,
      text,
      attachments: draft.attachments.filter(({ id }) => !brought.has(id))
    }),
    key,
    Object.fromEntries(settings) as DraftSettings
  )
}

/** Removes images of cases on a computer that is being removed. */
export const withoutImagesOn = (draft: ComposerDraft, environmentId: EnvironmentId): ComposerDraft => {
  const { imageBatch } = draft
  const images = imageBatch?.images.filter(({ ofCase }) => ofCase?.environmentId !== environmentId)
  return imageBatch === undefined || images?.length === imageBatch.images.length
    ? draft
    : { ...draft, imageBatch: { ...imageBatch, images: images! } }
}

export interface ClearedSettings {
  /**
   * True if the lawyer has discarded the question: files that are still being read for it are not kept either. Its case stays,
   * because she may write the next question in the same field.
   */
  readonly isDiscarded?: boolean
}

/** Empties a draft after its message was sent, including what was chosen for that message. */
export const withoutContent = (
  drafts: ComposerDrafts,
  key: string,
  { isDiscarded = false }: ClearedSettings = {}
): ComposerDrafts =>
  drafts[key] === undefined
    ? drafts
    : withSettings(withDraft(drafts, key, { ...drafts[key], text: "", attachments: [] }), key, {
        ...NOTHING_CHOSEN,
        begunWith: undefined,
        ...(isDiscarded && { workspaceSelection: undefined, reading: undefined })
      })

/** Moves a new task to another case. */
export const retargetedTask = (
  drafts: ComposerDrafts,
  key: string,
  project: ComposerDraftProject
): ComposerDrafts => {
  const { workspaceSelection: _, ...draft } = composerDraftOf(drafts, key)
  const { project: before } = draft
  if (before?.environmentId === project.environmentId && before.projectId === project.projectId) return drafts
  return withDraft(drafts, key, {
    ...draft,
    attachments: retargetComposerDraftAttachments(draft.attachments, project.environmentId),
    project: { ...project, createdAt: before?.createdAt ?? project.createdAt }
  })
}
