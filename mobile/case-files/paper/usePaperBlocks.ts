import { startTransition, useEffect, useMemo, useState } from "react"
import { flattenVeskoraMarkdown } from "../../markdown/blocks/flattenReply"
import { EMPTY_MARKDOWN, growByPart } from "../../markdown/text/parse/growingMarkdown"
import type { PaperBlock } from "./paperBlock"
import { paperBlocks } from "./paperBlocks"

/** How long the phone parses at a time. In between, it reacts to touches. */
const AT_A_TIME_MS = 8

/** The blocks of one document, written in markdown: its beginning at once, and soon all of it. */
export const usePaperBlocks = (text: string): ReadonlyArray<PaperBlock> => {
  // Agents write cards into papers, too. On paper they are read, and not pressed.
  const contents = useMemo(() => flattenVeskoraMarkdown(text), [text])
  const beginning = useMemo(() => growByPart(EMPTY_MARKDOWN, contents), [contents])
  const first = useMemo(() => paperBlocks(beginning.blocks), [beginning])
  const isShort = beginning.text === contents
  const [whole, setWhole] = useState<ReadonlyArray<PaperBlock> | null>(null)
  useEffect(() => {
    if (isShort) return undefined
    let grown = beginning
    const goOn = () => {
      const until = performance.now() + AT_A_TIME_MS
      while (grown.text !== contents && performance.now() < until) grown = growByPart(grown, contents)
      if (grown.text !== contents) timer = setTimeout(goOn)
      else {
        const blocks = paperBlocks(grown.blocks)
        // All new blocks are drawn in one go. A transition lets touches come first.
        startTransition(() => setWhole(blocks))
      }
    }
    let timer = setTimeout(goOn)
    return () => clearTimeout(timer)
  }, [beginning, contents, isShort])
  // An agent may change a paper while the lawyer reads its end. The old blocks stay until all new ones are there.
  return isShort ? first : (whole ?? first)
}
