import type { TextProps } from "react-native"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { normalizeBaseFontSize } from "../../theme/appearance/fontScale"
import { type StewardColor, useStewardPalette } from "../../theme/steward/stewardPalette"
import { AppText } from "../../theme/text/AppText"
import { scaledStewardText } from "./textScale"

const WEIGHTS = {
  regular: "font-normal",
  medium: "font-orvel-medium",
  semibold: "font-orvel-semibold"
} as const

export interface StewardTextProps extends Omit<TextProps, "className"> {
  /** The font size at the app's default text size. It scales with the size that the user has chosen. */
  readonly size?: number
  readonly weight?: keyof typeof WEIGHTS
  readonly color?: StewardColor
  /** Digits of equal width, for columns and for numbers that count up. */
  readonly tabular?: boolean
}

/** Every text of the steward. */
export function StewardText({
  color = "fgPrimary",
  size = 15,
  style,
  tabular = false,
  weight = "regular",
  ...text
}: StewardTextProps) {
  const palette = useStewardPalette()
  const { baseFontSize } = useAppearancePreferences().appearance
  return (
    <AppText
      {...text}
      className={WEIGHTS[weight]}
      style={[
        { color: palette[color], ...scaledStewardText(size, normalizeBaseFontSize(baseFontSize)) },
        tabular && { fontVariant: ["tabular-nums"] },
        style
      ]}
    />
  )
}
