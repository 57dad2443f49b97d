import { memo, type ReactNode } from "react"
import { View } from "react-native"
import type { PaperBlock } from "../paperBlock"
import type { PaperRanges } from "../paperMatches"
import { paperArea, paperText, type Placed } from "./paperElements"
import { type PaperLook, usePaperLook } from "./paperLook"
import { PaperTable } from "./PaperTable"
import { paperWords } from "./paperWords"

/** Part of the text itself, so that only the first line is moved in. */
const INDENT = "\u3000\u3000"

const contentOf = (block: PaperBlock, ranges: PaperRanges, look: PaperLook): ReactNode => {
  if (block.kind === "rule")
    return <View style={{ height: 0.75, marginVertical: 12, backgroundColor: "#bdbdbd" }} />
  if (block.kind === "table") return <PaperTable table={block} ranges={ranges} />
  const words = paperWords(block.runs, block.key, ranges, look)
  switch (block.kind) {
    case "title":
    case "heading":
      return paperText(look, { role: block.kind, children: words })
    case "paragraph":
      return paperText(look, {
        role: "body",
        style: block.align === "right" ? { textAlign: "right" } : undefined,
        children: block.indent ? [INDENT, words] : words
      })
    case "item":
      return paperText(look, {
        role: "body",
        style: block.depth === 0 ? undefined : { marginLeft: block.depth * look.step },
        children: block.marker === "" ? words : [`${block.marker} `, words]
      })
    case "quote":
      return (
        <View
          style={{
            marginVertical: 4,
            borderLeftWidth: 2,
            borderStyle: "solid",
            borderColor: "#c8c8c8",
            paddingLeft: 10
          }}
        >
          {paperText(look, { role: "quote", children: words })}
        </View>
      )
    case "code":
      return (
        <View style={{ marginVertical: 4, borderRadius: 4, padding: 8, backgroundColor: "#f4f4f4" }}>
          {paperText(look, { role: "code", children: words })}
        </View>
      )
  }
}

interface PaperBlockViewProps {
  readonly block: PaperBlock
  readonly ranges: PaperRanges
  readonly isPicked: boolean
  /** The same function for every block, so that none is drawn anew without need. */
  readonly onPick: ((block: PaperBlock) => void) | null
  readonly onPlaced: (key: string, area: Placed | null) => void
}

export const PaperBlockView = memo(function PaperBlockView({
  block,
  isPicked,
  onPick,
  onPlaced,
  ranges
}: PaperBlockViewProps) {
  const look = usePaperLook()
  return paperArea({
    placedRef: (area) => onPlaced(block.key, area),
    isPicked,
    onPick: onPick === null || block.kind === "rule" ? null : () => onPick(block),
    children: contentOf(block, ranges, look)
  })
})
