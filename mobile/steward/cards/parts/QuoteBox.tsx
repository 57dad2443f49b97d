import type { ReactNode } from "react"
import { View } from "react-native"
import { useStewardPalette } from "../../../theme/steward/stewardPalette"
import { VESKORA_RADIUS } from "../../../theme/steward/tokens"

/** Sets a text or a few rows off from the card around them. */
export function QuoteBox({ children }: { readonly children: ReactNode }) {
  const palette = useStewardPalette()
  return (
    <View
      style={{
        paddingHorizontal: 12,
        paddingVertical: 10,
        borderRadius: VESKORA_RADIUS.xl,
        borderWidth: 1,
        borderColor: palette.borderHairline,
        backgroundColor: palette.outBg
      }}
    >
      {children}
    </View>
  )
}
