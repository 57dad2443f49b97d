import { useState } from "react"
import { StyleSheet, View } from "react-native"
import { GestureDetector, usePanGesture } from "react-native-gesture-handler"
import { joinClasses } from "../../theme/joinClasses"

const KEY_STEP = 24
const ACTIONS = [
  { name: "increment", label: "加宽面板" },
  { name: "decrement", label: "缩窄面板" }
]

/** The line between two panes, to be dragged. It takes no width of its own. */
export function WorkspacePaneDivider({
  accessibilityLabel,
  currentWidth,
  onResizeBy,
  onResizeEnd,
  onResizeStart,
  resizeDirection
}: {
  readonly accessibilityLabel: string
  readonly currentWidth: number
  /** Whether dragging to the right makes the pane wider, or to the left. */
  readonly resizeDirection: 1 | -1
  readonly onResizeStart: () => void
  /** Called with how much wider the pane is than when the drag began. */
  readonly onResizeBy: (delta: number) => void
  readonly onResizeEnd: () => void
}) {
  const [isHovered, setIsHovered] = useState(false)
  const [isFocused, setIsFocused] = useState(false)
  const [isDragging, setIsDragging] = useState(false)
  const drag = usePanGesture({
    runOnJS: true,
    activeOffsetX: [-4, 4],
    failOffsetY: [-24, 24],
    onActivate: () => {
      setIsDragging(true)
      onResizeStart()
    },
    onUpdate: ({ translationX }) => onResizeBy(translationX * resizeDirection),
    onDeactivate: () => {
      setIsDragging(false)
      onResizeEnd()
    }
  })
  const step = (delta: number) => {
    onResizeStart()
    onResizeBy(delta)
    onResizeEnd()
  }
  const width = Math.round(currentWidth)
  const isLit = isHovered || isFocused || isDragging
  return (
    <GestureDetector gesture={drag}>
      <View
        accessible
        tabIndex={0}
        accessibilityRole="adjustable"
        accessibilityLabel={accessibilityLabel}
        aria-valuenow={width}
        aria-valuetext={`${width} 点宽`}
        accessibilityActions={ACTIONS}
        onAccessibilityAction={({ nativeEvent: { actionName } }) =>
          step(actionName === "increment" ? KEY_STEP : -KEY_STEP)
        }
        onKeyDown={({ nativeEvent: { key } }) => {
          if (key === "ArrowLeft") step(KEY_STEP * -resizeDirection)
          if (key === "ArrowRight") step(KEY_STEP * resizeDirection)
        }}
        onFocus={() => setIsFocused(true)}
        onBlur={() => setIsFocused(false)}
        onPointerEnter={() => setIsHovered(true)}
        onPointerLeave={() => setIsHovered(false)}
        // The area that can be dragged is as wide as a finger. For a mouse it is narrower, so that what lies on both sides can be
        // reached.
        className="z-[100] -mx-[22px] w-11 cursor-pointer web:pointer-fine:-mx-1 web:pointer-fine:w-2 items-center self-stretch outline-none"
      >
        <View
          className={joinClasses("flex-1", isLit ? "bg-primary" : "bg-border opacity-70")}
          style={{ width: isLit ? 2 : StyleSheet.hairlineWidth }}
        />
      </View>
    </GestureDetector>
  )
}
