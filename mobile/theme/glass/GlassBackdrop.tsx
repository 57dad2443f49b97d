import { use } from "react"
import { StyleSheet, View } from "react-native"
import { Blur, type BlurTargetRef, canBlur } from "../../platform/screen/blur"
import { useAppearancePreferences } from "../appearance/appearance"
import { themeColorWithAlpha } from "../colours/nativeColor"
import { GlassBlurTargetContext } from "./blurTarget"

export interface GlassBackdropProps {
  readonly blurTarget?: BlurTargetRef | undefined
  /** The colour of the surface, in place of the card's. */
  readonly fallbackColor?: string | undefined
  /** How much the veil hides, from 0 to 1: more where texts are read on it. */
  readonly veil?: number | undefined
}

const VEIL = { light: 0.55, dark: 0.25 }

/** The first child of a glass surface: what lies behind, blurred under a veil, or a plain fill without blur. */
export function GlassBackdrop({ blurTarget, fallbackColor, veil }: GlassBackdropProps) {
  const { themeAppearance, themeVariables } = useAppearancePreferences()
  const offered = use(GlassBlurTargetContext)
  const target = canBlur ? (blurTarget ?? offered) : undefined
  const backgroundColor =
    fallbackColor === undefined ? themeVariables["--color-card"] : themeColorWithAlpha(fallbackColor, 1)
  return (
    <>
      {target && <Blur target={target} appearance={themeAppearance} underlay={backgroundColor} />}
      <View
        pointerEvents="none"
        style={[
          StyleSheet.absoluteFill,
          { backgroundColor, opacity: target ? (veil ?? VEIL[themeAppearance]) : 1 }
        ]}
      />
    </>
  )
}
