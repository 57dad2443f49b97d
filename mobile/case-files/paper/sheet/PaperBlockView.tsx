import { memo, type ReactNode } from "react"
import { View } from "react-native"
import type { PaperBlock } from "../paperBlock"
import type { PaperRanges } from "../paperMatches"
import { type PaperArea, paperArea, paperParagraph, paperText, type Placed } from "./paperElements"
import { type PaperLook, usePaperLook } from "./paperLook"
import { PaperTable } from "./PaperTable"
import { paperWords } from "./paperWords"

/** The indent of a paragraph. It is part of the text itself, so that only the first line is moved in. */
const INDENT = "\u3000\u3000"

const contentOf = (
  block: Exclude<PaperBlock, { kind: "paragraph" }>,
  ranges: PaperRanges,
  look: PaperLook,
  onPlaced: PaperBlockViewProps["onPlaced"]
): ReactNode => {
  if (block.kind === "rule")
    return <View style={{ height: 0.75, marginVertical: 12, backgroundColor: "#bdbdbd" }} />
  if (block.kind === "table") return <PaperTable table={block} ranges={ranges} onPlaced={onPlaced} />
  const marker = block.kind === "item" && block.marker !== "" ? `${block.marker} ` : ""
  const words = paperWords(block.runs, block.key, ranges, look, marker)
  switch (block.kind) {
    case "title":
    case "heading":
      return paperText(look, { role: block.kind, children: words })
    case "item":
      return paperText(look, {
        role: "body",
        style: block.depth === 0 ? undefined : { marginLeft: block.depth * look.step },
        children: words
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
  const area: PaperArea = {
    placedRef: (place) => onPlaced(block.key, place),
    isPicked,
    onPick: onPick === null || block.kind === "rule" ? null : () => onPick(block)
  }
  if (block.kind !== "paragraph")
    return paperArea({ ...area, children: contentOf(block, ranges, look, onPlaced) })
  const words = paperWords(block.runs, block.key, ranges, look, block.indent ? INDENT : "")
  return paperParagraph(look, area, block.align, words)
})
