import { useEffect } from "react"
import { StyleSheet, View } from "react-native"
import Animated, {
  cancelAnimation,
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withSequence,
  withTiming
} from "react-native-reanimated"
import Svg, { Path } from "react-native-svg"
import { MARK_RING, MARK_SIGNAL, MARK_VIEW_BOX } from "../../theme/brand/wordmarkShapes"
import { useStewardPalette } from "../../theme/steward/stewardPalette"
import { useIsStill } from "../../theme/useIsStill"

/** The steps of a loop. One with the same opacity as the step before it is a pause. */
const FLICKER: ReadonlyArray<readonly [opacity: number, durationMs: number]> = [
  [0.28, 140],
  [0.95, 140],
  [0.4, 168],
  [1, 168],
  [1, 392],
  [0.35, 112],
  [1, 140],
  [1, 140]
]

const flickering = () =>
  withRepeat(
    withSequence(
      ReduceMotion.Never,
      ...FLICKER.map(([opacity, duration]) =>
        withTiming(opacity, { duration, easing: Easing.linear, reduceMotion: ReduceMotion.Never })
      )
    ),
    -1,
    false,
    undefined,
    ReduceMotion.Never
  )

/** The `signalColor` of a mark that is drawn on a filled button. */
export const stewardInvertedMarkSignalColor = (dark: boolean): string => (dark ? "#1d4ed8" : "#60a5fa")

interface StewardWorkMarkProps {
  readonly size?: number
  readonly ringColor?: string
  readonly signalColor?: string
}

/** The logo's mark, whose signal flickers: the steward is at work. */
export function StewardWorkMark({ ringColor, signalColor, size = 16 }: StewardWorkMarkProps) {
  const palette = useStewardPalette()
  const opacity = useSharedValue(1)
  const isStill = useIsStill()
  useEffect(() => {
    if (isStill) return
    opacity.value = flickering()
    return () => {
      cancelAnimation(opacity)
      opacity.value = 1
    }
  }, [isStill, opacity])
  const signal = useAnimatedStyle(() => ({ opacity: opacity.value }))
  return (
    <View
      accessible
      accessibilityRole="progressbar"
      accessibilityLabel="梧岚处理中"
      style={{ width: size, height: size }}
    >
      <Svg width={size} height={size} viewBox={MARK_VIEW_BOX}>
        <Path d={MARK_RING} fill={ringColor ?? palette.fgPrimary} fillRule="evenodd" />
      </Svg>
      <Animated.View pointerEvents="none" style={[StyleSheet.absoluteFill, signal]}>
        <Svg width={size} height={size} viewBox={MARK_VIEW_BOX}>
          <Path d={MARK_SIGNAL} fill={signalColor ?? palette.signal} />
        </Svg>
      </Animated.View>
    </View>
  )
}
