import { useDeferredValue, useLayoutEffect } from "react"
import { useWindowDimensions, View } from "react-native"
import { inGroups } from "../../../markdown/text/views/groups"
import { useAppearancePreferences } from "../../../theme/appearance/appearance"
import { useSerifFontsLoaded } from "../../../theme/serif/serifFonts"
import { serifLook } from "../../../theme/serif/serifLook"
import type { PaperBlock } from "../paperBlock"
import { paperBlockText } from "../paperBlockText"
import type { PaperRanges } from "../paperMatches"
import { PaperBlockView } from "./PaperBlockView"
import { PaperBody, PaperGroup, type Placed } from "./paperElements"
import { PAPER, type PaperLook, paperLook, PaperLookContext } from "./paperLook"

const NOTHING_FOUND: PaperRanges = new Map()

/** How many blocks are drawn at first, which is more than any screen shows. The rest is drawn while the beginning is read. */
const AT_FIRST = 40

/** The screen makes no sheet wider than this. */
const WIDEST = 720

/** A Chinese letter is as wide as it is high. */
const guessHeight = (blocks: ReadonlyArray<PaperBlock>, { text }: PaperLook, sheetWidth: number): number => {
  const { fontSize = PAPER.fontSize, lineHeight = PAPER.lineHeight } = text.body
  const lettersInLine = (sheetWidth - 2 * PAPER.paddingX) / fontSize
  const lines = blocks.map((block) => Math.ceil((paperBlockText(block).length + 1) / lettersInLine))
  return Math.round(lines.reduce((sum, count) => sum + count, 0) * lineHeight)
}

interface PaperDocumentProps {
  readonly blocks: ReadonlyArray<PaperBlock>
  readonly ranges: PaperRanges
  /** The key of the block that was just copied. */
  readonly picked: string | null
  readonly onPick: ((block: PaperBlock) => void) | null
  readonly onPlaced: (key: string, area: Placed | null) => void
  /** Called with the blocks that were drawn, before the user sees them. */
  readonly onDrawn: (blocks: ReadonlyArray<PaperBlock>) => void
}

/** The same object until the look changes: another one would draw every block anew. */
const useLook = (): PaperLook => {
  const { baseFontSize } = useAppearancePreferences().appearance
  const hasSerif = useSerifFontsLoaded()
  return paperLook(serifLook(hasSerif), baseFontSize)
}

/** A pleading on white paper. While a search goes on, only blocks with hits are drawn anew. */
export function PaperDocument({ blocks, onDrawn, onPick, onPlaced, picked, ranges }: PaperDocumentProps) {
  const look = useLook()
  const drawn = useDeferredValue(blocks, blocks.slice(0, AT_FIRST))
  useLayoutEffect(() => onDrawn(drawn), [drawn, onDrawn])
  const { width } = useWindowDimensions()
  const groups = inGroups(drawn).map((group) => ({
    blocks: group,
    guessedHeight: guessHeight(group, look, Math.min(width - 2 * PAPER.marginX, WIDEST))
  }))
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
          {groups.map(({ blocks: group, guessedHeight }) => (
            <PaperGroup key={group[0]!.key} guessedHeight={guessedHeight}>
              {group.map((block) => (
                <PaperBlockView
                  key={block.key}
                  block={block}
                  ranges={found.has(block.key) ? ranges : NOTHING_FOUND}
                  isPicked={picked === block.key}
                  onPick={onPick}
                  onPlaced={onPlaced}
                />
              ))}
            </PaperGroup>
          ))}
        </PaperBody>
      </View>
    </PaperLookContext>
  )
}
