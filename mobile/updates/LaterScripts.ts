import { useEffect } from "react"
import { fetchLaterScripts } from "../platform/device/laterScripts"

/** By then the first screen has what it asked for. */
const AFTER_MS = 10_000

/** In a browser, each screen's code comes when it is first opened. Whoever goes to court should have it before. */
export default function LaterScripts() {
  useEffect(() => {
    // Without a network there is nothing to be done; the next start tries again.
    const timer = setTimeout(() => void fetchLaterScripts().catch(() => {}), AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return null
}
