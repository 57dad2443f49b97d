import { useEffect, useRef } from "react"
import type { LocalCaseFile } from "../cache/caseFileCache"

/** How long a newer version has to stand on the page until the lawyer can have noticed it. */
const UNREAD_MS = 1500

/** What a page shows of a paper: its text, or the file itself, such as a picture. */
export interface ShownHere {
  readonly contents: string | null
  readonly file: LocalCaseFile | null
}

/**
 * What the lawyer has read on a page. When she comes back to it, a newer version may take the place of the old one by itself, while
 * she is already about to share that. `key` identifies the paper.
 */
export const useReadHere = (key: string, { contents, file }: ShownHere) => {
  const shown = useRef({ key, contents, file })
  const read = useRef<typeof shown.current | null>(null)
  useEffect(() => {
    shown.current = { key, contents, file }
    if (contents === null && file === null) return
    const timer = setTimeout(() => (read.current = shown.current), UNREAD_MS)
    return () => clearTimeout(timer)
  }, [key, contents, file])
  return {
    /** Until something has stood there long enough, what is there now counts. */
    readHere: (): ShownHere => (read.current?.key === key ? read.current : shown.current),
    /** To be called once she has been told that what is there now is a newer version. */
    noteTold: () => void (read.current = shown.current)
  }
}
