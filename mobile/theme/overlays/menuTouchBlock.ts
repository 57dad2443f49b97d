import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import * as Atom from "effect/reactivity/Atom"

/** The longest time for which touches are blocked, in case a menu never reports that it has closed. */
const MENU_TOUCH_BLOCK_MAX_MS = 60_000

/** How long touches stay blocked after a menu of the system has closed: the touch that closes it still arrives below it. */
const MENU_TOUCH_BLOCK_RELEASE_DELAY_MS = 400

/** True while touches are meant for a menu that the system draws, and not for what lies below. */
export const menuTouchBlockedAtom = Atom.make(false).pipe(
  Atom.keepAlive,
  Atom.withLabel("mobile:menu-touch-blocked")
)

let start: ReturnType<typeof setTimeout> | undefined
let release: ReturnType<typeof setTimeout> | undefined

const forgetTimers = () => {
  clearTimeout(start)
  clearTimeout(release)
}

export const clearMenuTouchBlock = (): void => {
  forgetTimers()
  appAtomRegistry.set(menuTouchBlockedAtom, false)
}

/** Blocks touches from a moment later on, so that the touch that opens the menu can end. */
export const blockMenuTouches = (): void => {
  forgetTimers()
  start = setTimeout(() => appAtomRegistry.set(menuTouchBlockedAtom, true))
  release = setTimeout(clearMenuTouchBlock, MENU_TOUCH_BLOCK_MAX_MS)
}

export const releaseMenuTouchBlockSoon = (): void => {
  forgetTimers()
  if (appAtomRegistry.get(menuTouchBlockedAtom))
    release = setTimeout(clearMenuTouchBlock, MENU_TOUCH_BLOCK_RELEASE_DELAY_MS)
}
