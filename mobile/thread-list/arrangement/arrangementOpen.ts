import * as Atom from "effect/reactivity/Atom"

/** Whether the sheet is shown on which conversations are dragged into order. */
export const threadArrangementOpenAtom = Atom.make(false).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:thread-arrangement-open")
)
