import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { PROVIDER_SEND_TURN_MAX_ATTACHMENTS } from "@quarnix/contracts/orchestration/sendTurnLimits"
import { type DraftComposerAttachment, withoutUpload } from "../attachments/draftAttachment"
import {
  type ComposerDraft,
  composerDraftOf,
  type ComposerDraftProject,
  type ComposerDrafts,
  isComposerDraftForgettable,
  isHalfWritten,
  sameComposerDraftState
} from "./composerDraft"

// What can happen to drafts. Each gives a new map, or the same one when nothing changes.

export const withDraft = (drafts: ComposerDrafts, key: string, draft: ComposerDraft): ComposerDrafts => {
  if (drafts[key] === draft) return drafts
  if (!isComposerDraftForgettable(draft)) return { ...drafts, [key]: draft }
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

/** Those that a draft or a message has. */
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

/** For a field whose message has gone: what was chosen for it went with it. */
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

/** Everywhere where the attachment stands: drafts of several fields may hold the same file. */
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

/** Another computer knows nothing of an upload. */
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

/**
 * The field as it was before another screen wrote into it. What the user has made of that stands below; the mere beginning
 * of a question goes, and so does one that was sent.
 */
export const withReplacedBack = (draft: ComposerDraft): ComposerDraft => {
  const { replaced, ...asked } = draft
  if (replaced === undefined) return draft
  const { attachments = [], by, ...before } = replaced
  const isMereBeginning = asked.text === by && asked.attachments.length === 0 && asked.reading === undefined
  return {
    ...before,
    ...(isMereBeginning ? asked.project && { project: asked.project } : asked),
    text: joinedTexts(before.text, isMereBeginning ? "" : asked.text),
    attachments: [...attachments, ...asked.attachments],
    reading: joinedReading(before.reading, asked.reading)
  }
}

/**
 * Writes the beginning of a question into a field, for as long as its screen is open. What stands there, its photographs and
 * what was chosen for it belong to another question, and wait out of sight.
 */
export const withPrefill = (drafts: ComposerDrafts, key: string, text: string): ComposerDrafts => {
  const before = withReplacedBack(composerDraftOf(drafts, key))
  const { project } = before
  return withDraft(drafts, key, {
    text,
    attachments: [],
    ...(project && { project }),
    replaced: { ...before, by: text }
  })
}

/** Adds files to the question that waits out of sight while another one is written in its field. */
export const withReplacedAttachments = (
  drafts: ComposerDrafts,
  key: string,
  added: ReadonlyArray<DraftComposerAttachment>
): ComposerDrafts => {
  const draft = composerDraftOf(drafts, key)
  const { replaced } = draft
  if (replaced === undefined || added.length === 0) return drafts
  const attachments = [...(replaced.attachments ?? []), ...added]
  return withDraft(drafts, key, { ...draft, replaced: { ...replaced, attachments } })
}

/** The field in which the question stands that awaits these files. Undefined if it was deleted meanwhile. */
export const fieldAwaiting = (drafts: ComposerDrafts, name: string): string | undefined =>
  Object.entries(drafts).find(([, { reading, replaced }]) =>
    [reading, replaced?.reading].some((names) => names?.includes(name))
  )?.[0]

const withoutName = (names: ComposerDraft["reading"], name: string): ComposerDraft["reading"] => {
  const others = names?.filter((each) => each !== name)
  return others?.length === 0 ? undefined : others
}

/** The files are there, or are not wanted any more. */
export const withoutReading = (drafts: ComposerDrafts, name: string): ComposerDrafts => {
  const key = fieldAwaiting(drafts, name)
  if (key === undefined) return drafts
  const { reading, replaced } = composerDraftOf(drafts, key)
  return withSettings(drafts, key, {
    reading: withoutName(reading, name),
    replaced: replaced && { ...replaced, reading: withoutName(replaced.reading, name) }
  })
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

/** Without the images that belong to cases of this computer, which is being removed. */
export const withoutImagesOn = (draft: ComposerDraft, environmentId: EnvironmentId): ComposerDraft => {
  const { imageBatch } = draft
  const images = imageBatch?.images.filter(({ ofCase }) => ofCase?.environmentId !== environmentId)
  return imageBatch === undefined || images?.length === imageBatch.images.length
    ? draft
    : { ...draft, imageBatch: { ...imageBatch, images: images! } }
}

export interface ClearedSettings {
  /** The case too. Files that are still being read have no question then, and are not kept. */
  readonly clearWorkspaceSelection?: boolean
}

/** After its message has gone, with all that was chosen for it. */
export const withoutContent = (
  drafts: ComposerDrafts,
  key: string,
  { clearWorkspaceSelection = false }: ClearedSettings = {}
): ComposerDrafts =>
  drafts[key] === undefined
    ? drafts
    : withSettings(withDraft(drafts, key, { ...drafts[key], text: "", attachments: [] }), key, {
        ...NOTHING_CHOSEN,
        ...(clearWorkspaceSelection && {
          workspaceSelection: undefined,
          project: undefined,
          reading: undefined
        })
      })

/** If another question waits out of sight in this task, it stays with the present case, as the draft `leftKey`. */
const withReplacedLeft = (drafts: ComposerDrafts, key: string, leftKey: string): ComposerDrafts => {
  const { replaced, ...asked } = composerDraftOf(drafts, key)
  if (replaced === undefined) return drafts
  const { attachments = [], by, ...before } = replaced
  const left = withDraft(drafts, key, { ...asked, replaced: { text: "", by } })
  return isHalfWritten(replaced) ? withDraft(left, leftKey, { ...before, attachments }) : left
}

/** Moves a new task to another case. A question that waits out of sight stays with the present one: see above. */
export const retargetedTask = (
  drafts: ComposerDrafts,
  key: string,
  project: ComposerDraftProject,
  leftKey: string
): ComposerDrafts => {
  const { project: before } = composerDraftOf(drafts, key)
  if (before?.environmentId === project.environmentId && before.projectId === project.projectId) return drafts
  const remaining = withReplacedLeft(drafts, key, leftKey)
  const { workspaceSelection: _, ...draft } = composerDraftOf(remaining, key)
  return withDraft(remaining, key, {
    ...draft,
    attachments: retargetComposerDraftAttachments(draft.attachments, project.environmentId),
    project: { ...project, createdAt: before?.createdAt ?? project.createdAt }
  })
}
