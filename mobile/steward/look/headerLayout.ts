import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { CHOICE_SIZE, scaledStewardText } from "./textScale"

export const STEWARD_HEADER_HEIGHT = 38
/** The space between the header's buttons and the beginning of a page. */
export const STEWARD_CONTENT_TOP_GAP = 32

const LEAST_ROW_HEIGHT = 46
/** The space above and below the text of a choice in that row. */
const AROUND_CHOICE = 24

/** The height of the row of choices that may stand below the header's buttons. It grows with the text size. */
export const useRowBelowHeight = (): number =>
  Math.max(
    LEAST_ROW_HEIGHT,
    scaledStewardText(CHOICE_SIZE, useAppearancePreferences().letterSize).lineHeight + AROUND_CHOICE
  )

const DEEP_INSET = 40

/** The space above the header's buttons. */
export const useHeaderTop = (): number => {
  const { top } = useSafeAreaInsets()
  return top > DEEP_INSET ? top - 2 : Math.max(top + 6, 12)
}

/** Where the header ends, measured from the top of the screen. */
export const useStewardHeaderBottom = (hasRowBelow = false): number => {
  const rowBelow = useRowBelowHeight()
  return useHeaderTop() + STEWARD_HEADER_HEIGHT + (hasRowBelow ? rowBelow : 0)
}
