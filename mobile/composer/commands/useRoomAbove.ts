import { type ComponentRef, type RefObject, useEffect, useState } from "react"
import type { View } from "react-native"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { useWindowHeight } from "../../theme/views/useWindowHeight"

/** The height of a screen's header, with a little air below it. */
const HEADER_HEIGHT = 64
/** The least height: the menu's title and its first row. */
const LEAST = 80

/** How much there is between the header and the view. Large letters and an open keyboard leave little of it. */
export const useRoomAbove = (view: RefObject<ComponentRef<typeof View> | null>): number | undefined => {
  const { top } = useSafeAreaInsets()
  const openHeight = useWindowHeight() - useKeyboardHeight()
  const [fromFoot, setFromFoot] = useState<number>()
  useEffect(() => {
    // One frame later, when the keyboard has moved the view.
    const frame = requestAnimationFrame(() => {
      if (view.current !== null) setFromFoot(openHeight - view.current.getBoundingClientRect().top)
    })
    return () => cancelAnimationFrame(frame)
  }, [openHeight, view])
  if (fromFoot === undefined) return undefined
  return Math.max(LEAST, Math.round(openHeight - fromFoot - Math.max(top, 12) - HEADER_HEIGHT))
}
