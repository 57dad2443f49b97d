import { useEffect } from "react"
import { View } from "react-native"
import Animated, {
  cancelAnimation,
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withRepeat,
  withTiming
} from "react-native-reanimated"
import { AppText } from "../../theme/text/AppText"
import { useIsStill } from "../../theme/useIsStill"
import { RICH_BLOCK_LABELS, type RichBlockKind } from "../blocks/blockKinds"

const RESTING = 0.65
const FAINTEST = 0.3
/**
 * `useIsStill` decides whether the bars move: the animation library only knows what the system said when the app started.
 */
const PULSE = { duration: 800, easing: Easing.inOut(Easing.quad), reduceMotion: ReduceMotion.Never }

const BARS = [
  { width: "72%", delayMs: 0 },
  { width: "88%", delayMs: 120 },
  { width: "54%", delayMs: 240 }
] as const

function SkeletonBar({ delayMs, width }: (typeof BARS)[number]) {
  const opacity = useSharedValue(RESTING)
  const isStill = useIsStill()
  useEffect(() => {
    if (isStill) return
    const pulse = withRepeat(withTiming(FAINTEST, PULSE), -1, true, undefined, ReduceMotion.Never)
    opacity.value = withDelay(delayMs, pulse, ReduceMotion.Never)
    return () => {
      cancelAnimation(opacity)
      opacity.value = RESTING
    }
  }, [delayMs, isStill, opacity])
  const pulsing = useAnimatedStyle(() => ({ opacity: opacity.value }))
  return <Animated.View className="h-2.5 rounded-full bg-border" style={[{ width }, pulsing]} />
}

/** Stands in for a block that is still being written. */
export function PendingRichBlock({ kind }: { readonly kind: RichBlockKind }) {
  const label = `${RICH_BLOCK_LABELS[kind]}生成中`
  return (
    <View
      accessibilityRole="progressbar"
      accessibilityLabel={label}
      className="my-1.5 min-h-22 w-full gap-2.5 rounded-[20px] bg-subtle px-4 py-3.5"
    >
      <AppText className="font-orvel-medium text-sm text-foreground-muted">{label}</AppText>
      {BARS.map((bar) => (
        <SkeletonBar key={bar.delayMs} {...bar} />
      ))}
    </View>
  )
}
