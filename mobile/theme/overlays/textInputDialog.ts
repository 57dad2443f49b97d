import { createQuestion } from "./question"

export interface TextInputRequest {
  readonly title: string
  /** What the field begins with. */
  readonly value: string
  readonly confirmText?: string | undefined
  /** Gets the text as it was typed, maybe none. */
  readonly onConfirm: (text: string) => void
  readonly onCancel?: (() => void) | undefined
}

export const textInputQuestion = createQuestion<TextInputRequest>()

/** Asks for a line of text. A question that is still open gives way, and none of its callbacks runs. */
export const showTextInputDialog = textInputQuestion.ask
