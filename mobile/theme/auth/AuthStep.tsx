import { useEffect } from "react"
import { View, type ViewStyle } from "react-native"
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming
} from "react-native-reanimated"
import { SymbolView } from "../icons/SymbolView"
import { AuthText } from "./AuthParts"
import { type AuthStepState, authStepLabel } from "./authStepLabel"
import { type AuthPalette, useAuthPalette } from "./authStyle"

const BADGE = 26
const GAP = 14
const TURN_MS = 1000

const circle: ViewStyle = {
  width: BADGE,
  height: BADGE,
  borderRadius: BADGE / 2,
  alignItems: "center",
  justifyContent: "center"
}

/** A quarter of a ring that spins while a step is under way. */
function SignalArc({ size, color }: { readonly size: number; readonly color: string }) {
  const turn = useSharedValue(0)
  useEffect(() => {
    turn.value = withRepeat(withTiming(360, { duration: TURN_MS, easing: Easing.linear }), -1)
    return () => cancelAnimation(turn)
  }, [turn])
  const turning = useAnimatedStyle(() => ({ transform: [{ rotate: `${turn.value}deg` }] }))
  return (
    <Animated.View
      style={[
        {
          position: "absolute",
          width: size,
          height: size,
          borderRadius: size / 2,
          borderWidth: 2,
          borderColor: "transparent",
          borderTopColor: color
        },
        turning
      ]}
    />
  )
}

function Badge({
  state,
  index,
  palette
}: {
  readonly state: AuthStepState
  readonly index: number
  readonly palette: AuthPalette
}) {
  switch (state) {
    case "done":
      return (
        <View style={[circle, { backgroundColor: palette.foreground }]}>
          <SymbolView name="checkmark" size={14} tintColor={palette.background} />
        </View>
      )
    case "active":
      return (
        <View style={circle}>
          <View style={[circle, { position: "absolute", borderWidth: 2, borderColor: palette.ring }]} />
          <SignalArc size={BADGE} color={palette.signal} />
        </View>
      )
    case "pending":
      return <View style={[circle, { borderWidth: 1.5, borderColor: palette.ring }]} />
    default:
      return (
        <View style={[circle, { backgroundColor: palette.surface }]}>
          <AuthText style={{ color: palette.foreground, fontSize: 13, fontWeight: "600" }}>
            {index + 1}
          </AuthText>
        </View>
      )
  }
}

/** One row of a list of steps. */
export function AuthStep({
  index,
  title,
  detail,
  trailing,
  state,
  first = false
}: {
  /** The position in the list of steps, from 0. */
  readonly index: number
  readonly title: string
  readonly detail?: string | undefined
  readonly trailing?: string | undefined
  readonly state: AuthStepState
  readonly first?: boolean
}) {
  const palette = useAuthPalette()
  return (
    <View
      accessible
      accessibilityRole={state === "number" ? "text" : undefined}
      accessibilityLabel={authStepLabel({ title, detail, trailing, state })}
      style={{ flexDirection: "row", alignItems: "center", gap: GAP, paddingVertical: 13 }}
    >
      {first ? null : (
        <View
          style={{
            position: "absolute",
            top: 0,
            start: BADGE + GAP,
            end: 0,
            height: 1,
            backgroundColor: palette.separator
          }}
        />
      )}
      <Badge state={state} index={index} palette={palette} />
      <View style={{ flex: 1 }}>
        <AuthText
          style={{
            color: state === "pending" ? palette.muted : palette.foreground,
            fontSize: 16,
            lineHeight: 23,
            fontWeight: "500"
          }}
        >
          {title}
        </AuthText>
        {detail ? (
          <AuthText style={{ color: palette.muted, fontSize: 13, lineHeight: 18, marginTop: 2 }}>
            {detail}
          </AuthText>
        ) : null}
      </View>
      {trailing ? (
        <AuthText style={{ color: palette.muted, fontSize: 13, fontVariant: ["tabular-nums"] }}>
          {trailing}
        </AuthText>
      ) : null}
    </View>
  )
}
