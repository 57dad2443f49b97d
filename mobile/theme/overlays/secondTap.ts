import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"

/** A second tap within this time is taken for part of a double tap. */
const DOUBLE_TAP_MS = 300

export const isCatchingTapsAtom = Atom.make(false).pipe(Atom.keepAlive)

let end: ReturnType<typeof setTimeout> | undefined

/**
 * Call this when a dialog closes or a button changes its meaning: the second tap of a double tap would otherwise press
 * whatever is in that place now.
 */
export const catchSecondTap = (): void => {
  clearTimeout(end)
  appAtomRegistry.set(isCatchingTapsAtom, true)
  end = setTimeout(() => appAtomRegistry.set(isCatchingTapsAtom, false), DOUBLE_TAP_MS)
}
