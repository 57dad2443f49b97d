import { useEffect, useRef } from "react"
import type { LocalCaseFile } from "../cache/caseFileCache"
import type { ReadVersion } from "./isUnread"

/** How long a newer version has to stand on the page until the lawyer can have noticed it. */
const UNREAD_MS = 1500

/** What a page shows of a paper: its text, or the file itself, such as a picture. */
export interface ShownHere {
  readonly contents: string | null
  readonly file: LocalCaseFile | null
}

/**
 * Remembers what the lawyer has read of the paper with this `key`. When she comes back to its page, a newer version may take the
 * place of the old one by itself, while she is already about to share that.
 */
export const useReadVersion = (key: string, { contents, file }: ShownHere) => {
  const shown = useRef({ key, contents, file })
  const read = useRef<typeof shown.current | null>(null)
  const lastOut = useRef<{ readonly key: string; readonly file: LocalCaseFile } | null>(null)
  useEffect(() => {
    shown.current = { key, contents, file }
    if (contents === null && file === null) return
    const timer = setTimeout(() => (read.current = shown.current), UNREAD_MS)
    return () => clearTimeout(timer)
  }, [key, contents, file])
  return {
    readVersion: (): ReadVersion => {
      // Until something has stood on the page long enough, what is there now counts.
      const onPage = read.current?.key === key ? read.current : shown.current
      const out = lastOut.current?.key === key ? lastOut.current.file : null
      return { contents: onPage.contents, files: [onPage.file, out].filter((each) => each !== null) }
    },
    /** To be called once she has been told that what is on the page now is a newer version. */
    noteTold: () => void (read.current = shown.current),
    /** To be called when a file goes to another app, where she reads a Word contract, for example. */
    noteOut: (given: LocalCaseFile) => void (lastOut.current = { key, file: given })
  }
}
