import { View } from "react-native"
import type { BlurProps, BlurTarget as NativeBlurTarget } from "./blur"

export type { BlurTargetRef } from "./blur"

export const canBlur: boolean = CSS.supports("backdrop-filter", "blur(1px)")

export const BlurTarget: typeof NativeBlurTarget = View

const TINT = { light: "rgba(255, 255, 255, 0.24)", dark: "rgba(25, 25, 25, 0.6)" }

/**
 * A browser blurs whatever lies behind, so an underlay would be all there is to see. Only the corners of the
 * blurring element itself clip the blur, hence the inherited radius.
 */
export function Blur({ appearance }: BlurProps) {
  return (
    <div
      style={{
        position: "absolute",
        inset: 0,
        borderRadius: "inherit",
        pointerEvents: "none",
        backdropFilter: "saturate(180%) blur(16px)",
        backgroundColor: TINT[appearance]
      }}
    />
  )
}
