import { QUICK_TITLE_MAX_CHARACTERS } from "@quarnix/contracts/ai/quickConversation"
import { plainLine } from "../../theme/text/plainLine"

/** What a conversation is called until it has a title. Computers know it by this name, too. */
export const QUICK_PLACEHOLDER_TITLE = "新快速问答"

const LONGEST_GIVEN_TITLE = 16

const firstCharacters = (text: string, most: number): string => Array.from(text).slice(0, most).join("")

export const clipQuickTitle = (text: string, most = QUICK_TITLE_MAX_CHARACTERS): string =>
  firstCharacters(text.trim(), most) || QUICK_PLACEHOLDER_TITLE

/** Makes a title from a text, such as the first question. */
export const quickTitleFrom = (text: string): string =>
  clipQuickTitle(plainLine(text) || text, LONGEST_GIVEN_TITLE)

/**
 * A time for a new title. It is always later than the previous title's, even if the clock is behind, because the latest title
 * wins.
 */
export const nextTitleTimestamp = (previous: string | undefined, now: number): string => {
  const before = Date.parse(previous ?? "")
  return new Date(Number.isNaN(before) ? now : Math.max(now, before + 1)).toISOString()
}
