import { useEffect, useState } from "react"
import { copyTextWithHaptic } from "../copyText"

const COPIED_MS = 1200

/** Copies when it is told to, and says so for a moment. */
export const useCopyText = (text: string) => {
  /** Counts the presses that still show: each begins the moment anew. */
  const [presses, setPresses] = useState(0)
  useEffect(() => {
    if (presses === 0) return
    const timer = setTimeout(() => setPresses(0), COPIED_MS)
    return () => clearTimeout(timer)
  }, [presses])
  const copy = () => {
    copyTextWithHaptic(text)
    setPresses((count) => count + 1)
  }
  return { isCopied: presses > 0, copy }
}
