import { useSafeAreaInsets } from "../../platform/screen/safeArea"

export const STEWARD_HEADER_HEIGHT = 38
/** Between the header's buttons and what a page begins with. */
export const STEWARD_CONTENT_TOP_GAP = 32

/** What may stand below the header's buttons. */
export const ROW_BELOW_HEIGHT = 46

const DEEP_INSET = 40

/** Above the header's buttons. */
export const useHeaderTop = (): number => {
  const { top } = useSafeAreaInsets()
  return top > DEEP_INSET ? top - 2 : Math.max(top + 6, 12)
}

/** Where all that stands in the header ends, from the top of the screen. */
export const useStewardHeaderBottom = (hasRowBelow = false): number =>
  useHeaderTop() + STEWARD_HEADER_HEIGHT + (hasRowBelow ? ROW_BELOW_HEIGHT : 0)
