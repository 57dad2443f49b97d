import { createQuestion } from "./question"

export interface TextInputRequest {
  readonly title: string
  /** The text that the field begins with. */
  readonly value: string
  readonly confirmText?: string | undefined
  /** Called with the text as it was typed, which may be empty. */
  readonly onConfirm: (text: string) => void
  readonly onCancel?: (() => void) | undefined
}

export const textInputQuestion = createQuestion<TextInputRequest>()

/** Asks for a line of text. A question that is still open gives way, and none of its callbacks runs. */
export const showTextInputDialog = textInputQuestion.ask
