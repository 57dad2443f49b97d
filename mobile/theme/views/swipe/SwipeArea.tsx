import { type ReactNode, useRef, useState } from "react"
import { useWindowDimensions, View } from "react-native"
import { GestureDetector, usePanGesture } from "react-native-gesture-handler"
import { useAnimatedStyle, useSharedValue, withDelay, withSpring } from "react-native-reanimated"
import { scheduleOnRN } from "react-native-worklets"
import { haptics } from "../../../platform/screen/haptics"
import { SwipeContext, type SwipedRow } from "./swipeContext"
import { longSwipeOf, releaseOf, type SwipePlan, type SwipeWidths, swipeWidths } from "./swipeRules"

const SPRING = { damping: 26, mass: 0.7, stiffness: 330, overshootClamping: true }

/** The delay before a row closes after a press on its button. By then it has left the list, unless that was refused. */
const CLOSE_AFTER_MS = 450

interface TouchedRow extends SwipeWidths {
  readonly id: string
}

/**
 * Stands around a list whose rows have buttons behind them. One gesture serves all rows, and one row is open at a time:
 * a row at rest costs no more than its views.
 */
export function SwipeArea({ children }: { readonly children: ReactNode }) {
  // Beside other panes it is narrower than the window.
  const [width, setWidth] = useState(useWindowDimensions().width)
  const listWidth = width - 32
  const [swiped, setSwiped] = useState<SwipedRow | null>(null)
  const plan = useRef<SwipedRow | null>(null)
  /** The id of the open row, also known on this thread: asking the one that draws would hold up every tap. */
  const open = useRef<string | null>(null)
  /** Below zero while a row is open. */
  const offset = useSharedValue(0)
  /** Where the row was when the swipe began. Null until the row is known. */
  const start = useSharedValue<number | null>(null)
  const isArmed = useSharedValue(false)
  const touched = useSharedValue<TouchedRow | null>(null)
  const openId = useSharedValue<string | null>(null)

  const show = () => {
    open.current = plan.current?.id ?? null
    setSwiped(plan.current)
  }
  const hide = (id: string) => setSwiped((row) => (row?.id === id ? null : row))
  const arm = () => void haptics.impact("medium").catch(() => undefined)
  const close = (after = 0, only?: string) => {
    const id = open.current
    if (id === null || (only ?? id) !== id) return false
    open.current = null
    openId.value = null
    offset.value = withDelay(
      after,
      withSpring(0, SPRING, (isFinished) => {
        "worklet"
        if (isFinished) scheduleOnRN(hide, id)
      })
    )
    return true
  }
  const letGo = () => {
    touched.value = null
    close()
  }
  const commit = () => {
    longSwipeOf(plan.current?.plan ?? [])?.onPress({ x: 0, y: 0 })
    close(CLOSE_AFTER_MS)
  }

  const follow = ({ translationX }: { readonly translationX: number }) => {
    "worklet"
    const row = touched.value
    if (row === null) return
    if (start.value === null) {
      if (openId.value !== row.id) {
        openId.value = row.id
        offset.value = 0
        scheduleOnRN(show)
      }
      isArmed.value = false
      start.value = offset.value
    }
    offset.value = Math.min(0, start.value + translationX)
    const reaches = row.commitsAt !== null && -offset.value >= row.commitsAt
    if (reaches && !isArmed.value) scheduleOnRN(arm)
    isArmed.value = reaches
  }

  const drag = usePanGesture({
    // Of two fingers on two rows, only one is meant.
    maxPointers: 1,
    // An open row can be pushed back.
    activeOffsetX: swiped ? [-8, 8] : [-8, 10_000],
    failOffsetY: [-10, 10],
    onBegin: () => {
      "worklet"
      // The row under the finger tells of itself a moment later, on a busy phone only during the swipe. Under a mouse, and
      // beside the rows, none does.
      touched.value = null
      start.value = null
    },
    onActivate: follow,
    onUpdate: follow,
    onDeactivate: ({ canceled }) => {
      "worklet"
      // By a second finger, or because something has come over the app: nobody has let go.
      if (canceled) return scheduleOnRN(close)
      const row = touched.value
      if (row === null || start.value === null) return
      const release = releaseOf(-offset.value, row)
      if (release === "commit") scheduleOnRN(commit)
      else if (release === "open") offset.value = withSpring(-row.panel, SPRING)
      else scheduleOnRN(close)
    }
  })
  const slide = useAnimatedStyle(() => ({ transform: [{ translateX: offset.value }] }))

  const touch = (id: string, given: SwipePlan) => {
    plan.current = { id, plan: given }
    touched.value = given.length > 0 ? { id, ...swipeWidths(given, listWidth) } : null
  }
  return (
    <SwipeContext value={{ swiped, offset, slide, listWidth, touch, letGo, close }}>
      <GestureDetector gesture={drag} touchAction="pan-y">
        <View
          className="min-h-0 flex-1"
          onLayout={({ nativeEvent: { layout } }) => layout.width > 0 && setWidth(layout.width)}
        >
          {children}
        </View>
      </GestureDetector>
    </SwipeContext>
  )
}
