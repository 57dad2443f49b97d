import { useIsFocused } from "@react-navigation/native"
import { useEffect, useRef } from "react"
import { showTopToast } from "../../theme/overlays/topToast"
import { useIsAppActive } from "../../theme/time/useIsAppActive"
import type { LocalCaseFile } from "../cache/caseFileCache"
import { isSameVersion, type ReadVersion } from "./readVersion"

/** How long a newer version has to stand on the page until the lawyer can have noticed it. */
const UNREAD_MS = 1500

const TOLD_MS = 3000

interface Seen {
  readonly key: string
  readonly version: ReadVersion
}

/**
 * Remembers what the lawyer has read of the paper with this `key`, of which the page shows `version`. When she comes back to the page,
 * a newer version may take the place of the old one by itself, while she is already about to share that.
 */
export const useReadVersion = (key: string, version: ReadVersion | null) => {
  const seen = useRef<Seen | null>(null)
  const read = useRef<Seen | null>(null)
  const lastOut = useRef<Seen | null>(null)
  // A page that is covered can change, too, when its computer is connected again.
  const isActive = useIsAppActive()
  const isSeen = useIsFocused() && isActive
  useEffect(() => {
    if (version === null || !isSeen) return
    seen.current = { key, version }
    const before = read.current
    if (before?.key === key && !isSameVersion(before.version, version)) {
      // What has changed may lie where she does not look.
      showTopToast("这份在电脑上改过了，已换成最新的", TOLD_MS)
    }
    const timer = setTimeout(() => (read.current = seen.current), UNREAD_MS)
    return () => clearTimeout(timer)
  }, [key, version, isSeen])
  return {
    /**
     * Until something has stood on the page long enough, what is there now counts. What the page does not show, such as a Word
     * contract, she reads in another app. Null if she has read nothing.
     */
    readVersion: (): ReadVersion | null =>
      [read.current, seen.current, lastOut.current].find((each) => each?.key === key)?.version ?? null,
    /** To be called once she has been told that what is on the page now is a newer version. */
    noteTold: () => void (read.current = seen.current),
    /** To be called when a file goes to another app. */
    noteOut: (file: LocalCaseFile) => void (lastOut.current = { key, version: file })
  }
}
