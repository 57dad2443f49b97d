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

/** What the app's own thread has yet to do. It also hears there on which row a finger came down. */
const waiting: Array<() => void> = []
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
  while (waiting.length > 0) waiting.shift()!()
}

/** A finger comes down on a to-do, or on a hearing, which cannot be swiped. */
const touch = (row: "hearing" | "to-do") => {
  vi.advanceTimersByTime(100)
  gesture.onBegin({ canceled: false, translationX: 0 })
  waiting.push(() => {
    onTouch?.()
    if (row === "to-do")
      area.touch(row, [{ accessibilityLabel: "办结", icon: "checkmark", label: "办结", onPress: ticked }])
  })
}

/** The finger moves to the left and leaves the screen. The app's own thread is busy until `busyFor` of these four events are over. */
const swipe = (distance: number, busyFor: number) => {
  const events = ["onActivate", "onUpdate", "onUpdate", "onDeactivate"] as const
  for (const [index, event] of events.entries()) {
    if (index === busyFor) catchUp()
    gesture[event]({ canceled: false, translationX: (-distance * Math.min(index, 2)) / 2 })
  }
  catchUp()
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
