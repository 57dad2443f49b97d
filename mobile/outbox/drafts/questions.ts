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

const halfWritten = (place: QuestionPlace): ReadonlyArray<string> =>
  Object.entries(appAtomRegistry.get(composerDraftsAtom)).flatMap(([key, draft]) =>
    isUnsentTaskDraftKey(key) && isAskedIn(draft, place) && isHalfWritten(draft) ? [key] : []
  )

/** The question that the lawyer has begun last for this place and not asked yet. */
export const halfWrittenFor = (place: QuestionPlace): string | null => halfWritten(place).at(-1) ?? null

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
 * How many fields show each question, also on screens below others. It may be two: a notification has led from the question to the
 * page of its case, and the lawyer goes on with it from there.
 */
const fields = new Map<string, number>()

export const isOpen = (key: string): boolean => fields.has(key)

/** The key of the question in the tab of conversations. Null until the tab has been opened. */
export const tabQuestionAtom = Atom.make<string | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:tab-question")
)

const tabQuestionForPhone = (): string | null => {
  const key = appAtomRegistry.get(tabQuestionAtom)
  return key !== null && isAskedIn(getComposerDraftSnapshot(key), null) ? key : null
}

/** What is half-written for a case is listed among the tasks not yet sent. No list has what is left half-written for the phone. */
const leftForPhone = () => halfWritten(null).filter((key) => !isOpen(key))

/** Puts all that together, below what is half-written for the phone in the tab. */
const gatherForPhone = (): void => {
  const inTab = halfWritten(null).filter((key) => key === tabQuestionForPhone())
  const [first, ...others] = [...inTab, ...leftForPhone()]
  if (first === undefined || others.length === 0) return
  for (const key of others) composerDrafts.move(key, first)
  showTopToast("没发出的问题接在原来没写完的内容后面", 4000)
}

/** To be called by a field that shows a question. It calls the result when it closes, or shows another question. */
export const openQuestion = (key: string): (() => void) => {
  fields.set(key, (fields.get(key) ?? 0) + 1)
  return () => {
    const others = fields.get(key)! - 1
    if (others > 0) return void fields.set(key, others)
    fields.delete(key)
    const draft = getComposerDraftSnapshot(key)
    if (!isHalfWritten(draft)) scheduleUnusedComposerAttachmentCleanup(clearComposerDraft(key))
    else gatherForPhone()
  }
}

let leaveTabQuestion = (): void => undefined

/** Shows this question in the tab, in place of the one there. */
export const showInTab = (key: string): void => {
  const leave = leaveTabQuestion
  leaveTabQuestion = openQuestion(key)
  appAtomRegistry.set(tabQuestionAtom, key)
  leave()
  // If the app ended while several questions for the phone were open, they are all left.
  gatherForPhone()
}

/**
 * To be called when a question was asked. The next one in the tab is another: a screen below may still show the draft of this one,
 * and would go with the tab to another client.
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

/** The question for what was written to the phone and has lost its conversation. The lawyer finds it in the tab. */
export const questionForPhone = (): string =>
  tabQuestionForPhone() ?? leftForPhone().at(-1) ?? beginQuestionIn(null)
