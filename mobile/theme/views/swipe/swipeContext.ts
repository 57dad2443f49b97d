import { createContext, use } from "react"
import type { SharedValue, useAnimatedStyle } from "react-native-reanimated"
import type { SwipePlan } from "./swipeRules"

export interface SwipedRow {
  readonly id: string
  readonly plan: SwipePlan
}

interface Swipe {
  /** The row that is open, or on its way. */
  readonly swiped: SwipedRow | null
  readonly offset: SharedValue<number>
  readonly slide: ReturnType<typeof useAnimatedStyle>
  readonly listWidth: number
  /** A finger has come down on a row, which may become a swipe. */
  readonly touch: (id: string, plan: SwipePlan) => void
  /** Whether there was a row to close. A tap that closed one does nothing else. */
  readonly close: (after?: number) => boolean
}

export const SwipeContext = createContext<Swipe | null>(null)

/** Null outside of a list whose rows can be swiped. */
export const useSwipe = (): Swipe | null => use(SwipeContext)

/** What a row lies on, and covers its buttons with. */
export const RowSurfaceContext = createContext<"bg-screen" | "bg-drawer">("bg-screen")
