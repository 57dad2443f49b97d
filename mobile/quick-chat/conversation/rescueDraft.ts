import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { scopedThreadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Atom from "effect/reactivity/Atom"
import { environmentThreadShells } from "../../connection/environmentThreadShells"
import { attachmentForComputer } from "../../outbox/attachments/draftAttachment"
import { composerDraftOf, isHalfWritten } from "../../outbox/drafts/composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "../../outbox/drafts/composerDrafts"
import { joinedTexts, withAttachments, withText } from "../../outbox/drafts/draftChanges"
import { questionForPhone } from "../../outbox/drafts/openQuestions"
import { showAlert } from "../../platform/screen/alerts"
import { quickDraftKey } from "./quickDraftKeys"

type Closure = "删除" | "归案"

/** The conversations that computers have deleted or moved into a case since the app was started. */
export const closedByComputersAtom = Atom.make<ReadonlyMap<string, Closure>>(new Map()).pipe(
  Atom.keepAlive,
  Atom.withLabel("quick-chat:closed-by-computers")
)

/** Saves questions of a conversation that is about to be deleted, in the field for new ones. A second call adds nothing. */
export const rescueQuickQuestions = async (questions: ReadonlyArray<string>): Promise<void> => {
  if (questions.length === 0) return
  await composerDrafts.ensureLoaded()
  const key = questionForPhone()
  await composerDrafts.changeNow((drafts) =>
    withText(drafts, key, joinedTexts(composerDraftOf(drafts, key).text, questions.join("\n\n")))
  )
}

/** The conversations that have gone into a case, while what is half written in them has yet to follow. */
const leftBehind = new Set<string>()

export const isQuickDraftLeftBehind = (conversationId: string): boolean => leftBehind.has(conversationId)

/**
 * Moves a half-written question into the case of its conversation. That waits until the computer lists the conversation there:
 * until then it counts as deleted, and its drafts would be deleted too.
 */
export const moveQuickDraftIntoCase = (conversationId: string, thread: ScopedThreadRef): void => {
  const from = quickDraftKey(conversationId)
  const to = scopedThreadKey(thread.environmentId, thread.threadId)
  leftBehind.add(conversationId)
  const end = appAtomRegistry.subscribe(
    environmentThreadShells.threadShellAtom(thread),
    (shell) => {
      if (shell === null || !leftBehind.delete(conversationId)) return
      composerDrafts.change((drafts) =>
        withAttachments(drafts, from, (picked) => picked.map(attachmentForComputer))
      )
      composerDrafts.move(from, to)
      queueMicrotask(() => end())
    },
    { immediate: true }
  )
}

/**
 * Moves a half-written question to the field for new conversations, because a computer has deleted its conversation or moved it
 * into a case. The conversation's last questions may be in that field already.
 */
export const rescueQuickDraft = async (
  conversationId: string,
  closure: Closure,
  hasQuestions = false
): Promise<void> => {
  await composerDrafts.ensureLoaded()
  const key = quickDraftKey(conversationId)
  const hasDraft = isHalfWritten(getComposerDraftSnapshot(key))
  if (hasDraft) composerDrafts.move(key, questionForPhone())
  appAtomRegistry.update(closedByComputersAtom, (closed) => new Map(closed).set(conversationId, closure))
  if (hasDraft) await composerDrafts.flush()
  const kept = [hasQuestions && "电脑还没收到的提问", hasDraft && "还没发出的内容"].filter(Boolean)
  if (kept.length > 0) showAlert(`这段对话已在电脑上${closure}`, `${kept.join("和")}留在「新对话」里。`)
}
