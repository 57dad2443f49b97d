import { useIsFocused } from "@react-navigation/native"
import { useState } from "react"
import { View } from "react-native"
import Animated from "react-native-reanimated"
import { joinClasses } from "../../theme/joinClasses"
import { AppText } from "../../theme/text/AppText"
import { useIsAppActive } from "../../theme/time/useIsAppActive"
import { useReduceMotion } from "../../theme/useReduceMotion"

const SWEEP_MS = 1350
const PAUSE_MS = 1450

/** The strips that make up the light, with left edge, width and strength. It is brightest in its middle. */
const LIGHT = [
  [0, 12, 0.15],
  [12, 12, 0.55],
  [24, 24, 1],
  [48, 12, 0.55],
  [60, 12, 0.15]
] as const
const SHIMMER_WIDTH = 72

const moving = (from: number, to: number) => ({
  animationName: {
    "0%": { transform: [{ translateX: from }] },
    [`${(100 * SWEEP_MS) / (SWEEP_MS + PAUSE_MS)}%`]: { transform: [{ translateX: to }] },
    "100%": { transform: [{ translateX: to }] }
  },
  animationDuration: SWEEP_MS + PAUSE_MS,
  animationTimingFunction: "linear" as const,
  animationIterationCount: "infinite" as const
})

interface Measured {
  readonly text: string
  readonly width: number
}

interface ShimmeringTextProps {
  readonly text: string
  readonly className?: string | undefined
}

/** Says what is going on right now: again and again a light runs over the words. */
export function ShimmeringText({ className, text }: ShimmeringTextProps) {
  const [measured, setMeasured] = useState<Measured | null>(null)
  const isFocused = useIsFocused()
  const isActive = useIsAppActive()
  const isStill = useReduceMotion()
  const width = measured?.text === text ? measured.width : 0
  const classes = joinClasses("text-base", className)
  return (
    <View className="min-w-0 flex-1 flex-row overflow-hidden">
      <AppText
        numberOfLines={1}
        className={joinClasses(classes, "text-foreground-muted")}
        // Browsers round the width. With a point too few, the last letters would give way to an ellipsis.
        onLayout={({ nativeEvent }) => setMeasured({ text, width: Math.ceil(nativeEvent.layout.width) + 1 })}
      >
        {text}
      </AppText>
      {width > 0 &&
        isFocused &&
        isActive &&
        !isStill &&
        LIGHT.map(([left, strip, opacity]) => (
          <Animated.View
            key={left}
            aria-hidden
            pointerEvents="none"
            className="absolute inset-y-0 overflow-hidden"
            style={[{ left: left - SHIMMER_WIDTH, width: strip, opacity }, moving(0, width + SHIMMER_WIDTH)]}
          >
            <Animated.View
              style={[{ width, marginLeft: SHIMMER_WIDTH - left }, moving(0, -width - SHIMMER_WIDTH)]}
            >
              <AppText numberOfLines={1} className={classes}>
                {text}
              </AppText>
            </Animated.View>
          </Animated.View>
        ))}
    </View>
  )
}
