import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import {
  computerPreferences,
  type HomeConversationTarget
} from "../../connection/computers/computerPreferences"
import { choose } from "../../persistence/preferences/preferencesState"
import { showTopToast } from "../../theme/overlays/topToast"
import { scheduleUnusedComposerAttachmentCleanup } from "../attachments/unusedAttachments"
import { isBlank, isHalfWritten } from "./composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "./composerDrafts"
import { isUnsentTaskDraftKey } from "./draftKeys"
import { clearComposerDraft } from "./draftOperations"
import { allHalfWritten, beginQuestionIn, isAskedIn, placeOf, questionIn } from "./questions"

// Which questions stand in a field, and what becomes of one that the lawyer leaves.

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

/** What is left half-written for a case is listed among the tasks not yet sent. No list has what is left for the phone. */
const leftForPhone = () => allHalfWritten(null).filter((key) => !isOpen(key))

/** Puts all that together, below what is half-written for the phone in the tab. */
const gatherForPhone = (): void => {
  const inTab = allHalfWritten(null).filter((key) => key === tabQuestionForPhone())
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

/** The next question in the tab goes there. */
export const askNextIn = (target: HomeConversationTarget): void => {
  choose(computerPreferences, { homeConversationTarget: target })
  // If the tab was not opened yet, it will begin there.
  if (appAtomRegistry.get(tabQuestionAtom) !== null) showInTab(questionIn(placeOf(target)))
}

/**
 * To be called when a question was asked. The next one in the tab may be about another client, and must not come onto a screen that
 * shows the same draft.
 */
export const endQuestion = (key: string): void => {
  if (key !== appAtomRegistry.get(tabQuestionAtom) || fields.get(key) === 1) return
  const draft = getComposerDraftSnapshot(key)
  // The lawyer may be writing the next one already.
  if (isBlank(draft)) showInTab(beginQuestionIn(draft.project ?? null))
}

/**
 * For what has come back into the field that it was sent from. If no field shows it, and that of the tab is empty and for the same
 * place, the question stands there at once.
 */
export const showInEmptyTab = (key: string): void => {
  const inTab = appAtomRegistry.get(tabQuestionAtom)
  if (inTab === null || !isUnsentTaskDraftKey(key) || isOpen(key)) return
  const draft = getComposerDraftSnapshot(inTab)
  if (isBlank(draft) && isAskedIn(draft, getComposerDraftSnapshot(key).project ?? null)) showInTab(key)
}

/** The question for what was written to the phone and has lost its conversation. The lawyer finds it in the tab. */
export const questionForPhone = (): string =>
  tabQuestionForPhone() ?? leftForPhone().at(-1) ?? beginQuestionIn(null)
