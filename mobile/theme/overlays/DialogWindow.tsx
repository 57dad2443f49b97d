import { KeyboardAvoidingView, Modal } from "react-native"
import { joinClasses } from "../joinClasses"
import { DialogCard, type DialogWindowProps } from "./DialogCard"

/** A card over the dimmed screen, for as long as it is mounted. */
export function DialogWindow(props: DialogWindowProps) {
  return (
    <Modal
      transparent
      animationType="fade"
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={props.onBack}
    >
      <KeyboardAvoidingView
        behavior="padding"
        className={joinClasses(
          "flex-1 items-center justify-center bg-backdrop px-8",
          props.isSheet && "justify-end px-0"
        )}
      >
        <DialogCard {...props} />
      </KeyboardAvoidingView>
    </Modal>
  )
}
