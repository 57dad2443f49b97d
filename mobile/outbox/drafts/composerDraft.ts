import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import {
  ModelSelection,
  ProviderInteractionMode,
  RuntimeMode
} from "@quarnix/contracts/orchestration/turnInputs"
import { entryOf } from "@quarnix/shared/entryOf"
import * as Schema from "effect/Schema"
import { KeptBatch } from "../../tools/images/keptBatch"
import { type DraftComposerAttachment, DraftComposerAttachmentSchema } from "../attachments/draftAttachment"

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

/** What is chosen for the next turn, beside its text and its files. */
const choices = {
  modelSelection: Schema.optionalKey(ModelSelection),
  runtimeMode: Schema.optionalKey(RuntimeMode),
  interactionMode: Schema.optionalKey(ProviderInteractionMode),
  workspaceSelection: Schema.optionalKey(ComposerWorkspaceSelection),
  project: Schema.optionalKey(ComposerDraftProject)
}

/**
 * What stands in one message field, and is chosen for the next turn. Drafts are never changed in place: a value that is
 * still the same object has not been touched.
 */
export const ComposerDraft = Schema.Struct({
  text: Schema.String,
  attachments: Schema.Array(DraftComposerAttachmentSchema),
  ...choices,
  /** Of the answer to an agent's question: what was ticked. */
  selectedOptionValues: Schema.optionalKey(Schema.Array(Schema.String)),
  /** Of the answer to an agent's question: whether it went to the computer, as far as the phone knows. */
  submission: Schema.optionalKey(Schema.Literals(["sent", "refused"])),
  /** Of images that become a PDF: their order and layout. */
  imageBatch: Schema.optionalKey(KeptBatch),
  /**
   * What stood in the field until another screen wrote the beginning of a question there, which is `by`. That is empty if a
   * whole question of the lawyer's came there from elsewhere.
   */
  replaced: Schema.optionalKey(
    Schema.Struct({
      text: Schema.String,
      /** Earlier versions left them in the field. */
      attachments: Schema.optionalKey(Schema.Array(DraftComposerAttachmentSchema)),
      ...choices,
      by: Schema.String
    })
  )
})

interface AwaitsFiles {
  /**
   * Names files that were chosen for the question and are still being read. They follow the question, which takes the names
   * along wherever it moves. Never on the disk: a new start reads none of them.
   */
  readonly reading?: ReadonlyArray<string> | undefined
}
export type ComposerDraft = typeof ComposerDraft.Type & AwaitsFiles & { readonly replaced?: AwaitsFiles }

/** By the key of the field that each belongs to. */
export type ComposerDrafts = Readonly<Record<string, ComposerDraft>>

export const EMPTY_DRAFT: ComposerDraft = { text: "", attachments: [] }

/** All that the draft holds, also what is out of sight for as long as another question is written there. */
export const attachmentsOfDraft = ({
  attachments,
  replaced
}: ComposerDraft): ReadonlyArray<DraftComposerAttachment> =>
  replaced?.attachments === undefined ? attachments : [...attachments, ...replaced.attachments]

export const composerDraftOf = (drafts: ComposerDrafts, key: string): ComposerDraft =>
  entryOf(drafts, key) ?? EMPTY_DRAFT

/** Whether something was begun in the field and not sent yet. A file that is still being read for it counts, too. */
export const isHalfWritten = ({
  attachments = [],
  reading,
  text
}: Pick<ComposerDraft, "reading" | "text"> & Partial<Pick<ComposerDraft, "attachments">>): boolean =>
  text.trim() !== "" || attachments.length > 0 || reading !== undefined

/** Whether the draft need not be on the disk. A task that was only opened has a case and no more, and ends with the app. */
export const isComposerDraftEmpty = ({
  attachments,
  project: _project,
  submission: _submission,
  text,
  ...chosen
}: ComposerDraft): boolean =>
  text === "" && attachments.length === 0 && Object.values(chosen).every((each) => each === undefined)

/** Whether the draft need not even be remembered while the app runs. */
export const isComposerDraftForgettable = (draft: ComposerDraft): boolean =>
  isComposerDraftEmpty(draft) && draft.project === undefined

/** Whether the draft is unchanged. Objects are compared by identity: one that was replaced counts as a change. */
export const sameComposerDraftState = (a: ComposerDraft, b: ComposerDraft): boolean =>
  a.text === b.text &&
  a.runtimeMode === b.runtimeMode &&
  a.interactionMode === b.interactionMode &&
  a.attachments === b.attachments &&
  a.reading === b.reading &&
  a.modelSelection === b.modelSelection &&
  a.workspaceSelection === b.workspaceSelection
