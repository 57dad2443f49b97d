import { useEffect, useState } from "react"
import { type CopyTextOptions, tryCopyTextWithHaptic } from "../text/copyText"

const COPIED_MS = 1200

/** Copies when it is told to. `copied` is the target for a moment after its text has reached the clipboard. */
export const useCopyText = () => {
  // An object, so that copying the same again begins the moment anew.
  const [last, setLast] = useState<{ readonly target: string } | null>(null)
  useEffect(() => {
    if (last === null) return
    const timer = setTimeout(() => setLast(null), COPIED_MS)
    return () => clearTimeout(timer)
  }, [last])
  const copy = async (text: string, options: CopyTextOptions): Promise<boolean> => {
    const isCopied = await tryCopyTextWithHaptic(text, options)
    if (isCopied) setLast({ target: options.target })
    return isCopied
  }
  return { copied: last?.target ?? null, copy }
}
