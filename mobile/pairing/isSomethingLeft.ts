import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { ownNotesAtom } from "../capture/notes/queuedNotes"
import { offlineCommandsAtom } from "../mailbox/commands/offlineCommands"
import { composerDraftsAtom } from "../outbox/drafts/composerDrafts"
import { flattenQueuedThreadMessages } from "../outbox/queue/queuedThreadMessage"
import { queuedMessagesAtom } from "../outbox/queue/threadOutboxManager"

/**
 * Whether something of the user's is only on this phone, which she may be about to give away. Words that are half-written do
 * not count: there are some nearly always.
 */
export const isSomethingLeft = (): boolean =>
  flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom)).length > 0 ||
  appAtomRegistry.get(ownNotesAtom).length > 0 ||
  appAtomRegistry.get(offlineCommandsAtom).some(({ state }) => state === "waiting") ||
  Object.values(appAtomRegistry.get(composerDraftsAtom)).some(({ attachments }) => attachments.length > 0)
