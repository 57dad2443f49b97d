/** The least space below the field while the keyboard is closed. */
const STEWARD_COMPOSER_MIN_CLOSED_BOTTOM = 24
/** The space between the field and the keyboard. */
const STEWARD_COMPOSER_OPENED_GAP = 8

/** How many points of the safe area at the bottom the composer may cover. */
const SAFE_AREA_DISCOUNT = 4

/** The composer and the conversation above it rise with the keyboard by the same height. */
export const stewardComposerKeyboardLayout = ({ safeAreaBottom }: { readonly safeAreaBottom: number }) => {
  const closedBottom = Math.max(safeAreaBottom - SAFE_AREA_DISCOUNT, STEWARD_COMPOSER_MIN_CLOSED_BOTTOM)
  const opened = Math.max(0, closedBottom - STEWARD_COMPOSER_OPENED_GAP)
  return {
    closedBottom,
    openedGap: STEWARD_COMPOSER_OPENED_GAP,
    stickyOffset: { closed: 0, opened },
    chatScrollOffset: opened
  }
}
