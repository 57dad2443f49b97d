import type { QuickStoredTurn } from "../store/quickConversations"

type Question = QuickStoredTurn["turn"]["user"]

/** What was read in the papers counts, too: all pictures that are pasted have one name, and so may the papers of two clients. */
const contentOf = ({ attachments, text }: Question): string =>
  JSON.stringify([text, ...attachments.flatMap(({ name, ocrText }) => [name, ocrText])])

export const isSameQuestion = (one: Question, other: Question): boolean => contentOf(one) === contentOf(other)

const cameFurther = (one: QuickStoredTurn, other: QuickStoredTurn): boolean =>
  one.turn.answer.text.length > other.turn.answer.text.length

/** Whether a new answer to the same question takes the place of this turn. */
const lacksAnswer = ({ status, turn }: QuickStoredTurn): boolean =>
  status === "failed" || (status === "stopped" && turn.answer.text.trim() === "")

/**
 * Shows a question only once if it was asked again after its answer failed. The new answer is shown, unless it broke off earlier
 * than the old one.
 */
export const lastAttempts = (turns: ReadonlyArray<QuickStoredTurn>): ReadonlyArray<QuickStoredTurn> => {
  const shown: Array<QuickStoredTurn> = []
  for (const next of turns) {
    const before = shown.at(-1)
    if (before && lacksAnswer(before) && isSameQuestion(before.turn.user, next.turn.user)) {
      const hasEndedBadly = next.status === "failed" || next.status === "stopped"
      if (hasEndedBadly && cameFurther(before, next)) continue
      shown.pop()
    }
    shown.push(next)
  }
  return shown
}
