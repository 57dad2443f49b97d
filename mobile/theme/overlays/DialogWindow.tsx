import type { ReactNode } from "react"
import { KeyboardAvoidingView, Modal, View } from "react-native"
import { joinClasses } from "../joinClasses"

export interface DialogWindowProps {
  /** The back button, or Escape. A touch beside the card does nothing. */
  readonly onBack: () => void
  readonly className?: string | undefined
  readonly children: ReactNode
}

/** A card over the dimmed screen, for as long as it is mounted. */
export function DialogWindow({ onBack, className, children }: DialogWindowProps) {
  return (
    <Modal
      transparent
      animationType="fade"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onBack}
    >
      <KeyboardAvoidingView
        behavior="padding"
        className="flex-1 items-center justify-center bg-backdrop px-8"
      >
        <View
          accessibilityViewIsModal
          className={joinClasses("w-full max-w-[420px] rounded-[24px] bg-card pt-5 pb-4", className)}
        >
          {children}
        </View>
      </KeyboardAvoidingView>
    </Modal>
  )
}
