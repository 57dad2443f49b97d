import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ScopedProjectRef } from "@quarnix/contracts/environment/environmentDescriptor"
import { EnvironmentId, ProjectId } from "@quarnix/contracts/identifiers"
import * as Atom from "effect/reactivity/Atom"
import {
  computerPreferences,
  type HomeConversationTarget
} from "../../connection/computers/computerPreferences"
import { WORKBENCH_PROJECT_ID } from "../../connection/workbenchProject"
import { choose } from "../../persistence/preferences/preferencesState"
import { showTopToast } from "../../theme/overlays/topToast"
import { scheduleUnusedComposerAttachmentCleanup } from "../attachments/unusedAttachments"
import { type ComposerDraft, isHalfWritten } from "./composerDraft"
import { composerDrafts, composerDraftsAtom, getComposerDraftSnapshot } from "./composerDrafts"
import { withDraft } from "./draftChanges"
import { freshNewTaskDraftKey, isUnsentTaskDraftKey } from "./draftKeys"
import { clearComposerDraft } from "./draftOperations"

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

/** The question that the lawyer has begun last for this place and not asked yet. */
export const halfWrittenFor = (place: QuestionPlace, besides?: string): string | null =>
  Object.entries(appAtomRegistry.get(composerDraftsAtom)).findLast(
    ([key, draft]) =>
      key !== besides && isUnsentTaskDraftKey(key) && isAskedIn(draft, place) && isHalfWritten(draft)
  )?.[0] ?? null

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

/** The key of the question in the tab of conversations. Null until the tab has been opened. */
export const tabQuestionAtom = Atom.make<string | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:tab-question")
)

/**
 * To be called when the screen of a question closes. What is half-written for a case is listed among the tasks not yet sent. No
 * list has what is half-written for the phone: it is put below what is half-written for the phone elsewhere, such as in the tab.
 */
export const leaveQuestion = (key: string): void => {
  // It was only shown there, too.
  if (key === appAtomRegistry.get(tabQuestionAtom)) return
  const draft = getComposerDraftSnapshot(key)
  if (!isHalfWritten(draft)) return scheduleUnusedComposerAttachmentCleanup(clearComposerDraft(key))
  const other = draft.project === undefined ? halfWrittenFor(null, key) : null
  if (other === null) return
  composerDrafts.move(key, other)
  showTopToast("没发出的问题接在原来没写完的内容后面", 4000)
}

/** The question for what was written to the phone and has lost its conversation: that of the tab, if it is for the phone. */
export const questionForPhone = (): string => {
  const inTab = appAtomRegistry.get(tabQuestionAtom)
  return inTab !== null && isAskedIn(getComposerDraftSnapshot(inTab), null) ? inTab : questionIn(null)
}

/** Shows this question in the tab, in place of the one there. */
export const showInTab = (key: string): void => {
  const before = appAtomRegistry.get(tabQuestionAtom)
  appAtomRegistry.set(tabQuestionAtom, key)
  if (before !== null && before !== key) leaveQuestion(before)
}

/** The next question in the tab goes there. */
export const askNextIn = (target: HomeConversationTarget): void => {
  choose(computerPreferences, { homeConversationTarget: target })
  // If the tab was not opened yet, it will begin there.
  if (appAtomRegistry.get(tabQuestionAtom) !== null) showInTab(questionIn(placeOf(target)))
}
