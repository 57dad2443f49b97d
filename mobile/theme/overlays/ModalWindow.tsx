import type { ReactNode } from "react"
import { Modal } from "react-native"
import { GestureRoot } from "../../platform/screen/gestureRoot"
import { AboveKeyboard } from "../../platform/screen/keyboardAwareScroll"
import { joinClasses } from "../joinClasses"
import { useIsSeen } from "../navigation/useIsSeen"
import { useWayBackInside, WayBackContext } from "../navigation/wayBack"
import { Backdrop } from "./Backdrop"
import { useCoversScreens } from "./coveredScreens"

export interface ModalWindowProps {
  /** Called for the back button, and for Escape. */
  readonly onBack: () => void
  /** What screen readers call the area around the content, which then closes the window. Without it, that area does nothing. */
  readonly backdropLabel?: string | undefined
  /** True for a window without a fade, so that what opens next need not wait for it. */
  readonly isInstant?: boolean | undefined
  readonly className?: string | undefined
  readonly children: ReactNode
}

function ShownWindow({ onBack, backdropLabel, isInstant = false, className, children }: ModalWindowProps) {
  useCoversScreens()
  const { goBack, listen } = useWayBackInside(onBack)
  return (
    <Modal
      transparent
      animationType={isInstant ? "none" : "fade"}
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={goBack}
    >
      <GestureRoot>
        <AboveKeyboard behavior="padding" className={joinClasses("flex-1 bg-backdrop", className)}>
          <WayBackContext value={listen}>{children}</WayBackContext>
          <Backdrop label={backdropLabel} onPress={onBack} />
        </AboveKeyboard>
      </GestureRoot>
    </Modal>
  )
}

/**
 * Covers its screen for as long as it is mounted. Closed while another screen covers that one: the system would take the window
 * away together with the screen, and not bring it back.
 */
export function ModalWindow(props: ModalWindowProps) {
  return useIsSeen() && <ShownWindow {...props} />
}
