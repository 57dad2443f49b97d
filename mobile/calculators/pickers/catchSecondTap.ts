import { appAtomRegistry } from "@quarnix/client-runtime/state/appAtomRegistry"
import { clearMenuTouchBlock, menuTouchBlockedAtom } from "../../theme/views/menuTouchBlock"

/** For as long a second tap may belong to the first. */
const DOUBLE_TAP_MS = 300

/** Closes a picker. The second of two hurried taps would fall on what lies below it, and change that. */
export const catchSecondTap = (close: () => void) => (): void => {
  close()
  appAtomRegistry.set(menuTouchBlockedAtom, true)
  setTimeout(clearMenuTouchBlock, DOUBLE_TAP_MS)
}
