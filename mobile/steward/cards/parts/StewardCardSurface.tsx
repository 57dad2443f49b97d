import type { ReactNode } from "react"
import { StyleSheet, View, type StyleProp, type ViewStyle } from "react-native"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { downwards, VESKORA_LA_CARD_STOPS } from "../../../theme/steward/tokens"

const LIGHT_FROM_ABOVE = {
  light: downwards(VESKORA_LA_CARD_STOPS.light),
  dark: downwards(VESKORA_LA_CARD_STOPS.dark)
}

const VARIANTS = {
  /** For cards that the lawyer decides on. */
  card: { fill: "cardBg", border: "cardBorder", light: 0.048, dark: 0.26, shadow: "0 2px 8px" },
  /** For a panel that holds several things. */
  tray: { fill: "trayBg", border: "trayBorder", light: 0.055, dark: 0.22, shadow: "0 4px 12px" },
  /** For speech bubbles. */
  glass: { fill: "glassBg", border: "glassBorder", light: 0.042, dark: 0.22, shadow: "0 2.5px 9px" }
} as const

interface StewardCardSurfaceProps {
  readonly variant?: keyof typeof VARIANTS
  readonly radius?: number
  readonly opacity?: number
  readonly style?: StyleProp<ViewStyle>
  readonly contentStyle?: StyleProp<ViewStyle>
  readonly children: ReactNode
}

/** What every card, bubble and panel of the steward lies on. */
export function StewardCardSurface({
  children,
  contentStyle,
  opacity = 1,
  radius = 20,
  style,
  variant = "card"
}: StewardCardSurfaceProps) {
  const palette = useStewardPalette()
  const { border, dark, fill, light, shadow } = VARIANTS[variant]
  const boxShadow = palette.dark ? `${shadow} rgba(0,0,0,${dark})` : `${shadow} rgba(15,23,42,${light})`
  return (
    <View style={[{ borderRadius: radius, boxShadow, opacity }, style]}>
      <View
        style={{
          borderRadius: radius,
          overflow: "hidden",
          borderWidth: 1,
          borderColor: palette[border],
          backgroundColor: palette[fill]
        }}
      >
        {variant === "card" && (
          <View
            pointerEvents="none"
            style={[
              StyleSheet.absoluteFill,
              { backgroundImage: palette.dark ? LIGHT_FROM_ABOVE.dark : LIGHT_FROM_ABOVE.light }
            ]}
          />
        )}
        <View
          pointerEvents="none"
          style={{
            position: "absolute",
            top: 0,
            left: 14,
            right: 14,
            height: 1,
            backgroundColor: palette.dark ? "rgba(255,255,255,0.12)" : "rgba(255,255,255,0.92)"
          }}
        />
        <View style={contentStyle}>{children}</View>
      </View>
    </View>
  )
}
