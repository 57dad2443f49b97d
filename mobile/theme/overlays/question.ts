/** One question at a time, asked from anywhere in the app and drawn by a host that stands above all screens. */
export const createQuestion = <Request>() => {
  let shown: Request | null = null
  let draw: ((request: Request | null) => void) | null = null

  const show = (request: Request | null) => {
    shown = request
    draw?.(request)
  }

  return {
    /** A question that is still open gives way, and none of its callbacks runs. */
    ask: (request: Request): void => {
      if (draw) show(request)
    },
    /** Takes away the question that is open. None of its callbacks runs. */
    drop: (): void => show(null),
    answer: (request: Request, runCallback: () => void): void => {
      // A second press while the dialog leaves the screen answers nothing.
      if (shown !== request) return
      // Hidden first: the callback may ask the next question, and one that throws must not leave this one up.
      show(null)
      runCallback()
    },
    /** Draws the questions from now on, until the returned function is called. */
    host: (host: (request: Request | null) => void): (() => void) => {
      draw = host
      return () => {
        if (draw !== host) return
        draw = null
        shown = null
      }
    }
  }
}

export type Question<Request> = ReturnType<typeof createQuestion<Request>>
