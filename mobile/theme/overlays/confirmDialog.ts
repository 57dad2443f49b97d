export interface ConfirmRequest {
  readonly title: string
  readonly message?: string | undefined
  readonly confirmText: string
  readonly cancelText?: string | undefined
  readonly destructive?: boolean | undefined
  readonly onConfirm: () => void
  readonly onCancel?: (() => void) | undefined
}

let shown: ConfirmRequest | null = null
let draw: ((request: ConfirmRequest | null) => void) | null = null

const show = (request: ConfirmRequest | null) => {
  shown = request
  draw?.(request)
}

/** Asks for a decision. A question that is still open gives way, and none of its callbacks runs. */
export const showConfirmDialog = (request: ConfirmRequest): void => {
  if (draw) show(request)
}

export const answerConfirmDialog = (request: ConfirmRequest, answer: "confirm" | "cancel"): void => {
  // A second press while the dialog leaves the screen answers nothing.
  if (shown !== request) return
  // Hidden first: the callback may ask the next question, and one that throws must not leave this one up.
  show(null)
  if (answer === "confirm") request.onConfirm()
  else request.onCancel?.()
}

/** Draws the questions from now on, until the result is called. */
export const hostConfirmDialogs = (host: (request: ConfirmRequest | null) => void): (() => void) => {
  draw = host
  return () => {
    if (draw !== host) return
    draw = null
    shown = null
  }
}
