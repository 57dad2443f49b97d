import type { MenuPoint } from "../../../platform/screen/contextMenu"
import type { SymbolName } from "../../icons/symbolIcons"

/** One button behind a row. */
export interface SwipeAction {
  readonly accessibilityLabel: string
  readonly icon: SymbolName
  readonly label: string
  /** Is told where it was pressed, for a menu that opens there. */
  readonly onPress: (at: MenuPoint) => void
}

/** What a row has behind it: nearest to the row what a long swipe does, then what only its button does. */
export interface SwipePlan {
  readonly primary: SwipeAction | null
  readonly secondary: SwipeAction | null
}

export const BUTTON_WIDTH = 58

/** So much of the buttons has to show for the row to stay open. */
const OPENS_AT = 0.42

export interface SwipeWidths {
  /** Of the buttons. */
  readonly panel: number
  readonly opensAt: number
  /** From here on letting go does what the first button does. Null where there is none. */
  readonly commitsAt: number | null
}

export const swipeWidths = ({ primary, secondary }: SwipePlan, listWidth: number): SwipeWidths => {
  const slots = secondary ? 2 * BUTTON_WIDTH : BUTTON_WIDTH
  return {
    panel: primary && secondary ? slots : BUTTON_WIDTH,
    opensAt: OPENS_AT * slots,
    commitsAt: primary ? Math.max(slots + 44, 0.58 * listWidth) : null
  }
}

/** What letting go does, by the way the row has come and not by how fast. */
export const releaseOf = (
  reveal: number,
  { commitsAt, opensAt }: SwipeWidths
): "commit" | "open" | "close" => {
  "worklet"
  if (commitsAt !== null && reveal >= commitsAt) return "commit"
  return reveal > opensAt ? "open" : "close"
}
