import { useEffect, useRef } from "react"
import { useIsPhoneOffline } from "../connection/environmentCatalog"
import { fetchLaterScripts } from "../platform/device/laterScripts"

/** By then the first screen has what it asked for. */
const AFTER_MS = 10_000

/**
 * In a browser, the code of a screen is fetched when that is first opened. This fetches all of it early, because there
 * may be no network later, in a courthouse for example.
 */
export default function LaterScripts() {
  const isPhoneOffline = useIsPhoneOffline()
  const hasAll = useRef(false)
  useEffect(() => {
    if (isPhoneOffline || hasAll.current) return
    const fetchAll = async () => {
      await fetchLaterScripts()
      hasAll.current = true
    }
    // Scripts that did not arrive are fetched again when the network is back.
    const timer = setTimeout(() => void fetchAll().catch(() => {}), AFTER_MS)
    return () => clearTimeout(timer)
  }, [isPhoneOffline])
  return null
}
