import * as Atom from "effect/reactivity/Atom"
import type { ComposerModeKey } from "./composerModes"

/** The scene that was chosen for the next question. It is still chosen when the window has changed its form. */
export const composerModeAtom = Atom.make<ComposerModeKey | null>(null).pipe(
  Atom.keepAlive,
  Atom.withLabel("quick-chat:composer-mode")
)
