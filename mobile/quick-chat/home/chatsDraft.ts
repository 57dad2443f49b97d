import * as Atom from "effect/reactivity/Atom"
import type { ComposerModeKey } from "./composerModes"

// What stands in the composer of the conversations tab, which is built anew when the window changes its form.

export const chatsQuickDraftAtom = Atom.make("").pipe(
  Atom.keepAlive,
  Atom.withLabel("quick-chat:chats-draft")
)

export const chatsComposerModeAtom = Atom.make<ComposerModeKey | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("quick-chat:chats-mode")
)
