import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { stewardComposerKeyboardLayout } from "../look/composerLayout"
import { STEWARD_CONTENT_TOP_GAP, useStewardHeaderBottom } from "./StewardHeader"

const BANNER_GAP = 58
/** Below the header, beside what floats there. */
const BANNER_TOP = 12

interface Floating {
  readonly hasBanner: boolean
  /** The header has a row below its buttons. */
  readonly hasRowBelow: boolean
  readonly composerHeight: number
  /** An answer is being written in the conversation itself, and the composer is gone. */
  readonly answersInline: boolean
}

/** What the header, the banner and the composer, which all float, leave to the steward's pages. */
export const useStewardRoom = ({ answersInline, composerHeight, hasBanner, hasRowBelow }: Floating) => {
  const { bottom } = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const headerBottom = useStewardHeaderBottom(hasRowBelow)
  const { closedBottom, stickyOffset } = stewardComposerKeyboardLayout({ safeAreaBottom: bottom })
  const bottomClearance = Math.max(composerHeight, closedBottom + 50) + 10
  return {
    bannerTop: headerBottom + BANNER_TOP,
    topPadding: headerBottom + (hasBanner ? BANNER_GAP : STEWARD_CONTENT_TOP_GAP),
    bottomClearance,
    chatClearance: answersInline
      ? Math.max(bottom, 16) + keyboardHeight
      : bottomClearance + Math.max(0, keyboardHeight - stickyOffset.opened)
  }
}
