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
  /** A menu has opened while the finger is still down: where that goes now, no row follows. */
  readonly letGo: () => void
  /** Closes the open row, or does so only if it is this one. True if there was one: the tap that closed it should then do nothing else. */
  readonly close: (after?: number, only?: string) => boolean
}

export const SwipeContext = createContext<Swipe | null>(null)

/** Null outside of a list whose rows can be swiped. */
export const useSwipe = (): Swipe | null => use(SwipeContext)

/** The background of a row, which covers the buttons behind it. */
export const RowSurfaceContext = createContext<"bg-screen" | "bg-drawer">("bg-screen")
