import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { threadKey } from "@quarnix/client-runtime/state/scopedKeys"
import type { ScopedThreadRef } from "@quarnix/contracts/environment/environmentDescriptor"
import * as Atom from "effect/reactivity/Atom"
import { EMPTY_MESSAGE_DRAFT, type MessageDraft } from "./messageDraft"

const drafts = Atom.family((key: string) =>
  Atom.make<MessageDraft>(EMPTY_MESSAGE_DRAFT).pipe(
    Atom.keepAlive,
    Atom.withLabel(`mobile:thread-message-draft:${key}`)
  )
)

/** What was typed in a thread is still there when the user comes back to it, as long as the app runs. */
export const threadMessageDraftAtom = (ref: ScopedThreadRef) => drafts(threadKey(ref))

export const changeThreadMessageDraft = (
  ref: ScopedThreadRef,
  change: (draft: MessageDraft) => MessageDraft
): void => appAtomRegistry.update(threadMessageDraftAtom(ref), change)
