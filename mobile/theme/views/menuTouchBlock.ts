import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"

/** A menu that the system draws lets touches through to the app while it opens and closes. */
export const menuTouchBlockedAtom = Atom.make(false).pipe(Atom.keepAlive)

/** Nothing may keep the app from its user for longer than this. */
const MENU_TOUCH_BLOCK_MAX_MS = 60_000
/** How long a system menu takes to leave the screen. */
const MENU_TOUCH_BLOCK_RELEASE_DELAY_MS = 400
/** For as long a second tap may belong to the first. */
const DOUBLE_TAP_MS = 300

let start: ReturnType<typeof setTimeout> | undefined
let release: ReturnType<typeof setTimeout> | undefined

const releaseIn = (delay: number) => {
  clearTimeout(release)
  release = setTimeout(clearMenuTouchBlock, delay)
}

export const blockMenuTouches = (): void => {
  clearTimeout(start)
  start = setTimeout(() => appAtomRegistry.set(menuTouchBlockedAtom, true), 0)
  releaseIn(MENU_TOUCH_BLOCK_MAX_MS)
}

export const releaseMenuTouchBlockSoon = (): void => {
  clearTimeout(start)
  if (appAtomRegistry.get(menuTouchBlockedAtom)) releaseIn(MENU_TOUCH_BLOCK_RELEASE_DELAY_MS)
  else clearTimeout(release)
}

export function clearMenuTouchBlock(): void {
  clearTimeout(start)
  clearTimeout(release)
  if (appAtomRegistry.get(menuTouchBlockedAtom)) appAtomRegistry.set(menuTouchBlockedAtom, false)
}

/** For when a dialog has gone: the second of two hurried taps would fall on what lies below it, and change that. */
export const catchSecondTap = (): void => {
  clearTimeout(start)
  appAtomRegistry.set(menuTouchBlockedAtom, true)
  releaseIn(DOUBLE_TAP_MS)
}
