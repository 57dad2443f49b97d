const TOP_TOAST_DEFAULT_DURATION_MS = 1500

let present: ((message: string, durationMs: number) => void) | null = null

/** Shows one short line at the top of the screen, in place of one that is still there. */
export const showTopToast = (message: string, durationMs: number = TOP_TOAST_DEFAULT_DURATION_MS): void =>
  present?.(message, durationMs)

/** Draws the toasts from now on, until the returned function is called. `draw` gets null when a toast's time is over. */
export const hostTopToasts = (draw: (message: string | null) => void): (() => void) => {
  let hiding: ReturnType<typeof setTimeout> | undefined
  const presenter = (message: string, durationMs: number) => {
    clearTimeout(hiding)
    draw(message)
    hiding = setTimeout(() => draw(null), durationMs)
  }
  present = presenter
  return () => {
    clearTimeout(hiding)
    if (present === presenter) present = null
  }
}
