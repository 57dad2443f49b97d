import { useEffect, useEffectEvent, useRef } from "react"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { useWindowHeight } from "../../theme/views/useWindowHeight"
import { computeVisibleInputScrollDelta } from "../../theme/visibleInput"
import type { AskInput } from "../cards/ask/AskTextField"
import type { StewardDesk } from "../desk/stewardDesk"

const GAP = { above: 8, below: 20 }
/** Less than this is not worth a movement. */
const LEAST = 2

/** Keeps the focused field between the header and the keyboard. Call the result with that field, or with null. */
export const useVisibleInput = (
  { parts }: StewardDesk,
  topPadding: number
): ((input: AskInput | null) => void) => {
  const focused = useRef<AskInput>(null)
  const keyboardHeight = useKeyboardHeight()
  const windowHeight = useWindowHeight()
  const show = (covered: number) => {
    const input = focused.current
    if (input === null || covered === 0) return
    requestAnimationFrame(() =>
      input.measureInWindow((_, inputTop, __, inputHeight) => {
        if (focused.current !== input) return
        const distance = computeVisibleInputScrollDelta({
          inputTop,
          inputHeight,
          topBoundary: topPadding + GAP.above,
          bottomBoundary: windowHeight - covered - GAP.below
        })
        if (Math.abs(distance) >= LEAST) parts.list?.scrollBy(distance)
      })
    )
  }
  const showAgain = useEffectEvent(show)
  useEffect(() => showAgain(keyboardHeight), [keyboardHeight])
  return (input) => {
    focused.current = input
    show(keyboardHeight)
  }
}
