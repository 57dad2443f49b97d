import type { PendingQuestion } from "../../feed/requests/pendingRequests"
import {
  type PendingUserInputDraft,
  resolvePendingUserInputAnswer
} from "../../feed/requests/questionAnswerDrafts"

/** The one question of a request that is shown. */
interface PendingUserInputPage {
  readonly index: number
  readonly total: number
  readonly question: PendingQuestion
  readonly isFirst: boolean
  readonly isLast: boolean
  readonly currentAnswered: boolean
}

export const resolvePendingUserInputTitle = (reason: string | undefined): string =>
  reason?.trim() || "请你定一下"

export const resolvePendingUserInputPage = (
  questions: ReadonlyArray<PendingQuestion>,
  index: number,
  drafts: Readonly<Record<string, PendingUserInputDraft>>
): PendingUserInputPage | null => {
  const last = questions.length - 1
  const shown = Math.min(Math.max(Number.isFinite(index) ? Math.trunc(index) : 0, 0), last)
  const question = questions[shown]
  return question === undefined
    ? null
    : {
        index: shown,
        total: questions.length,
        question,
        isFirst: shown === 0,
        isLast: shown === last,
        currentAnswered: resolvePendingUserInputAnswer(question, drafts[question.id]) !== null
      }
}

const LOWEST_CARD = 160
const HIGHEST_CARD = 560
const MARGIN = 12

/** The card has the room that is really there: below the header, and above a keyboard that is open. */
export const derivePendingUserInputMaxHeight = (taken: {
  readonly windowHeight: number
  readonly keyboardHeight: number
  readonly navigationHeaderHeight: number
  readonly composerOverlapHeight: number
}): number => {
  const others = [taken.keyboardHeight, taken.navigationHeaderHeight, taken.composerOverlapHeight]
  const free = others.reduce((left, height) => left - Math.max(0, height), taken.windowHeight) - MARGIN
  return Math.min(Math.max(free, LOWEST_CARD), HIGHEST_CARD)
}
