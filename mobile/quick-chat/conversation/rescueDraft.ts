import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"
import { composerDraftOf } from "../../outbox/drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { joinedTexts, withText } from "../../outbox/drafts/draftChanges"
import { showAlert } from "../../platform/screen/alerts"
import { QUICK_HOME_DRAFT_KEY, quickDraftKey } from "./quickDraftKeys"

type Closure = "删除" | "归案"

/** What computers have done with conversations since the app was started. */
export const closedByComputersAtom = Atom.make<ReadonlyMap<string, Closure>>(new Map()).pipe(
  Atom.keepAlive,
  Atom.withLabel("quick-chat:closed-by-computers")
)

/** Saves questions of a conversation that is about to be deleted, in the field for new ones. A second call adds nothing. */
export const rescueQuickQuestions = async (questions: ReadonlyArray<string>): Promise<void> => {
  if (questions.length === 0) return
  await composerDrafts.ensureLoaded()
  await composerDrafts.changeNow((drafts) =>
    withText(
      drafts,
      QUICK_HOME_DRAFT_KEY,
      joinedTexts(composerDraftOf(drafts, QUICK_HOME_DRAFT_KEY).text, questions.join("\n\n"))
    )
  )
}

/**
 * No way leads any more into a conversation that a computer has deleted or filed in a case. What was half written there goes
 * into the field for new ones, where its last questions may be by now.
 */
export const rescueQuickDraft = async (
  conversationId: string,
  closure: Closure,
  hasQuestions = false
): Promise<void> => {
  await composerDrafts.ensureLoaded()
  const key = quickDraftKey(conversationId)
  const { attachments, text } = getComposerDraftSnapshot(key)
  const hasDraft = text.trim() !== "" || attachments.length > 0
  if (hasDraft) composerDrafts.move(key, QUICK_HOME_DRAFT_KEY)
  appAtomRegistry.update(closedByComputersAtom, (closed) => new Map(closed).set(conversationId, closure))
  if (hasDraft) await composerDrafts.flush()
  const kept = [hasQuestions && "电脑还没收到的提问", hasDraft && "还没发出的内容"].filter(Boolean)
  if (kept.length > 0) showAlert(`这段对话已在电脑上${closure}`, `${kept.join("和")}留在「新对话」里。`)
}
