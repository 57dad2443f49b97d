import { useEffect, useRef } from "react"
import type { LocalCaseFile } from "../cache/caseFileCache"
import type { ReadVersion } from "./readVersion"

/** How long a newer version has to stand on the page until the lawyer can have noticed it. */
const UNREAD_MS = 1500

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
  useEffect(() => {
    if (version === null) return
    seen.current = { key, version }
    const timer = setTimeout(() => (read.current = seen.current), UNREAD_MS)
    return () => clearTimeout(timer)
  }, [key, version])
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
