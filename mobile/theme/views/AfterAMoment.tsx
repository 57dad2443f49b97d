import { type ReactNode, useEffect, useState } from "react"

const MOMENT_MS = 500

/** Shows its children once it has been there for a moment: word of a wait that is over sooner would only flicker. */
export function AfterAMoment({ children }: { readonly children: ReactNode }) {
  const [isDue, setIsDue] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setIsDue(true), MOMENT_MS)
    return () => clearTimeout(timer)
  }, [])
  return isDue ? children : null
}
