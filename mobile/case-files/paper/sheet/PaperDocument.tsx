import { useDeferredValue } from "react"
import { View } from "react-native"
import { useAppearancePreferences } from "../../../theme/appearance"
import { useSerifFontsLoaded } from "../../../theme/serif/serifFonts"
import { serifLook } from "../../../theme/serif/serifLook"
import type { PaperBlock } from "../paperBlock"
import type { PaperRanges } from "../paperMatches"
import { PaperBlockView } from "./PaperBlockView"
import { PaperBody, type Placed } from "./paperElements"
import { PAPER, paperLook, PaperLookContext } from "./paperLook"

const NOTHING_FOUND: PaperRanges = new Map()

/** More than any screen shows. The rest of a long document is drawn while its beginning is read. */
const AT_FIRST = 40

interface PaperDocumentProps {
  readonly blocks: ReadonlyArray<PaperBlock>
  readonly ranges: PaperRanges
  /** The key of the block that was just copied. */
  readonly picked: string | null
  readonly onPick: ((block: PaperBlock) => void) | null
  readonly onPlaced: (key: string, area: Placed | null) => void
}

/** A pleading on white paper. While a search goes on, only blocks with hits are drawn anew. */
export function PaperDocument({ blocks, onPick, onPlaced, picked, ranges }: PaperDocumentProps) {
  const { baseFontSize } = useAppearancePreferences().appearance
  const look = paperLook(serifLook(useSerifFontsLoaded()), baseFontSize)
  const drawn = useDeferredValue(blocks, blocks.slice(0, AT_FIRST))
  const found = new Set([...ranges.keys()].map((key) => key.split(":", 1)[0]))
  return (
    <PaperLookContext value={look}>
      <View
        style={{
          borderRadius: PAPER.radius,
          paddingTop: PAPER.paddingTop,
          paddingHorizontal: PAPER.paddingX,
          paddingBottom: PAPER.paddingBottom,
          backgroundColor: "#ffffff",
          boxShadow: "0 4px 10px rgba(0, 0, 0, 0.1)"
        }}
      >
        <PaperBody>
          {drawn.map((block) => (
            <PaperBlockView
              key={block.key}
              block={block}
              ranges={found.has(block.key) ? ranges : NOTHING_FOUND}
              isPicked={picked === block.key}
              onPick={onPick}
              onPlaced={onPlaced}
            />
          ))}
        </PaperBody>
      </View>
    </PaperLookContext>
  )
}
