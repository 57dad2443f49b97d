import { useIsFocused } from "@react-navigation/native"
import { useEffect, useRef, useSyncExternalStore } from "react"
import { firstAlert, subscribeToAlerts } from "../../platform/screen/alertQueue"
import { showTopToast } from "../../theme/overlays/topToast"
import { useIsAppActive } from "../../theme/time/useIsAppActive"
import type { LocalCaseFile } from "../cache/caseFileCache"
import { isSameVersion, type ReadVersion } from "./readVersion"

/** How long the first version has to stand on the page until the lawyer can have read a sum in it. */
const GLANCE_MS = 350

/** How long a newer version has to stand on the page until the lawyer can have noticed it. */
const UNREAD_MS = 1500

const TOLD_MS = 3000

/**
 * Remembers what the lawyer has read of a paper, of which the page shows `version`. When she comes back to the page, a newer version
 * may take the place of the old one by itself, while she is already about to share that. `key` changes with the format in which the
 * paper is handed out. The page itself shows the same in each format.
 */
export const useReadVersion = (key: string, version: ReadVersion | null) => {
  const shown = useRef<ReadVersion | null>(null)
  const read = useRef<ReadVersion | null>(null)
  const lastOut = useRef<{ readonly key: string; readonly file: LocalCaseFile } | null>(null)
  // A page that is covered can change, too, when its computer is connected again. The page's own menu is an alert.
  const isActive = useIsAppActive()
  const isBehindAlert = useSyncExternalStore(subscribeToAlerts, firstAlert) !== undefined
  const isSeen = useIsFocused() && isActive && !isBehindAlert
  useEffect(() => {
    if (version === null) return
    shown.current = version
    if (!isSeen) return
    if (read.current !== null && !isSameVersion(read.current, version)) {
      // What has changed may lie where she does not look.
      showTopToast("这份在电脑上改过了，已换成最新的", TOLD_MS)
    }
    const longEnough = read.current === null ? GLANCE_MS : UNREAD_MS
    const timer = setTimeout(() => (read.current = version), longEnough)
    return () => clearTimeout(timer)
  }, [version, isSeen])
  return {
    /**
     * Until something has stood on the page long enough, what is there now counts. What the page does not show, such as a Word
     * contract, she reads in another app. Null if she has read nothing.
     */
    readVersion: (): ReadVersion | null => {
      const out = lastOut.current
      return read.current ?? shown.current ?? (out?.key === key ? out.file : null)
    },
    /** To be called once she has been told that what is on the page now is a newer version. */
    noteTold: () => void (read.current = shown.current),
    /** To be called when a file goes to another app. */
    noteOut: (file: LocalCaseFile) => void (lastOut.current = { key, file })
  }
}
