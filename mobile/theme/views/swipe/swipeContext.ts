import { createContext, use } from "react"
import type { SharedValue, useAnimatedStyle } from "react-native-reanimated"
import type { SwipePlan } from "./swipeRules"

export interface SwipedRow {
  readonly id: string
  readonly plan: SwipePlan
}

interface Swipe {
  /** The row that is open or moving. */
  readonly swiped: SwipedRow | null
  readonly offset: SharedValue<number>
  readonly slide: ReturnType<typeof useAnimatedStyle>
  readonly listWidth: number
  /** To be called when a finger comes down on a row: this may become a swipe. */
  readonly touch: (id: string, plan: SwipePlan) => void
  /** To be called when a menu opens while the finger is still down: no row follows the finger any more. */
  readonly letGo: () => void
  /**
   * Closes the open row after `after` ms; with `only`, no other row than that one. Returns whether it was open: the tap that
   * closed it should then do nothing else.
   */
  readonly close: (after?: number, only?: string) => boolean
}

export const SwipeContext = createContext<Swipe | null>(null)

/** The swipes of the list around this view. Null if its rows cannot be swiped. */
export const useSwipe = (): Swipe | null => use(SwipeContext)

/** The background of a row, which covers the buttons behind it. */
export const RowSurfaceContext = createContext<"bg-screen" | "bg-drawer">("bg-screen")
