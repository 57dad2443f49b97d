import { useAtomValue } from "@effect/atom-react/Hooks"
import { useSafeAreaInsets } from "../../platform/screen/safeArea"
import { useAppearancePreferences } from "../../theme/appearance/appearance"
import { useKeyboardHeight } from "../../theme/views/useKeyboardHeight"
import { isStewardStaleAtom } from "../data/stewardCells"
import { stewardsAtom } from "../data/stewardsAtom"
import { stewardComposerKeyboardLayout } from "../look/composerLayout"
import { STEWARD_CONTENT_TOP_GAP, useStewardHeaderBottom } from "../look/headerLayout"
import { scaledStewardText } from "../look/textScale"
import { type StewardDesk, useDesk } from "./stewardDesk"
import { useAnswersInline } from "./useAnswersInline"

/** The space between the header and the banner. */
const BANNER_TOP = 12
/** The height of the banner's button. Two lines of text in the usual size need less. */
const BANNER_HEIGHT = 44
export const BANNER_TEXT = { size: 12.5, lines: 2 }

/** Whether the header has a row to choose among stewards. A conversation about a case has none: its computer is given. */
export const useIsOneOfSeveral = (desk: StewardDesk): boolean => {
  const areSeveral = useAtomValue(stewardsAtom, (stewards) => stewards.length > 1)
  return useDesk(desk, "project") === null && areSeveral
}

/** What the header, the banner and the composer, which all float, leave to the steward's pages. */
export const useStewardRoom = (desk: StewardDesk) => {
  const { bottom } = useSafeAreaInsets()
  const keyboardHeight = useKeyboardHeight()
  const { letterSize } = useAppearancePreferences()
  const bannerLines = BANNER_TEXT.lines * scaledStewardText(BANNER_TEXT.size, letterSize).lineHeight
  const bannerRoom = BANNER_TOP + Math.max(BANNER_HEIGHT, bannerLines) + 2
  const headerBottom = useStewardHeaderBottom(useIsOneOfSeveral(desk))
  const hasBanner = useAtomValue(isStewardStaleAtom(desk.environmentId))
  const answersInline = useAnswersInline(desk)
  const composerHeight = useDesk(desk, "composerHeight")
  const { closedBottom, stickyOffset } = stewardComposerKeyboardLayout({ safeAreaBottom: bottom })
  const bottomClearance = Math.max(composerHeight, closedBottom + 50) + 10
  return {
    bannerTop: headerBottom + BANNER_TOP,
    topPadding: headerBottom + (hasBanner ? bannerRoom : STEWARD_CONTENT_TOP_GAP),
    bottomClearance,
    chatClearance: answersInline
      ? Math.max(bottom, 16) + keyboardHeight
      : bottomClearance + Math.max(0, keyboardHeight - stickyOffset.opened)
  }
}
