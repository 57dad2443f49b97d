import { type ReactNode, useState } from "react"
import { type LayoutChangeEvent, View } from "react-native"
import {
  GestureDetector,
  usePanGesture,
  usePinchGesture,
  useSimultaneousGestures,
  useTapGesture
} from "react-native-gesture-handler"
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from "react-native-reanimated"
import { scheduleOnRN } from "react-native-worklets"
import { kept, WHOLE, type Zoom, zoomedAt } from "./zoom"

interface ZoomAreaProps {
  /** Called when the contents are pulled down while they are not enlarged. */
  readonly onPullAway: () => void
  readonly children: ReactNode
}

const TWO_TAPS_FACTOR = 2.5
const FAR_ENOUGH = 120

const SMOOTH = { duration: 200 }

/** Lets the user enlarge the contents with two fingers or a double tap, and move them with one finger. */
export function ZoomArea({ children, onPullAway }: ZoomAreaProps) {
  const [frame, setFrame] = useState({ width: 0, height: 0 })
  const scale = useSharedValue(1)
  const x = useSharedValue(0)
  const y = useSharedValue(0)
  const onLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    const { height, width } = nativeEvent.layout
    setFrame({ width, height })
  }

  const now = (): Zoom => {
    "worklet"
    return { scale: scale.value, x: x.value, y: y.value }
  }
  const show = (zoom: Zoom) => {
    "worklet"
    scale.value = zoom.scale
    x.value = zoom.x
    y.value = zoom.y
  }
  const glideTo = (zoom: Zoom) => {
    "worklet"
    scale.value = withTiming(zoom.scale, SMOOTH)
    x.value = withTiming(zoom.x, SMOOTH)
    y.value = withTiming(zoom.y, SMOOTH)
  }

  const pinch = usePinchGesture({
    onUpdate: ({ focalX, focalY, scaleChange }) => {
      "worklet"
      show(zoomedAt(now(), scaleChange, { x: focalX, y: focalY }, frame))
    }
  })
  const pan = usePanGesture({
    maxPointers: 1,
    onUpdate: ({ changeX, changeY }) => {
      "worklet"
      if (scale.value > 1) show(kept({ ...now(), x: x.value + changeX, y: y.value + changeY }, frame))
      else y.value = Math.max(0, y.value + changeY)
    },
    onDeactivate: () => {
      "worklet"
      if (scale.value > 1) return
      if (y.value > FAR_ENOUGH) scheduleOnRN(onPullAway)
      else glideTo(WHOLE)
    }
  })
  const twoTaps = useTapGesture({
    numberOfTaps: 2,
    onActivate: (point) => {
      "worklet"
      glideTo(scale.value > 1 ? WHOLE : zoomedAt(now(), TWO_TAPS_FACTOR, point, frame))
    }
  })
  const zoomed = useAnimatedStyle(() => ({
    transform: [{ translateX: x.value }, { translateY: y.value }, { scale: scale.value }]
  }))
  return (
    <GestureDetector gesture={useSimultaneousGestures(pinch, pan, twoTaps)}>
      <View onLayout={onLayout} collapsable={false} className="min-h-0 flex-1 overflow-hidden">
        <Animated.View className="flex-1" style={zoomed}>
          {children}
        </Animated.View>
      </View>
    </GestureDetector>
  )
}
