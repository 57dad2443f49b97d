import type { MenuPoint } from "../../../platform/screen/contextMenu"
import type { SymbolName } from "../../icons/symbolIcons"

/** One button behind a row. */
export interface SwipeAction {
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  readonly label: string
  /** Called with the place of the press, for a menu that opens there. */
  readonly onPress: (at: MenuPoint) => void
  /** True if a long swipe does not press this button, though it is the first of its row. */
  readonly onlyByButton?: boolean
  readonly isDestructive?: boolean
}

/** The buttons behind a row, beginning with the one next to the row. A long swipe presses the first. */
export type SwipePlan = ReadonlyArray<SwipeAction>

export const BUTTON_WIDTH = 58

/** The part of the buttons that has to show for the row to stay open. */
const OPENS_AT = 0.42

export interface SwipeWidths {
  /** The width of all buttons. */
  readonly panel: number
  readonly opensAt: number
  /** How far the row has to move so that letting go presses the first button. Null if a long swipe does nothing. */
  readonly commitsAt: number | null
}

/** The button that a long swipe presses. Null if it does nothing. */
export const longSwipeOf = ([first]: SwipePlan): SwipeAction | null =>
  first === undefined || first.onlyByButton === true ? null : first

export const swipeWidths = (plan: SwipePlan, listWidth: number): SwipeWidths => {
  const panel = plan.length * BUTTON_WIDTH
  const hasLongSwipe = longSwipeOf(plan) !== null
  return {
    panel,
    // A row without a long swipe has to move further, so that a finger that only slipped does not uncover its button.
    opensAt: OPENS_AT * (hasLongSwipe ? panel : Math.max(panel, 2 * BUTTON_WIDTH)),
    commitsAt: hasLongSwipe ? Math.max(panel + 44, 0.58 * listWidth) : null
  }
}

/** What happens when the finger lets go. That depends on how far the row has moved, and not on how fast. */
export const releaseOf = (
  reveal: number,
  { commitsAt, opensAt }: SwipeWidths
): "commit" | "open" | "close" => {
  "worklet"
  if (commitsAt !== null && reveal >= commitsAt) return "commit"
  return reveal > opensAt ? "open" : "close"
}
