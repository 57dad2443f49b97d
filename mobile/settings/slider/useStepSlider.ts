import { useEffect, useLayoutEffect, useRef } from "react"
import type { AccessibilityActionEvent, KeyDownEvent, LayoutChangeEvent } from "react-native"
import { useCompetingGestures, usePanGesture, useTapGesture } from "react-native-gesture-handler"
import { useSharedValue, withTiming } from "react-native-reanimated"
import { scheduleOnRN } from "react-native-worklets"
import { tick } from "../../platform/screen/tick"
import { fractionAt, fractionOfValue, type SliderScale, valueAtFraction } from "./sliderScale"

const SNAP_ANIMATION = { duration: 120 }

export interface StepSliderInput extends SliderScale {
  readonly value: number
  readonly disabled: boolean
  /** Called once for each gesture, and only with another value. */
  readonly onChange: (value: number) => void
}

const KEYS: Readonly<Record<string, number>> = {
  ArrowRight: 1,
  ArrowUp: 1,
  ArrowLeft: -1,
  ArrowDown: -1,
  Home: -Infinity,
  End: Infinity
}

/**
 * Moves the thumb on the thread that draws the app, and lets it rest on steps. All other code hears of the value only once the
 * gesture has ended. A finger that moves up or down scrolls the page.
 */
export const useStepSlider = ({
  disabled,
  max,
  min,
  onChange,
  step,
  thumbSize,
  value
}: StepSliderInput & { readonly thumbSize: number }) => {
  const scale = { min, max, step }
  const fraction = fractionOfValue(scale, value)
  const width = useSharedValue(0)
  const isDragging = useSharedValue(false)
  const progress = useSharedValue(fraction)

  // What was chosen last, also before it comes back as the value: two quick presses are two steps.
  const latest = useRef({ value, onChange })
  useLayoutEffect(() => {
    latest.current = { value, onChange }
  }, [value, onChange])

  useEffect(() => {
    if (!isDragging.get()) progress.set(withTiming(fraction, SNAP_ANIMATION))
  }, [fraction, isDragging, progress])

  const commit = (next: number) => {
    const { current } = latest
    if (next === current.value) return
    latest.current = { ...current, value: next }
    tick()
    current.onChange(next)
  }

  const stepBy = (steps: number) => {
    if (!disabled) commit(Math.min(max, Math.max(min, latest.current.value + steps * step)))
  }

  const settleAt = (at: number) => {
    "worklet"
    const next = valueAtFraction(scale, at)
    progress.set(withTiming(fractionOfValue(scale, next), SNAP_ANIMATION))
    scheduleOnRN(commit, next)
  }

  const drag = usePanGesture({
    enabled: !disabled,
    activeOffsetX: [-8, 8],
    failOffsetY: [-12, 12],
    onUpdate: ({ x }) => {
      "worklet"
      isDragging.set(true)
      progress.set(fractionAt(x, width.get(), thumbSize))
    },
    onDeactivate: ({ canceled }) => {
      "worklet"
      if (!isDragging.get()) return
      isDragging.set(false)
      if (canceled) progress.set(withTiming(fraction, SNAP_ANIMATION))
      else settleAt(progress.get())
    }
  })
  const tap = useTapGesture({
    enabled: !disabled,
    onActivate: ({ x }) => {
      "worklet"
      settleAt(fractionAt(x, width.get(), thumbSize))
    }
  })

  return {
    gesture: useCompetingGestures(drag, tap),
    progress,
    width,
    onLayout: ({ nativeEvent }: LayoutChangeEvent) => width.set(nativeEvent.layout.width),
    onAccessibilityAction: ({ nativeEvent }: AccessibilityActionEvent) =>
      stepBy(nativeEvent.actionName === "increment" ? 1 : -1),
    onKeyDown: (event: KeyDownEvent) => {
      const steps = KEYS[event.nativeEvent.key]
      if (steps === undefined) return
      event.preventDefault()
      stepBy(steps)
    }
  }
}
