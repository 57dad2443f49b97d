import { ModalDialog } from "../../platform/screen/modalDialog.web"
import { joinClasses } from "../joinClasses"
import { DialogCard, type DialogWindowProps } from "./DialogCard"

export function DialogWindow(props: DialogWindowProps) {
  return (
    <ModalDialog
      onBack={props.onBack}
      className={joinClasses(
        "fixed inset-0 m-0 flex h-dvh max-h-none w-full max-w-none items-center justify-center bg-backdrop px-8 transition-opacity duration-150 backdrop:bg-transparent starting:opacity-0",
        props.isSheet && "items-end px-0"
      )}
    >
      <DialogCard {...props} />
    </ModalDialog>
  )
}
