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
import { type ComposerDraft, isBlank, isHalfWritten } from "./composerDraft"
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

/** The key of the question in the tab of conversations. Null until the tab has been opened. */
export const tabQuestionAtom = Atom.make<string | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:tab-question")
)

/**
 * How many screens of their own show each question, also below others. A question is open on two of them after a notification has
 * led from it to the page of the same case, and the lawyer has gone on with it from there.
 */
const screens = new Map<string, number>()

/** The question that the lawyer has begun last for this place and not asked yet. `isWanted` can leave out some. */
export const halfWrittenFor = (
  place: QuestionPlace,
  isWanted: (key: string) => boolean = () => true
): string | null =>
  Object.entries(appAtomRegistry.get(composerDraftsAtom)).findLast(
    ([key, draft]) =>
      isUnsentTaskDraftKey(key) && isAskedIn(draft, place) && isHalfWritten(draft) && isWanted(key)
  )?.[0] ?? null

const isOnNoScreen = (key: string): boolean => !screens.has(key)

/** Whether the lawyer does not find the question where she has left it: neither in the tab nor on a screen of its own. */
export const isLeft = (key: string): boolean =>
  isOnNoScreen(key) && key !== appAtomRegistry.get(tabQuestionAtom)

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

/**
 * What is half-written for a case is listed among the tasks not yet sent. No list has what is half-written for the phone: it is put
 * below what is half-written for the phone elsewhere, such as in the tab, but not where the lawyer is still writing it.
 */
const leaveQuestion = (key: string): void => {
  if (!isLeft(key)) return
  const draft = getComposerDraftSnapshot(key)
  if (!isHalfWritten(draft)) return scheduleUnusedComposerAttachmentCleanup(clearComposerDraft(key))
  const isOther = (other: string) => other !== key && isOnNoScreen(other)
  const other = draft.project === undefined ? halfWrittenFor(null, isOther) : null
  if (other === null) return
  composerDrafts.move(key, other)
  showTopToast("没发出的问题接在原来没写完的内容后面", 4000)
}

/** To be called by a screen that shows a question. It calls the result when it closes, or shows another question. */
export const openQuestion = (key: string): (() => void) => {
  screens.set(key, (screens.get(key) ?? 0) + 1)
  return () => {
    const others = screens.get(key)! - 1
    if (others > 0) screens.set(key, others)
    else screens.delete(key)
    leaveQuestion(key)
  }
}

/**
 * The question for what was written to the phone and has lost its conversation: that of the tab, if it is for the phone. It is none
 * that the lawyer is writing on a screen of its own.
 */
export const questionForPhone = (): string => {
  const inTab = appAtomRegistry.get(tabQuestionAtom)
  if (inTab !== null && isAskedIn(getComposerDraftSnapshot(inTab), null)) return inTab
  return halfWrittenFor(null, isOnNoScreen) ?? beginQuestionIn(null)
}

/** Shows this question in the tab, in place of the one there. */
export const showInTab = (key: string): void => {
  const before = appAtomRegistry.get(tabQuestionAtom)
  appAtomRegistry.set(tabQuestionAtom, key)
  if (before !== null && before !== key) leaveQuestion(before)
}

/**
 * To be called when a question was asked. The next one in the tab has a draft of its own: a screen below may still show that of the
 * question, and would change to another client with the tab.
 */
export const endQuestion = (key: string): void => {
  const draft = getComposerDraftSnapshot(key)
  // The lawyer may be writing the next one already.
  if (key === appAtomRegistry.get(tabQuestionAtom) && isBlank(draft))
    showInTab(beginQuestionIn(draft.project ?? null))
}

/** The next question in the tab goes there. */
export const askNextIn = (target: HomeConversationTarget): void => {
  choose(computerPreferences, { homeConversationTarget: target })
  // If the tab was not opened yet, it will begin there.
  if (appAtomRegistry.get(tabQuestionAtom) !== null) showInTab(questionIn(placeOf(target)))
}
