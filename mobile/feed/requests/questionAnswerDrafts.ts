import type { PendingQuestion, PendingQuestionOption } from "./pendingRequests"

// The user's work on the answer to one question: options that were chosen, and her own words. Neither puts the other
// aside, because what is out of sight would be missing in the answer without a sign.

export interface PendingUserInputDraft {
  /** As typed. */
  readonly customAnswer?: string
  /** In the order in which they were chosen. */
  readonly selectedOptionValues?: ReadonlyArray<string>
  readonly attachmentCount?: number
  /** Attached files that cannot be sent yet. */
  readonly attachmentsBlocked?: boolean
}

type PendingUserInputAnswer = string | ReadonlyArray<string>

const NO_DRAFT: PendingUserInputDraft = {}

/** The value that stands for an option in a draft. */
export const questionOptionValue = ({ label, value }: PendingQuestionOption): string => value ?? label.trim()

/** The value as the question itself writes it, or undefined if none of its options has it. */
const canonicalValue = ({ options }: PendingQuestion, value: string): string | undefined => {
  if (options.some((option) => option.value === value)) return value
  const label = value.trim()
  const isLabel = (option: PendingQuestionOption) =>
    option.value === undefined && option.label.trim() === label
  return label !== "" && options.some(isLabel) ? label : undefined
}

const validSelections = (
  question: PendingQuestion,
  { selectedOptionValues = [] }: PendingUserInputDraft
): ReadonlyArray<string> => [
  ...new Set(selectedOptionValues.flatMap((value) => canonicalValue(question, value) ?? []))
]

const customAnswerOf = (
  { allowCustomAnswer }: PendingQuestion,
  { customAnswer = "" }: PendingUserInputDraft
): string => (allowCustomAnswer === false ? "" : customAnswer.trim())

const draftOf = (customAnswer = "", selected: ReadonlyArray<string>): PendingUserInputDraft => ({
  customAnswer,
  ...(selected.length > 0 && { selectedOptionValues: selected })
})

/** What the draft answers, or null while it answers nothing. */
export const resolvePendingUserInputAnswer = (
  question: PendingQuestion,
  draft: PendingUserInputDraft = NO_DRAFT
): PendingUserInputAnswer | null => {
  if (draft.attachmentsBlocked === true) return null
  const customAnswer = customAnswerOf(question, draft)
  const selected = validSelections(question, draft)
  const chosen = question.options.filter((option) => selected.includes(questionOptionValue(option)))
  const isUnknown = chosen.some(({ isToldApart, value }) => isToldApart === true && value === undefined)
  if (customAnswer !== "" || isUnknown) {
    // As one text: a list may only name options as the computer does.
    return `${chosen.map(({ label }) => label.trim()).join("、")}\n${customAnswer}`.trim()
  }
  if (selected[0] !== undefined) return question.multiSelect ? selected : selected[0]
  // Files alone are an answer.
  return question.allowCustomAnswer !== false && (draft.attachmentCount ?? 0) > 0 ? "" : null
}

/** The answers by the ids of their questions. Null until every question has one. */
export const buildPendingUserInputAnswers = (
  questions: ReadonlyArray<PendingQuestion>,
  drafts: Readonly<Record<string, PendingUserInputDraft>>
): Readonly<Record<string, PendingUserInputAnswer>> | null => {
  const answers: Record<string, PendingUserInputAnswer> = {}
  for (const question of questions) {
    const answer = resolvePendingUserInputAnswer(question, drafts[question.id])
    if (answer === null) return null
    answers[question.id] = answer
  }
  return answers
}

export const setPendingUserInputCustomAnswer = (
  question: PendingQuestion,
  draft: PendingUserInputDraft = NO_DRAFT,
  text: string
): PendingUserInputDraft => {
  if (question.allowCustomAnswer === false) return draft
  return draftOf(text, validSelections(question, draft))
}

export const isPendingUserInputOptionSelected = (
  question: PendingQuestion,
  draft: PendingUserInputDraft = NO_DRAFT,
  value: string
): boolean => {
  const canonical = canonicalValue(question, value)
  return canonical !== undefined && validSelections(question, draft).includes(canonical)
}

export const togglePendingUserInputOptionSelection = (
  question: PendingQuestion,
  draft: PendingUserInputDraft = NO_DRAFT,
  value: string
): PendingUserInputDraft => {
  const canonical = canonicalValue(question, value)
  if (canonical === undefined) return draft
  const selected = validSelections(question, draft)
  const others = selected.filter((other) => other !== canonical)
  const isTakenBack =
    others.length < selected.length && (question.multiSelect || customAnswerOf(question, draft) !== "")
  const kept = question.multiSelect ? others : []
  return draftOf(draft.customAnswer, isTakenBack ? kept : [...kept, canonical])
}
