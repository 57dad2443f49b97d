import { StyleSheet, View } from "react-native"
import { useStewardPalette } from "./stewardPalette"
import { downwards, VESKORA_LA_SKY_STOPS } from "./tokens"

const SKY = { light: downwards(VESKORA_LA_SKY_STOPS.light), dark: downwards(VESKORA_LA_SKY_STOPS.dark) }

/** Lies behind everything that the steward shows. */
export function StewardSky() {
  const { dark, skyBottom } = useStewardPalette()
  return (
    <View
      pointerEvents="none"
      style={[
        StyleSheet.absoluteFill,
        { backgroundColor: skyBottom, backgroundImage: dark ? SKY.dark : SKY.light }
      ]}
    />
  )
}
