import { useEffect } from "react"
import { loadScreensAhead } from "./loadedScreen"

/** How long the first screen takes at most to draw what it knows. */
const AFTER_MS = 2000

/**
 * Runs the code of all screens while the user reads, and not when a screen is first opened. An installed app has all of its code.
 */
export default function ScreensAhead() {
  useEffect(() => {
    const timer = setTimeout(() => void loadScreensAhead(), AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return null
}
