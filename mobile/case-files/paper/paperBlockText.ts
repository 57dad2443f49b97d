import type { PaperBlock } from "./paperBlock"
import { runsText } from "./paperRuns"

/** What is copied of a block: its words without its layout. */
export const paperBlockText = (block: PaperBlock): string => {
  switch (block.kind) {
    case "rule":
      return ""
    case "table":
      return block.rows.map(({ cells }) => cells.map(runsText).join("  ")).join("\n")
    case "item":
      return block.marker === "" ? runsText(block.runs) : `${block.marker} ${runsText(block.runs)}`
    default:
      return runsText(block.runs)
  }
}
