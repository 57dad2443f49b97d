import type { UserInputAttachmentAnswerPayload } from "@quarnix/contracts/orchestration/turnInputs"
import { fieldsOf } from "@quarnix/shared/jsonFields"
import { collapsed } from "./collapsed"

/** An answer may be a text, several, or a record around either. */
export const getQuestionAnswerText = (value: unknown): string => {
  if (typeof value === "string") return value
  if (Array.isArray(value)) return value.map(getQuestionAnswerText).filter(Boolean).join(", ")
  return value === null || typeof value !== "object" ? "" : getQuestionAnswerText(fieldsOf(value)["answers"])
}

type Answer = UserInputAttachmentAnswerPayload

const textsOf = ({ answers }: Answer) => Object.values(answers).map(getQuestionAnswerText).filter(Boolean)

const filesOf = ({ attachmentsByQuestionId }: Answer) => Object.values(attachmentsByQuestionId).flat()

/** On one line: what was answered, else what was sent along, else what was asked. */
export const getQuestionAnswerPreview = (answer: Answer): string =>
  collapsed(
    textsOf(answer).join(" · ") ||
      filesOf(answer)
        .map(({ name }) => name)
        .join(", ") ||
      Object.values(answer.questionTextById ?? {}).join(" · ")
  )

export const hasQuestionAnswer = (answer: Answer): boolean =>
  textsOf(answer).length > 0 || filesOf(answer).length > 0
