import { memo } from "react"
import { View } from "react-native"
import type { PaperBlock } from "../paperBlock"
import type { PaperRanges } from "../paperMatches"
import { PaperArea, PaperText, type Placed } from "./paperElements"
import { usePaperLook } from "./paperLook"
import { PaperTable } from "./PaperTable"
import { PaperWords } from "./PaperWords"

/** Part of the text itself, so that only the first line is moved in. */
const INDENT = "\u3000\u3000"

interface ContentProps {
  readonly block: PaperBlock
  readonly ranges: PaperRanges
}

function Content({ block, ranges }: ContentProps) {
  const { step } = usePaperLook()
  if (block.kind === "rule")
    return <View style={{ height: 0.75, marginVertical: 12, backgroundColor: "#bdbdbd" }} />
  if (block.kind === "table") return <PaperTable table={block} ranges={ranges} />
  const words = <PaperWords runs={block.runs} segmentKey={block.key} ranges={ranges} />
  switch (block.kind) {
    case "title":
    case "heading":
      return <PaperText role={block.kind}>{words}</PaperText>
    case "paragraph":
      return (
        <PaperText role="body" style={block.align === "right" ? { textAlign: "right" } : undefined}>
          {block.indent && INDENT}
          {words}
        </PaperText>
      )
    case "item":
      return (
        <PaperText role="body" style={block.depth === 0 ? undefined : { marginLeft: block.depth * step }}>
          {block.marker !== "" && `${block.marker} `}
          {words}
        </PaperText>
      )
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
          <PaperText role="quote">{words}</PaperText>
        </View>
      )
    case "code":
      return (
        <View style={{ marginVertical: 4, borderRadius: 4, padding: 8, backgroundColor: "#f4f4f4" }}>
          <PaperText role="code">{words}</PaperText>
        </View>
      )
  }
}

interface PaperBlockViewProps extends ContentProps {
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
  return (
    <PaperArea
      placedRef={(area) => onPlaced(block.key, area)}
      isPicked={isPicked}
      onPick={onPick === null || block.kind === "rule" ? null : () => onPick(block)}
    >
      <Content block={block} ranges={ranges} />
    </PaperArea>
  )
})
