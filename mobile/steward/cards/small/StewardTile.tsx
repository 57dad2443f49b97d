import { View } from "react-native"
import { type StewardPalette, useStewardPalette } from "../../../theme/steward/stewardPalette"
import { AppText } from "../../../theme/text/AppText"
import type { ReceiptTile } from "../../rules/cardView"

const SIZES = {
  normal: { width: 44, height: 48, radius: 13, band: 16, value: 19, line: 23 },
  small: { width: 40, height: 44, radius: 11, band: 15, value: 17, line: 20 }
}

/** The font size of the value. A long one, such as a clock time, gets a smaller size so that it fits. */
const valueSize = ({ length }: string, usual: number): number => {
  if (length <= 2) return usual
  return length <= 4 ? 12 : 11
}

const colorsOf = (tone: ReceiptTile["tone"], palette: StewardPalette) => {
  const { dark } = palette
  const paper = {
    unit: "#ffffff",
    body: dark ? "#2a3242" : "#ffffff",
    value: palette.fgPrimary,
    border: dark ? "rgba(255,255,255,0.11)" : "rgba(15,23,42,0.09)"
  }
  switch (tone) {
    case "blue":
      return { ...paper, band: "#2563eb" }
    case "ink":
      return { ...paper, band: palette.inkAccent, unit: palette.inkAccentFg }
    case "ok":
      return {
        band: dark ? "#059669" : "#15803d",
        unit: "#ffffff",
        body: dark ? "rgba(16,185,129,0.14)" : "#ecfdf5",
        value: dark ? "#a7f3d0" : "#065f46",
        border: dark ? "rgba(52,211,153,0.24)" : "rgba(16,185,129,0.22)"
      }
    case "redline":
      return {
        ...paper,
        band: "#dc2626",
        value: dark ? "#fca5a5" : "#dc2626",
        border: dark ? "rgba(248,113,113,0.30)" : "rgba(220,38,38,0.24)"
      }
  }
}

interface StewardTileProps {
  readonly tile: ReceiptTile
  readonly small?: boolean
}

/**
 * A small tile that looks like a calendar leaf. It is decorative: its text does not grow with the text size, because the card
 * beside it says the same.
 */
export function StewardTile({ small = false, tile }: StewardTileProps) {
  const palette = useStewardPalette()
  const size = small ? SIZES.small : SIZES.normal
  const colors = colorsOf(tile.tone, palette)
  const text = { numberOfLines: 1, allowFontScaling: false, className: "font-orvel-semibold" } as const
  return (
    <View
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={{
        width: size.width,
        height: size.height,
        borderRadius: size.radius,
        borderWidth: 1,
        borderColor: colors.border,
        backgroundColor: colors.body,
        overflow: "hidden",
        boxShadow: palette.dark ? "0 1.5px 4px rgba(0,0,0,0.28)" : "0 1.5px 4px rgba(15,23,42,0.06)"
      }}
    >
      <View
        className="items-center justify-center"
        style={{ height: size.band, backgroundColor: colors.band }}
      >
        <AppText {...text} style={{ color: colors.unit, fontSize: 10, lineHeight: 13, letterSpacing: 0.2 }}>
          {tile.unit}
        </AppText>
      </View>
      <View className="flex-1 items-center justify-center">
        <AppText
          {...text}
          style={{
            color: colors.value,
            fontSize: valueSize(tile.value, size.value),
            lineHeight: size.line,
            fontVariant: ["tabular-nums"]
          }}
        >
          {tile.value}
        </AppText>
      </View>
    </View>
  )
}
