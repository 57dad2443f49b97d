import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import {
  ModelSelection,
  ProviderInteractionMode,
  RuntimeMode
} from "@quarnix/contracts/orchestration/turnInputs"
import { entryOf } from "@quarnix/shared/entryOf"
import * as Schema from "effect/Schema"
import { DraftComposerAttachmentSchema } from "../attachments/draftAttachment"
import { KeptBatch } from "./keptBatch"

/** Where a new task is to run. */
const ComposerWorkspaceSelection = Schema.Struct({
  mode: Schema.Literals(["local", "worktree"]),
  branch: Schema.NullOr(Schema.String),
  worktreePath: Schema.NullOr(Schema.String),
  startFromOrigin: Schema.optionalKey(Schema.Boolean)
})
type ComposerWorkspaceSelection = typeof ComposerWorkspaceSelection.Type

/** The case that a new task belongs to. */
export const ComposerDraftProject = Schema.Struct({
  environmentId: EnvironmentId,
  projectId: ProjectId,
  /** Orders the drafts of one case. */
  createdAt: Schema.String
})
export type ComposerDraftProject = typeof ComposerDraftProject.Type

/**
 * What stands in one message field, and is chosen for the next turn. Drafts are never changed in place: a value that is
 * still the same object has not been touched.
 */
export const ComposerDraft = Schema.Struct({
  text: Schema.String,
  attachments: Schema.Array(DraftComposerAttachmentSchema),
  modelSelection: Schema.optionalKey(ModelSelection),
  runtimeMode: Schema.optionalKey(RuntimeMode),
  interactionMode: Schema.optionalKey(ProviderInteractionMode),
  workspaceSelection: Schema.optionalKey(ComposerWorkspaceSelection),
  project: Schema.optionalKey(ComposerDraftProject),
  /** What was ticked in the answer to an agent's question. */
  selectedOptionValues: Schema.optionalKey(Schema.Array(Schema.String)),
  /** Whether the answer to an agent's question went to the computer, as far as the phone knows. */
  submission: Schema.optionalKey(Schema.Literals(["sent", "refused"])),
  /** The order and layout of images that become a PDF. */
  imageBatch: Schema.optionalKey(KeptBatch)
})

/** The part of a draft that is never written to the disk. */
interface UntilAppEnds {
  /** Names files that were chosen for the question and are still being read. They follow it into another draft. */
  readonly reading?: ReadonlyArray<string> | undefined
  /** What a screen wrote to begin the question, such as "关于《借条》，". If the lawyer changes nothing, the draft is deleted. */
  readonly begunWith?: string | undefined
}
export type ComposerDraft = typeof ComposerDraft.Type & UntilAppEnds

/** All drafts, by the key of the field that each belongs to. */
export type ComposerDrafts = Readonly<Record<string, ComposerDraft>>

export const EMPTY_DRAFT: ComposerDraft = { text: "", attachments: [] }

export const composerDraftOf = (drafts: ComposerDrafts, key: string): ComposerDraft =>
  entryOf(drafts, key) ?? EMPTY_DRAFT

/** Whether nothing stands in the field. A file that is still being read for it counts as there. */
export const isBlank = ({ attachments, reading, text }: ComposerDraft): boolean =>
  text.trim() === "" && attachments.length === 0 && reading === undefined

/** Whether the lawyer has begun something in the field and not sent it yet. */
export const isHalfWritten = (draft: ComposerDraft): boolean =>
  !isBlank(draft.text === draft.begunWith ? { ...draft, text: "" } : draft)

/** Whether the draft need not be on the disk. A question that was only opened has a case and no more, and ends with the app. */
export const isComposerDraftEmpty = ({
  attachments,
  begunWith = "",
  project: _project,
  submission: _submission,
  text,
  ...chosen
}: ComposerDraft): boolean =>
  ["", begunWith].includes(text) &&
  attachments.length === 0 &&
  Object.values(chosen).every((each) => each === undefined)

/** Whether the draft is unchanged. Objects are compared by identity: one that was replaced counts as a change. */
export const sameComposerDraftState = (a: ComposerDraft, b: ComposerDraft): boolean =>
  a.text === b.text &&
  a.runtimeMode === b.runtimeMode &&
  a.interactionMode === b.interactionMode &&
  a.attachments === b.attachments &&
  a.reading === b.reading &&
  a.modelSelection === b.modelSelection &&
  a.workspaceSelection === b.workspaceSelection
