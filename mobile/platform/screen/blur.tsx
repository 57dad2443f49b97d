import { BlurTargetView, BlurView } from "expo-blur"
import type { ComponentRef, ComponentType, ReactNode, Ref, RefObject } from "react"
import { Platform, StyleSheet, View, type ViewProps } from "react-native"

export type BlurTargetRef = RefObject<ComponentRef<typeof View> | null>

/** Whether the system blurs fast enough to do it behind things that move: Android 12 and later do. */
export const canBlur: boolean = Platform.OS === "android" && Platform.Version >= 31

/** Marks the part of the screen that a `Blur` outside of it shows blurred. */
export const BlurTarget: ComponentType<
  ViewProps & { readonly ref?: Ref<ComponentRef<typeof View>>; readonly children?: ReactNode }
> = BlurTargetView

export interface BlurProps {
  readonly target: BlurTargetRef
  readonly appearance: "light" | "dark"
  /** The colour that is shown until the target has been drawn once. */
  readonly underlay: string
}

const fill = StyleSheet.absoluteFill

/** Fills its parent with the blurred look of the target. */
export function Blur({ target, appearance, underlay }: BlurProps) {
  return (
    <>
      <View pointerEvents="none" style={[fill, { backgroundColor: underlay }]} />
      <BlurView
        pointerEvents="none"
        style={fill}
        blurTarget={target}
        blurMethod="dimezisBlurViewSdk31Plus"
        intensity={80}
        tint={appearance === "dark" ? "dark" : "default"}
      />
    </>
  )
}
