import type {
  ProviderApprovalDecision,
  ProviderApprovalOption,
  ProviderUserInputAnswers,
  UserInputAttachments
} from "@quarnix/contracts/orchestration/turnInputs"
import type { UserInputQuestion } from "@quarnix/contracts/providers/runtimeItems"
import { Refused } from "../refusal.ts"

/** What can be said to a request that brings no choices of its own. */
const PLAIN_DECISIONS: ReadonlyArray<ProviderApprovalDecision> = [
  "accept",
  "acceptForSession",
  "decline",
  "cancel"
]

/** Refuses a decision that the request did not offer. Only "cancel" is always possible. */
export const checkDecision = (request: unknown, decision: ProviderApprovalDecision): void => {
  const { options } = request as { readonly options?: ReadonlyArray<ProviderApprovalOption> }
  const offered = options?.map((option) => option.decision) ?? PLAIN_DECISIONS
  if (decision !== "cancel" && !offered.includes(decision)) throw new Refused("这个请求没有这种回答。")
}

const isAnswerTo = (
  { allowCustomAnswer, multiSelect, options }: UserInputQuestion,
  answer: unknown,
  files: number
): boolean => {
  if (typeof answer === "string" && allowCustomAnswer !== false) return answer.trim() !== "" || files > 0
  const chosen = multiSelect === true ? answer : [answer]
  const values = options.map(({ label, value }) => value ?? label)
  return Array.isArray(chosen) && chosen.length > 0 && chosen.every((each) => values.includes(each))
}

/** Refuses what answers another question, or none. */
export const checkAnswers = (
  request: unknown,
  answers: ProviderUserInputAnswers,
  files: UserInputAttachments = {}
): void => {
  const { questions } = request as { readonly questions: ReadonlyArray<UserInputQuestion> }
  const areKnown = [...Object.keys(answers), ...Object.keys(files)].every((id) =>
    questions.some((question) => question.id === id)
  )
  const areAnswered = questions.every((question) =>
    isAnswerTo(question, answers[question.id], files[question.id]?.length ?? 0)
  )
  if (!areKnown || !areAnswered) throw new Refused("这些回答和问题对不上。")
}
