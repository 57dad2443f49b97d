import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"

/** For as long a second tap may belong to the first. */
const DOUBLE_TAP_MS = 300

export const isCatchingTapsAtom = Atom.make(false).pipe(Atom.keepAlive)

let end: ReturnType<typeof setTimeout> | undefined

/**
 * For when a dialog has gone, or a button does something else from now on: the second of two hurried taps would fall on
 * what is there then, and change that.
 */
export const catchSecondTap = (): void => {
  clearTimeout(end)
  appAtomRegistry.set(isCatchingTapsAtom, true)
  end = setTimeout(() => appAtomRegistry.set(isCatchingTapsAtom, false), DOUBLE_TAP_MS)
}
