import { type ComponentProps, type KeyboardEvent, type SyntheticEvent, useLayoutEffect, useRef } from "react"

/** The browser's own dialog: it holds the focus, gives it back, and lies over everything else. */
export function ModalDialog({
  onBack,
  ...dialog
}: ComponentProps<"dialog"> & { readonly onBack: () => void }) {
  const ref = useRef<HTMLDialogElement>(null)
  useLayoutEffect(() => {
    const element = ref.current
    element?.showModal()
    return () => element?.close()
  }, [])

  // Escape belongs to the dialog alone, not to the screen below it.
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Escape" || event.nativeEvent.isComposing) return
    event.preventDefault()
    event.stopPropagation()
    onBack()
  }

  // The key reaches the dialog only while something in it has the focus: a button that was switched off has lost it.
  const onCancel = (event: SyntheticEvent) => {
    event.preventDefault()
    onBack()
  }

  return <dialog ref={ref} onKeyDown={onKeyDown} onCancel={onCancel} {...dialog} />
}
