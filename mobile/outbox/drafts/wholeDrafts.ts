import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import type { ComposerDraft } from "./composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "./composerDrafts"
import { withDraft } from "./draftChanges"
import { setComposerDraftText } from "./draftOperations"

// What else can be done with drafts. It stands apart from what the message fields need, so that they don't load it.

/** Nothing is put between both: a joint is the caller's. */
export const appendComposerDraftText = (key: string, text: string): void =>
  setComposerDraftText(key, getComposerDraftSnapshot(key).text + text)

/** Resolves once the draft is on the disk as it was. Rejects when it is not, and holds here all the same. */
export const restoreComposerDraftSnapshot = (key: string, snapshot: ComposerDraft): Promise<void> =>
  composerDrafts.changeNow((drafts) => withDraft(drafts, key, snapshot))

/** With which model a new task begins where neither it nor its case names one. Null for the computer's own choice. */
export const setStickyComposerModelSelection = async (selection: ModelSelection | null): Promise<void> => {
  // What is read of the disk later would take the place of none.
  await composerDrafts.ensureLoaded()
  appAtomRegistry.set(composerDrafts.stickyModelSelectionAtom, selection)
  await composerDrafts.changeNow((drafts) => drafts)
}
