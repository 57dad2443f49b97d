import {
  type ComponentProps,
  type KeyboardEvent,
  type SyntheticEvent,
  useLayoutEffect,
  useRef,
  useState
} from "react"
import { guardFirstEntry } from "./backButton.web"
import { hideRing } from "./focus.web"
import { isOfInputMethod } from "./inputMethod.web"

/** The browser's own dialog: it holds the focus, gives it back, and lies over everything else. */
export function ModalDialog({
  autoFocus = false,
  onBack,
  ...dialog
}: ComponentProps<"dialog"> & { readonly onBack: () => void }) {
  const ref = useRef<HTMLDialogElement>(null)
  // The browser itself notes too late what had the focus: when the dialog opens, a field in it may have it already.
  const [opener] = useState(() => document.activeElement)
  useLayoutEffect(() => {
    const element = ref.current
    element?.showModal()
    // Otherwise the first thing in the dialog that can be pressed or typed in has the focus.
    if (autoFocus) element?.focus()
    hideRing()
    guardFirstEntry()
    return () => {
      element?.close()
      // When one dialog follows another, the browser alone knows what had the focus before them.
      const field = opener?.isConnected ? opener : document.activeElement
      // The browser has given the focus back to a text field, but not the caret: nothing could be typed.
      if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) field.blur()
      if (field instanceof HTMLElement) field.focus()
    }
  }, [autoFocus, opener])

  // Escape belongs to the dialog alone, not to the screen below it.
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Escape" || isOfInputMethod(event.nativeEvent)) return
    event.preventDefault()
    event.stopPropagation()
    onBack()
  }

  // Text fields do not pass Escape on, but the browser then still cancels the dialog. Cancelling a file picker inside
  // also ends up here, and must not close it.
  const onCancel = (event: SyntheticEvent) => {
    event.preventDefault()
    if (event.target === event.currentTarget) onBack()
  }

  return <dialog ref={ref} onKeyDown={onKeyDown} onCancel={onCancel} {...dialog} />
}
