import type { PaperBlock, PaperRuns } from "./paperBlock"
import { runsText } from "./paperRuns"

/** Where no line through a word can be seen, "乙方~~不~~承担" would say the opposite. */
const withoutStruck = (runs: PaperRuns): string => runsText(runs.filter(({ strike }) => strike !== true))

/** A paragraph that is struck out as a whole keeps its words: the lawyer has picked it on purpose. */
const wordsOf = (runs: PaperRuns): string => {
  const words = withoutStruck(runs)
  return words.trim() === "" ? runsText(runs) : words
}

/** What is copied of a block: its words without its layout. */
export const paperBlockText = (block: PaperBlock): string => {
  switch (block.kind) {
    case "rule":
      return ""
    case "table":
      return block.rows.map(({ cells }) => cells.map(withoutStruck).join("  ")).join("\n")
    case "item":
      return block.marker === "" ? wordsOf(block.runs) : `${block.marker} ${wordsOf(block.runs)}`
    default:
      return wordsOf(block.runs)
  }
}
