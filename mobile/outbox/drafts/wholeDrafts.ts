import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { ModelSelection } from "@quarnix/contracts/orchestration/turnInputs"
import type { ComposerDraft } from "./composerDraft"
import { composerDrafts, getComposerDraftSnapshot } from "./composerDrafts"
import { withDraft } from "./draftChanges"
import { setComposerDraftText } from "./draftOperations"

// What else can be done with drafts. It stands apart from what the message fields need, so that they don't load it.

/** Adds the text as it is. A blank or a line break before it is up to the caller. */
export const appendComposerDraftText = (key: string, text: string): void =>
  setComposerDraftText(key, getComposerDraftSnapshot(key).text + text)

/** Resolves once the old draft is on the disk. If that fails it rejects, but the draft is restored as long as the app runs. */
export const restoreComposerDraftSnapshot = (key: string, snapshot: ComposerDraft): Promise<void> =>
  composerDrafts.changeNow((drafts) => withDraft(drafts, key, snapshot))

/** Sets the model for new tasks if neither the task nor its case names one. Null for the computer's own choice. */
export const setStickyComposerModelSelection = async (selection: ModelSelection | null): Promise<void> => {
  // If the disk were read later, the model stored there would replace a choice of null.
  await composerDrafts.ensureLoaded()
  appAtomRegistry.set(composerDrafts.stickyModelSelectionAtom, selection)
  await composerDrafts.changeNow((drafts) => drafts)
}
