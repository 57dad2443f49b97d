import { useEffect } from "react"
import { loadScreensAhead } from "./loadedScreen"

/** By then the first screen has drawn what it knows. */
const AFTER_MS = 2000

/** An installed app has all of its code. It is evaluated while the user reads, and not when a screen is first opened. */
export default function ScreensAhead() {
  useEffect(() => {
    const timer = setTimeout(() => void loadScreensAhead(), AFTER_MS)
    return () => clearTimeout(timer)
  }, [])
  return null
}
