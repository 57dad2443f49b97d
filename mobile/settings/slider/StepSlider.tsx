import { View } from "react-native"
import { GestureDetector } from "react-native-gesture-handler"
import Animated, { useAnimatedStyle } from "react-native-reanimated"
import { joinClasses } from "../../theme/joinClasses"
import { type StepSliderInput, useStepSlider } from "./useStepSlider"

interface StepSliderProps extends StepSliderInput {
  readonly label: string
  readonly valueText: string
  readonly thumbSize: number
  readonly className?: string
  readonly trackClassName: string
  readonly fillClassName: string
  readonly thumbClassName: string
}

/** Chooses a number by dragging, by a touch on the track, by the keyboard or with a screen reader. */
export function StepSlider({
  className,
  fillClassName,
  label,
  thumbClassName,
  thumbSize,
  trackClassName,
  valueText,
  ...input
}: StepSliderProps) {
  const { gesture, progress, width, ...view } = useStepSlider({ ...input, thumbSize })
  const moved = useAnimatedStyle(() => ({
    transform: [{ translateX: progress.get() * Math.max(0, width.get() - thumbSize) }]
  }))
  const filled = useAnimatedStyle(() => ({
    width: thumbSize / 2 + progress.get() * Math.max(0, width.get() - thumbSize)
  }))
  return (
    <GestureDetector gesture={gesture}>
      <View
        {...view}
        accessible
        accessibilityRole="adjustable"
        accessibilityLabel={label}
        accessibilityActions={[
          { name: "increment", label: `增大${label}` },
          { name: "decrement", label: `减小${label}` }
        ]}
        aria-valuemin={input.min}
        aria-valuemax={input.max}
        aria-valuenow={input.value}
        aria-valuetext={valueText}
        aria-disabled={input.disabled}
        tabIndex={input.disabled ? -1 : 0}
        // In a browser the gestures would else keep every touch, also one that scrolls the page.
        className={joinClasses("min-w-[100px] flex-1 cursor-pointer touch-pan-y! justify-center", className)}
      >
        <View className={joinClasses("h-1 overflow-hidden rounded-full", trackClassName)}>
          <Animated.View className={joinClasses("h-full rounded-full", fillClassName)} style={filled} />
        </View>
        <Animated.View
          className={joinClasses("absolute left-0 rounded-full border shadow-sm", thumbClassName)}
          style={[{ width: thumbSize, height: thumbSize }, moved]}
        />
      </View>
    </GestureDetector>
  )
}
