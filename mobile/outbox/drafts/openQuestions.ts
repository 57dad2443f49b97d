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

// Which questions stand in a field, and where the lawyer finds the others again.

/** The key of the question in the tab of conversations. Null until the tab has been opened. */
export const tabQuestionAtom = Atom.make<string | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:tab-question")
)

const isInTab = (key: string): boolean => key === appAtomRegistry.get(tabQuestionAtom)

/**
 * How many screens of their own show each question, also below others. It may be two: a notification has led from the question to the
 * page of its case, and the lawyer goes on with it from there.
 */
const screens = new Map<string, number>()

export const isOpen = (key: string): boolean => isInTab(key) || screens.has(key)

const forgetUnwritten = (key: string): void => {
  if (!isOpen(key) && !isHalfWritten(getComposerDraftSnapshot(key)))
    scheduleUnusedComposerAttachmentCleanup(clearComposerDraft(key))
}

/** What is half-written for the phone in the tab, or in no field at all. */
const writtenForPhone = () => allHalfWritten(null).filter((key) => !screens.has(key))

/**
 * Joins all questions of `writtenForPhone` in one: that of the tab, if it is among them. The lawyer would not find the others, because
 * only questions to a computer are listed among the tasks not yet sent.
 */
const gatherForPhone = (): void => {
  const written = writtenForPhone()
  if (written.length < 2) return
  const field = written.find(isInTab) ?? written[0]!
  for (const key of written) if (key !== field) composerDrafts.move(key, field)
  showTopToast("没发出的问题接在原来没写完的内容后面", 4000)
}

/** Shows this question in the tab, in place of the one there. */
export const showInTab = (key: string): void => {
  const before = appAtomRegistry.get(tabQuestionAtom)
  appAtomRegistry.set(tabQuestionAtom, key)
  if (before !== null) forgetUnwritten(before)
  gatherForPhone()
}

/** To be called for a question that the lawyer has left, or that has come back unsent. Perhaps no field shows it, and she must find it. */
export const keepInSight = (key: string): void => {
  const draft = getComposerDraftSnapshot(key)
  if (isOpen(key) || !isUnsentTaskDraftKey(key) || !isHalfWritten(draft)) return
  const inTab = appAtomRegistry.get(tabQuestionAtom)
  const shown = getComposerDraftSnapshot(inTab ?? "")
  if (inTab !== null && isBlank(shown) && isAskedIn(shown, draft.project ?? null)) showInTab(key)
  else gatherForPhone()
}

/** To be called by a screen that shows a question. It calls the result when it closes, or shows another question. */
export const openQuestion = (key: string): (() => void) => {
  screens.set(key, (screens.get(key) ?? 0) + 1)
  return () => {
    const others = screens.get(key)! - 1
    if (others > 0) return void screens.set(key, others)
    screens.delete(key)
    forgetUnwritten(key)
    keepInSight(key)
  }
}

/** Has the next question in the tab go to this target. */
export const askNextIn = (target: HomeConversationTarget): void => {
  choose(computerPreferences, { homeConversationTarget: target })
  // If the tab was not opened yet, it will begin there.
  if (appAtomRegistry.get(tabQuestionAtom) !== null) showInTab(questionIn(placeOf(target)))
}

/** To be called when a question was asked. The tab begins a new draft for the next one: another screen may still show this draft. */
export const endQuestion = (key: string): void => {
  const draft = getComposerDraftSnapshot(key)
  // The lawyer may be writing the next one already.
  if (isInTab(key) && isBlank(draft)) showInTab(beginQuestionIn(draft.project ?? null))
}

/**
 * Gets what the lawyer had written in a conversation with the phone when a computer deleted that conversation, or moved it into a case.
 * The tab shows this question once it asks the phone.
 */
export const questionForPhone = (): string => {
  const inTab = appAtomRegistry.get(tabQuestionAtom)
  if (inTab !== null && isAskedIn(getComposerDraftSnapshot(inTab), null)) return inTab
  return writtenForPhone()[0] ?? beginQuestionIn(null)
}
