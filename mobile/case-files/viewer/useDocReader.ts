import { useDeferredValue, useEffect, useMemo, useState } from "react"
import { useBackInstead } from "../../theme/navigation/useBackInstead"
import { showTopToast } from "../../theme/overlays/topToast"
import { tryCopyTextWithHaptic } from "../../theme/text/copyText"
import type { PaperBlock } from "../paper/paperBlock"
import { paperBlockText } from "../paper/paperBlockText"
import { paperMatches, paperRanges, paperSegments } from "../paper/paperMatches"
import { createPaperPage } from "./paperPage"

export type DocReaderMode = "read" | "find" | "pick"

const PICKED_MS = 1200

/** What a reader does with a document: looks for words in it, and takes paragraphs out of it. */
export const useDocReader = (blocks: ReadonlyArray<PaperBlock>) => {
  const [mode, setMode] = useState<DocReaderMode>("read")
  const [query, setQuery] = useState("")
  const [wantedIndex, setWantedIndex] = useState(0)
  const [picked, setPicked] = useState<string | null>(null)
  const [page] = useState(createPaperPage)

  // The field shows each letter at once; the hits follow as soon as there is time.
  const sought = useDeferredValue(mode === "find" ? query : "")
  // Most pleadings are read and not searched.
  const isSought = sought.trim() !== ""
  const segments = useMemo(() => (isSought ? paperSegments(blocks) : []), [blocks, isSought])
  const matches = useMemo(() => paperMatches(segments, sought), [segments, sought])
  const matchIndex = Math.max(0, Math.min(wantedIndex, matches.length - 1))
  const ranges = useMemo(() => paperRanges(matches, matchIndex), [matches, matchIndex])

  const current = matches[matchIndex]
  useEffect(() => (current === undefined ? undefined : page.showMatch(current)), [page, current])

  // Back ends the search or the picking first, and leaves the document only after that.
  useBackInstead(mode !== "read", () => setMode("read"))

  useEffect(() => {
    if (picked === null) return
    const timer = setTimeout(() => setPicked(null), PICKED_MS)
    return () => clearTimeout(timer)
  }, [picked])

  const [pick] = useState(() => async (block: PaperBlock) => {
    const text = paperBlockText(block)
    if (text === "") return
    setPicked(block.key)
    setMode("read")
    if (await tryCopyTextWithHaptic(text, { target: "paragraph" })) showTopToast("已复制这一段")
  })
  return {
    bar: {
      mode,
      query,
      matchCount: matches.length,
      matchIndex,
      onModeChange: setMode,
      onQueryChange: (text: string) => {
        setQuery(text)
        setWantedIndex(0)
      },
      onStep: (step: 1 | -1) => {
        if (matches.length > 0) setWantedIndex((matchIndex + step + matches.length) % matches.length)
        // The reader may have gone away from the only match.
        if (matches.length === 1) page.showMatch(current!)
      }
    },
    paper: {
      blocks,
      ranges,
      picked,
      onDrawn: page.onDrawn,
      onPlaced: page.onPlaced,
      onPick: mode === "pick" ? pick : null
    },
    page
  }
}

export type DocReader = ReturnType<typeof useDocReader>
