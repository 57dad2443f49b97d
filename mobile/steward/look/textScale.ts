import { useAppearancePreferences } from "../../theme/appearance/appearance"
import {
  DEFAULT_BASE_FONT_SIZE,
  normalizeBaseFontSize,
  resolveNativeMarkdownTypography
} from "../../theme/appearance/fontScale"

const inHalves = (size: number) => Math.round(size * 2) / 2

/** The sizes of the steward's texts. All grow with the one that the user has chosen, and none gets too small to read. */
const resolveStewardTextScale = (chosen: unknown = DEFAULT_BASE_FONT_SIZE) => {
  const base = normalizeBaseFontSize(chosen)
  const briefTextFontSize = Math.max(13, base - 1)
  const cardTitleFontSize = Math.max(14, base - 1)
  const cardDetailFontSize = Math.max(13, inHalves(base - 2.5))
  return {
    baseFontSize: base,
    markdown: resolveNativeMarkdownTypography(base),
    bubbleFontSize: base,
    bubbleLineHeight: Math.round(base * 1.5),
    inputFontSize: base,
    inputLineHeight: Math.round(base * 1.38),
    briefTextFontSize,
    briefTextLineHeight: Math.round(briefTextFontSize * 1.47),
    briefLeadFontSize: briefTextFontSize,
    briefLeadDigitFontSize: base,
    briefLeadLineHeight: Math.round(base * 1.32),
    briefMetaFontSize: Math.max(12, base - 3),
    briefUnitFontSize: Math.max(11, base - 4),
    cardTitleFontSize,
    cardTitleLineHeight: Math.round(cardTitleFontSize * 1.44),
    cardDetailFontSize,
    cardDetailLineHeight: Math.round(cardDetailFontSize * 1.46),
    cardMetaFontSize: Math.max(12, base - 3),
    thinkingFontSize: Math.max(13, base - 2)
  }
}

export type StewardTextScale = ReturnType<typeof resolveStewardTextScale>

export const useStewardTextScale = (): StewardTextScale =>
  resolveStewardTextScale(useAppearancePreferences().appearance.baseFontSize)

/** The text size of a choice on a card or in a row. */
export const CHOICE_SIZE = 13.5

const SMALLEST = 12
const LINE = 1.46

/** The size of a text that has no name in the scale. `size` is its size at the app's usual text size. */
export const scaledStewardText = (size: number, baseFontSize: number) => {
  const fontSize = Math.max(
    Math.min(size, SMALLEST),
    inHalves((size * baseFontSize) / DEFAULT_BASE_FONT_SIZE)
  )
  return { fontSize, lineHeight: Math.round(fontSize * LINE) }
}
