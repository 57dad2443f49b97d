import { createContext, useContext } from "react"
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  type ScrollViewProps
} from "react-native"
import { listKeyboard } from "../views/listKeyboard"

/**
 * Tells a sheet whether what is in it is scrolled away from its top: then a finger that goes down scrolls, and does not
 * pull the sheet away.
 */
export const SheetScrollContext = createContext<(isScrolled: boolean) => void>(() => undefined)

type ScrollHandlers = Pick<ScrollViewProps, "onMomentumScrollEnd" | "onScroll" | "onScrollEndDrag">

/** The handlers for a scrolling view in a sheet that is not a `ComposerSheetScrollView`. */
export const useComposerSheetScrollReporter = (own: ScrollHandlers = {}) => {
  // With `use` alone, the compiler does not treat this as a hook, and the functions would be new each time.
  const report = useContext(SheetScrollContext)
  const reporting =
    (handler: ScrollHandlers["onScroll"]) => (event: NativeSyntheticEvent<NativeScrollEvent>) => {
      report(event.nativeEvent.contentOffset.y > 0)
      handler?.(event)
    }
  return {
    onScroll: reporting(own.onScroll),
    onScrollEndDrag: reporting(own.onScrollEndDrag),
    onMomentumScrollEnd: reporting(own.onMomentumScrollEnd)
  }
}

export function ComposerSheetScrollView(props: ScrollViewProps) {
  return (
    <ScrollView
      scrollEventThrottle={16}
      {...listKeyboard}
      {...props}
      {...useComposerSheetScrollReporter(props)}
    />
  )
}
