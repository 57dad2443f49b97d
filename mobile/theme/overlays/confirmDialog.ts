import { createQuestion } from "./question"

export interface ConfirmRequest {
  readonly title: string
  readonly message?: string | undefined
  readonly confirmText: string
  readonly cancelText?: string | undefined
  readonly destructive?: boolean | undefined
  readonly onConfirm: () => void
  readonly onCancel?: (() => void) | undefined
}

export const confirmQuestion = createQuestion<ConfirmRequest>()

/** Asks for a decision. A question that is still open gives way, and none of its callbacks runs. */
export const showConfirmDialog = confirmQuestion.ask

export const answerConfirmDialog = (request: ConfirmRequest, answer: "confirm" | "cancel"): void =>
  confirmQuestion.answer(request, () => {
    if (answer === "confirm") request.onConfirm()
    else request.onCancel?.()
  })
