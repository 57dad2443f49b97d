import type { ConnectionPresentation } from "@quarnix/client-runtime/connection/presentation"
import { useEffect } from "react"
import { View } from "react-native"
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming
} from "react-native-reanimated"

type ConnectionPhase = ConnectionPresentation["phase"]

const IDLE = { dot: "#9ca3af", halo: "rgba(156,163,175,0.42)" }
const GOOD = { dot: "#34d399", halo: "rgba(52,211,153,0.48)" }
const BUSY = { dot: "#3b82f6", halo: "rgba(59,130,246,0.48)" }
const BAD = { dot: "#ef4444", halo: "rgba(239,68,68,0.48)" }

const COLOURS: Readonly<Record<ConnectionPhase, typeof IDLE>> = {
  available: IDLE,
  connected: GOOD,
  connecting: BUSY,
  reconnecting: BUSY,
  offline: BAD,
  error: BAD
}

const PULSE_MS = 1100
const FADE_MS = 180

const circle = (diameter: number, color: string) => ({
  width: diameter,
  height: diameter,
  borderRadius: diameter / 2,
  backgroundColor: color
})

/** A dot that shows the state of a computer's connection. What it means stands beside it in words. */
export function ConnectionStatusDot({
  state,
  pulse,
  size = 10
}: {
  readonly state: ConnectionPhase
  /** True for a dot with a halo that widens and fades, again and again. */
  readonly pulse: boolean
  /** The diameter of the dot; the halo takes 4 more on each side. */
  readonly size?: number
}) {
  const progress = useSharedValue(0)
  useEffect(() => {
    progress.value = pulse
      ? withRepeat(withTiming(1, { duration: PULSE_MS, easing: Easing.out(Easing.cubic) }), -1)
      : withTiming(0, { duration: FADE_MS, easing: Easing.out(Easing.quad) })
    return () => cancelAnimation(progress)
  }, [progress, pulse])
  const spreading = useAnimatedStyle(() => ({
    opacity: pulse ? 0.14 + (1 - progress.value) * 0.3 : 0,
    transform: [{ scale: 0.78 + progress.value * 1.16 }]
  }))
  const { dot, halo } = COLOURS[state]
  return (
    <View style={{ width: size + 8, height: size + 8, alignItems: "center", justifyContent: "center" }}>
      <Animated.View style={[circle(size + 4, halo), { position: "absolute" }, spreading]} />
      <View style={circle(size, dot)} />
    </View>
  )
}
