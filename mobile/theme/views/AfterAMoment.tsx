import { type ReactNode, useEffect, useState } from "react"
import { NewsGuard } from "../presses/NewsGuard"

const MOMENT_MS = 500

/** True once `isSo` has been true for a moment. A spinner for a shorter wait would only flicker. */
export const useAfterAMoment = (isSo: boolean): boolean => {
  const [isDue, setIsDue] = useState(false)
  useEffect(() => {
    if (!isSo) return
    const timer = setTimeout(() => setIsDue(true), MOMENT_MS)
    return () => {
      clearTimeout(timer)
      setIsDue(false)
    }
  }, [isSo])
  return isSo && isDue
}

/** Shows its children once it has been there for a moment. */
export function AfterAMoment({ children }: { readonly children: ReactNode }) {
  const isDue = useAfterAMoment(true)
  return (
    <>
      {/* They come and go by themselves, and move the rows below them. */}
      <NewsGuard news={`${isDue}`} />
      {isDue && children}
    </>
  )
}
