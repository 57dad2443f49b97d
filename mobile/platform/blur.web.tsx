import { BlurView } from "expo-blur"
import { StyleSheet, View } from "react-native"
import type { BlurProps, BlurTarget as NativeBlurTarget } from "./blur"

export type { BlurTargetRef } from "./blur"

export const canBlur: boolean = CSS.supports("backdrop-filter", "blur(1px)")

export const BlurTarget: typeof NativeBlurTarget = View

/** A browser blurs whatever lies behind, so an underlay would be all there is to see. */
export function Blur({ appearance }: BlurProps) {
  return (
    <BlurView
      pointerEvents="none"
      style={StyleSheet.absoluteFill}
      intensity={80}
      tint={appearance === "dark" ? "dark" : "default"}
    />
  )
}
