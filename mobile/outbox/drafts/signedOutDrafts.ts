import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import type { EnvironmentId } from "@quarnix/contracts/identifiers"
import { flattenQueuedThreadMessages, type QueuedThreadMessage } from "../queue/queuedThreadMessage"
import { queuedMessagesAtom, threadOutbox } from "../queue/threadOutbox"
import { type ComposerDraft, type ComposerDrafts, composerDraftOf } from "./composerDraft"
import { composerDrafts, composerDraftsAtom } from "./composerDrafts"
import { joinedTexts } from "./draftChanges"
import { composerDraftEnvironmentId } from "./draftKeys"
import type { SetAsideDrafts } from "./draftsDocument"

// A phone may serve several lawyers. What one of them has typed and not sent waits for her, out of reach of the others.

const NOTHING: SetAsideDrafts = { drafts: {}, queuedMessages: [] }

/** Of two with one id the later counts, in the place of the earlier. */
const joined = (a: ReadonlyArray<QueuedThreadMessage>, b: ReadonlyArray<QueuedThreadMessage>) => [
  ...new Map([...a, ...b].map((message) => [message.messageId, message])).values()
]

/** Puts away what belongs to these computers. The queue itself is emptied when they are removed. */
export const archiveCloudComposerDrafts = async (
  accountId: string,
  environmentIds: ReadonlySet<EnvironmentId>
): Promise<void> => {
  await composerDrafts.ensureLoaded()
  if (!(await threadOutbox.load())) throw new Error("无法保留排队消息。")
  await threadOutbox.flush()
  const queued = flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom))
  const drafts = Object.entries(appAtomRegistry.get(composerDraftsAtom))
  const isTheirs = ([key, draft]: readonly [string, ComposerDraft]) => {
    const environmentId = composerDraftEnvironmentId(key, queued, draft)
    return environmentId !== null && environmentIds.has(environmentId)
  }
  appAtomRegistry.update(composerDrafts.signedOutAtom, (all) => {
    const before = all[accountId] ?? NOTHING
    return {
      ...all,
      [accountId]: {
        drafts: { ...before.drafts, ...Object.fromEntries(drafts.filter(isTheirs)) },
        queuedMessages: joined(
          before.queuedMessages,
          queued.filter(({ environmentId }) => environmentIds.has(environmentId))
        )
      }
    }
  })
  appAtomRegistry.set(composerDraftsAtom, Object.fromEntries(drafts.filter((entry) => !isTheirs(entry))))
  composerDrafts.writeSoon()
  await composerDrafts.flush()
}

const withDraftBack = (drafts: ComposerDrafts, key: string, back: ComposerDraft): ComposerDrafts => {
  const held = composerDraftOf(drafts, key)
  const known = new Set(held.attachments.map(({ id }) => id))
  return {
    ...drafts,
    [key]: {
      ...back,
      ...held,
      text: joinedTexts(held.text, back.text),
      attachments: [...held.attachments, ...back.attachments.filter(({ id }) => !known.has(id))]
    }
  }
}

/** Gives an account back what was put away for it. */
export const restoreCloudComposerDrafts = async (accountId: string): Promise<void> => {
  await composerDrafts.ensureLoaded()
  const setAside = appAtomRegistry.get(composerDrafts.signedOutAtom)[accountId]
  if (setAside === undefined) return
  if (!(await threadOutbox.load())) throw new Error("无法恢复排队消息。")
  for (const message of setAside.queuedMessages) {
    const queued = flattenQueuedThreadMessages(appAtomRegistry.get(queuedMessagesAtom))
    if (!queued.some(({ messageId }) => messageId === message.messageId)) await threadOutbox.enqueue(message)
  }
  appAtomRegistry.update(composerDraftsAtom, (drafts) =>
    Object.entries(setAside.drafts).reduce((all, [key, draft]) => withDraftBack(all, key, draft), drafts)
  )
  appAtomRegistry.update(composerDrafts.signedOutAtom, ({ [accountId]: _, ...others }) => others)
  composerDrafts.writeSoon()
  await composerDrafts.flush()
}
