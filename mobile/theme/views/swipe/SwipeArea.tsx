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
  // Beside other panes, the list is narrower than the window.
  const [width, setWidth] = useState(useWindowDimensions().width)
  const listWidth = width - 32
  const [swiped, setSwiped] = useState<SwipedRow | null>(null)
  /** The row on which a finger came down last, and when this thread heard of it. Null if it came down beside the rows. */
  const last = useRef<{ readonly id: string; readonly heardAt: number } | null>(null)
  /**
   * What stood behind each row when a finger last came down on it, by the row's id. A busy thread may hear of the next touch before
   * it hears that a row has been swiped.
   */
  const plans = useRef(new Map<string, SwipePlan>())
  /** The id of the open row, also known on this thread: asking the one that draws would hold up every tap. */
  const open = useRef<string | null>(null)
  /** How far the open row is moved to the left, as a negative number. */
  const offset = useSharedValue(0)
  /** Where the row was when the swipe began. Null until the row is known. */
  const start = useSharedValue<number | null>(null)
  const beganAt = useSharedValue(0)
  const isArmed = useSharedValue(false)
  const touched = useSharedValue<TouchedRow | null>(null)
  const openId = useSharedValue<string | null>(null)

  const planOf = (id: string) => plans.current.get(id) ?? []
  const show = (id: string) => {
    open.current = id
    setSwiped({ id, plan: planOf(id) })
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
  const forget = () => {
    last.current = null
    touched.value = null
  }
  const letGo = () => {
    forget()
    close()
  }
  const commit = (id: string) => {
    longSwipeOf(planOf(id))?.onPress({ x: 0, y: 0 })
    close(CLOSE_AFTER_MS)
  }
  /**
   * Completes a quick swipe that was over before this thread heard on which row it began, for example because it was still
   * drawing the list after a to-do was ticked.
   */
  const catchUp = (translationX: number, swipeBeganAt: number) => {
    const row = last.current
    // A row that was touched before the swipe is not meant: a mouse swipes without touching one.
    if (row === null || row.heardAt < swipeBeganAt) return
    // A row that was touched after the swipe, for example to scroll the list, is not meant either. A busy thread hears of both
    // touches at once.
    if (beganAt.value !== swipeBeganAt) return
    const widths = swipeWidths(planOf(row.id), listWidth)
    const release = releaseOf((open.current === row.id ? widths.panel : 0) - translationX, widths)
    if (release === "commit") commit(row.id)
    else if (release === "close") close()
    else {
      openId.value = row.id
      offset.value = withSpring(-widths.panel, SPRING)
      show(row.id)
    }
  }

  const follow = ({ translationX }: { readonly translationX: number }) => {
    "worklet"
    const row = touched.value
    if (row === null) return
    if (start.value === null) {
      if (openId.value !== row.id) {
        openId.value = row.id
        offset.value = 0
        scheduleOnRN(show, row.id)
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
    // If two fingers are on two rows, only one of them is meant.
    maxPointers: 1,
    // An open row can be pushed back.
    activeOffsetX: swiped ? [-8, 8] : [-8, 10_000],
    failOffsetY: [-10, 10],
    onBegin: () => {
      "worklet"
      // The row under the finger reports itself a moment later, on a busy phone only during the swipe or after it. Under a mouse,
      // and beside the rows, none does.
      touched.value = null
      start.value = null
      beganAt.value = Date.now()
    },
    onActivate: follow,
    onUpdate: follow,
    onDeactivate: (end) => {
      "worklet"
      // The swipe was ended by a second finger, or by something that has come over the app: nobody has let go.
      if (end.canceled) return scheduleOnRN(close)
      const row = touched.value
      if (row === null) return scheduleOnRN(catchUp, end.translationX, beganAt.value)
      // The row may have reported itself after the last move.
      follow(end)
      const release = releaseOf(-offset.value, row)
      if (release === "commit") scheduleOnRN(commit, row.id)
      else if (release === "open") offset.value = withSpring(-row.panel, SPRING)
      else scheduleOnRN(close)
    }
  })
  const slide = useAnimatedStyle(() => ({ transform: [{ translateX: offset.value }] }))

  const touch = (id: string, given: SwipePlan) => {
    if (given.length === 0) return
    plans.current.set(id, given)
    last.current = { id, heardAt: Date.now() }
    touched.value = { id, ...swipeWidths(given, listWidth) }
  }
  return (
    <SwipeContext value={{ swiped, offset, slide, listWidth, touch, letGo, close }}>
      <GestureDetector gesture={drag} touchAction="pan-y">
        <View
          className="min-h-0 flex-1"
          // Called before the `onTouchStart` of the row, if there is one under the finger.
          onTouchStartCapture={forget}
          onLayout={({ nativeEvent: { layout } }) => layout.width > 0 && setWidth(layout.width)}
        >
          {children}
        </View>
      </GestureDetector>
    </SwipeContext>
  )
}
