import { createRequire } from "node:module"
import type { ContextType, ReactElement } from "react"
import { afterEach, beforeEach, expect, it, vi } from "vitest"
import { SwipeArea } from "./SwipeArea"
import { SwipeContext } from "./swipeContext"
import { BUTTON_WIDTH } from "./swipeRules"

/** The gesture's events, which Android tells at once, on the thread that draws. */
type Gesture = Record<
  "onActivate" | "onBegin" | "onDeactivate" | "onUpdate",
  (event: { readonly canceled: boolean; readonly translationX: number }) => void
>

/** What the app's own thread has yet to do. */
const waiting: Array<() => void> = []
/** The touches of which that thread has yet to hear. Android then tells it of all at once, before anything else. */
const touches: Array<() => void> = []
let gesture: Gesture
let onTouch: (() => void) | undefined
let area: NonNullable<ContextType<typeof SwipeContext>>

vi.mock("react-native", () => ({
  useWindowDimensions: () => ({ width: 390 }),
  View: ({ children, onTouchStartCapture }: { children: ReactElement; onTouchStartCapture?: () => void }) => {
    onTouch = onTouchStartCapture
    return children
  }
}))
vi.mock("react-native-gesture-handler", () => ({
  GestureDetector: ({ children }: { children: ReactElement }) => children,
  usePanGesture: (given: Gesture) => (gesture = given)
}))
vi.mock("react-native-reanimated", () => ({
  useAnimatedStyle: () => ({}),
  useSharedValue: (value: unknown) => ({ value }),
  withDelay: (_after: number, end: number) => end,
  withSpring: (end: number) => end
}))
vi.mock("react-native-worklets", () => ({
  scheduleOnRN: <Given extends ReadonlyArray<unknown>>(work: (...given: Given) => void, ...given: Given) =>
    void waiting.push(() => work(...given))
}))

/** The one way to draw something in Node. Its types are not installed. */
const { renderToStaticMarkup } = createRequire(import.meta.url)("react-dom/server") as {
  readonly renderToStaticMarkup: (element: ReactElement) => string
}

const ticked = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  ticked.mockClear()
  renderToStaticMarkup(
    <SwipeArea>
      <SwipeContext.Consumer>
        {(given) => {
          area = given!
          return null
        }}
      </SwipeContext.Consumer>
    </SwipeArea>
  )
})
afterEach(() => void vi.useRealTimers())

const catchUp = () => {
  while (touches.length > 0) touches.shift()!()
  while (waiting.length > 0) waiting.shift()!()
}

/** A finger comes down on a to-do, or on a hearing, which cannot be swiped. */
const touch = (row: "hearing" | "next to-do" | "to-do") => {
  vi.advanceTimersByTime(100)
  gesture.onBegin({ canceled: false, translationX: 0 })
  touches.push(() => {
    onTouch?.()
    const tick = () => ticked(row)
    if (row !== "hearing")
      area.touch(row, [{ accessibilityLabel: "办结", icon: "checkmark", label: "办结", onPress: tick }])
  })
}

/**
 * The finger moves to the left and leaves the screen. The app's own thread is busy until `busyFor` of these four events are over. With
 * more than four, it is still busy afterwards.
 */
const swipe = (distance: number, busyFor: number) => {
  const events = ["onActivate", "onUpdate", "onUpdate", "onDeactivate"] as const
  for (const [index, event] of events.entries()) {
    if (index === busyFor) catchUp()
    gesture[event]({ canceled: false, translationX: (-distance * Math.min(index, 2)) / 2 })
  }
  if (busyFor <= events.length) catchUp()
}

it.each([0, 1, 3, 4])(
  "a quick swipe does the same on a phone that is busy for %i of its events",
  (busyFor) => {
    touch("to-do")
    swipe(40, busyFor)
    expect(area.offset.value).toBe(-BUTTON_WIDTH)
    expect(ticked).not.toHaveBeenCalled()

    area.close()
    touch("to-do")
    swipe(250, busyFor)
    expect(ticked).toHaveBeenCalledOnce()
  }
)

it.each([0, 1, 3, 4])(
  "a swipe on a hearing does not tick the to-do that was touched before, though the phone is busy for %i of its events",
  (busyFor) => {
    touch("to-do")
    touch("hearing")
    swipe(250, busyFor)
    expect(ticked).not.toHaveBeenCalled()
  }
)

it.each([
  ["had heard of", true, ["to-do"]],
  ["had not heard of", false, []]
])(
  "a swipe that the phone %s ticks no other to-do, though a finger is there before the phone has time",
  (_, isHeard, expected) => {
    for (const next of ["next to-do", "hearing"] as const) {
      ticked.mockClear()
      touch("to-do")
      if (isHeard) catchUp()
      swipe(250, Infinity)
      touch(next)
      catchUp()
      expect(ticked.mock.calls.flat()).toEqual(expected)
    }
  }
)

it("of two quick swipes on a busy phone, the second ticks its to-do once", () => {
  touch("to-do")
  swipe(250, Infinity)
  touch("next to-do")
  swipe(250, 4)
  expect(ticked.mock.calls).toEqual([["next to-do"]])
})

it("a row stays open though the phone hears of the next touch before it can show the buttons", () => {
  touch("to-do")
  catchUp()
  swipe(40, Infinity)
  touch("hearing")
  catchUp()
  // Only a row that is open can be closed.
  expect(area.close(0, "to-do")).toBe(true)
})
