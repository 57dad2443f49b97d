import { type KeyboardEvent, useLayoutEffect, useRef } from "react"
import { joinClasses } from "../joinClasses"
import { DialogCard, type DialogWindowProps } from "./DialogCard"

/** The browser's own dialog: it holds the focus, gives it back, and lies over everything else. */
export function DialogWindow(props: DialogWindowProps) {
  const dialog = useRef<HTMLDialogElement>(null)
  useLayoutEffect(() => {
    const element = dialog.current
    element?.showModal()
    return () => element?.close()
  }, [])

  // Escape belongs to the dialog alone, not to the screen below it.
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Escape" || event.nativeEvent.isComposing) return
    event.preventDefault()
    event.stopPropagation()
    props.onBack()
  }

  return (
    <dialog
      ref={dialog}
      onKeyDown={onKeyDown}
      onCancel={(event) => event.preventDefault()}
      className={joinClasses(
        "fixed inset-0 m-0 flex h-dvh max-h-none w-full max-w-none items-center justify-center bg-backdrop px-8 transition-opacity duration-150 backdrop:bg-transparent starting:opacity-0",
        props.isSheet && "items-end px-0"
      )}
    >
      <DialogCard {...props} />
    </dialog>
  )
}
