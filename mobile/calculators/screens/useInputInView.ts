import { type ComponentRef, useCallback, useEffect, useRef, useState } from "react"
import type {
  FocusEvent,
  LayoutChangeEvent,
  NativeScrollEvent,
  NativeSyntheticEvent,
  ScrollView,
  View
} from "react-native"
import { computeVisibleInputScrollDelta } from "../../theme/visibleInput"

/** The gap between the input and whatever covers the foot of the screen. */
const GAP = 16

/** The least room for the field that is typed into. With less, as on a phone held sideways, the keyboard covers the dock. */
const FIELD_ROOM = 64

/** A shorter way would not be noticed. */
const SMALLEST_SCROLL = 2

type Measurable = Pick<ComponentRef<typeof View>, "measureInWindow">

/**
 * Scrolls the input that is typed into to where it can be seen, whenever another one is entered or what covers the
 * foot of the screen changes. Without a keyboard nothing is moved.
 */
export const useInputInView = ({
  keyboardHeight,
  dockHeight
}: {
  readonly keyboardHeight: number
  readonly dockHeight: number
}) => {
  const screen = useRef<ComponentRef<typeof View>>(null)
  const scrollView = useRef<ComponentRef<typeof ScrollView>>(null)
  const scrollOffset = useRef(0)
  const focusedInput = useRef<Measurable>(null)
  const [screenHeight, setScreenHeight] = useState(0)
  const heightAboveKeyboard = screenHeight - keyboardHeight - GAP
  const hasRoomForDock = keyboardHeight === 0 || heightAboveKeyboard - dockHeight >= FIELD_ROOM
  const visibleHeight = keyboardHeight === 0 ? 0 : heightAboveKeyboard - (hasRoomForDock ? dockHeight : 0)

  const reveal = useCallback(() => {
    if (visibleHeight <= 0) return
    // What has just changed around the input is laid out in the next frame.
    requestAnimationFrame(() => {
      const input = focusedInput.current
      input?.measureInWindow((_x, inputTop, _width, inputHeight) =>
        screen.current?.measureInWindow((_left, topBoundary) => {
          if (focusedInput.current !== input) return
          const bottomBoundary = topBoundary + visibleHeight
          const delta = computeVisibleInputScrollDelta({
            inputTop,
            inputHeight,
            topBoundary,
            bottomBoundary
          })
          if (Math.abs(delta) < SMALLEST_SCROLL) return
          scrollView.current?.scrollTo({ y: Math.max(0, scrollOffset.current + delta), animated: true })
        })
      )
    })
  }, [visibleHeight])

  useEffect(reveal, [reveal])

  return {
    hasRoomForDock,
    screen: {
      ref: screen,
      onLayout: ({ nativeEvent }: LayoutChangeEvent) => setScreenHeight(nativeEvent.layout.height)
    },
    scrollView: {
      ref: scrollView,
      scrollEventThrottle: 16,
      onScroll: ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
        scrollOffset.current = nativeEvent.contentOffset.y
      }
    },
    /** Props for the view around all inputs. */
    inputs: {
      onFocus: ({ target }: FocusEvent) => {
        focusedInput.current = target as unknown as Measurable
        reveal()
      },
      onBlur: () => {
        focusedInput.current = null
      }
    }
  }
}
