import { useIsFocused } from "@react-navigation/native"
import { type ReactNode, useEffect, useRef } from "react"

/** A covered screen is hidden, and what is hidden loses the focus. */
export function KeepsFocus({ children }: { readonly children: ReactNode }) {
  const last = useRef<HTMLElement>(null)
  const isOnTop = useIsFocused()
  useEffect(() => {
    const before = last.current
    // A text field does not get the focus back: that would open the software keyboard.
    if (!isOnTop || !before?.isConnected || before.matches("input, textarea, [contenteditable]")) return
    if (document.activeElement === document.body) before.focus({ preventScroll: true })
  }, [isOnTop])
  return (
    <div style={{ display: "contents" }} onFocus={({ target }) => (last.current = target)}>
      {children}
    </div>
  )
}
