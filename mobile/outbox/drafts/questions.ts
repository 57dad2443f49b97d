import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import type { HomeConversationTarget } from "../../connection/computers/computerPreferences"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { type ComposerDraft, isHalfWritten } from "./composerDraft"
import { composerDrafts, composerDraftsAtom } from "./composerDrafts"
import { withDraft } from "./draftChanges"
import { freshNewTaskDraftKey, isUnsentTaskDraftKey } from "./draftKeys"

// A question that was not asked yet is a draft. The draft has all that belongs to the question, and also says where it goes.

/** The case in which a question is asked. What a computer keeps outside of cases counts as one. Null for the phone itself. */
export type QuestionPlace = ScopedProjectRef | null

export const placeOf = (target: HomeConversationTarget): QuestionPlace =>
  target.kind === "quick"
    ? null
    : {
        environmentId: EnvironmentId.make(target.environmentId),
        projectId: ProjectId.make(target.projectId ?? WORKBENCH_PROJECT_ID)
      }

export const targetOf = (place: QuestionPlace): HomeConversationTarget =>
  place === null
    ? { kind: "quick" }
    : { kind: "computer", environmentId: place.environmentId, projectId: place.projectId }

export const isAskedIn = ({ project }: ComposerDraft, place: QuestionPlace): boolean =>
  project?.environmentId === place?.environmentId && project?.projectId === place?.projectId

/** The keys of all questions that the lawyer has half-written for this place. The one that was begun last stands last. */
export const allHalfWritten = (place: QuestionPlace): ReadonlyArray<string> =>
  Object.entries(appAtomRegistry.get(composerDraftsAtom)).flatMap(([key, draft]) =>
    isUnsentTaskDraftKey(key) && isAskedIn(draft, place) && isHalfWritten(draft) ? [key] : []
  )

export const halfWrittenFor = (place: QuestionPlace): string | null => allHalfWritten(place).at(-1) ?? null

/** Begins a question, and answers with its key. `begunWith` is what the screen writes that begins it. */
export const beginQuestionIn = (place: QuestionPlace, begunWith = ""): string => {
  const now = new Date()
  const key = freshNewTaskDraftKey(now.getTime(), Math.random())
  composerDrafts.change((drafts) =>
    withDraft(drafts, key, {
      text: begunWith,
      attachments: [],
      ...(begunWith !== "" && { begunWith }),
      ...(place && { project: { ...place, createdAt: now.toISOString() } })
    })
  )
  return key
}

/** Goes on with what is half-written for this place, or begins a question there. */
export const questionIn = (place: QuestionPlace): string => halfWrittenFor(place) ?? beginQuestionIn(place)
