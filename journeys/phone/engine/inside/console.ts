const quiet = () => {}

/** Errors that the app has logged since they were last read. */
export const errors: Array<unknown> = []

export const console = {
  assert: quiet,
  debug: quiet,
  error: (...words: ReadonlyArray<unknown>) => void errors.push(...words),
  group: quiet,
  groupCollapsed: quiet,
  groupEnd: quiet,
  info: quiet,
  log: quiet,
  table: quiet,
  trace: quiet,
  warn: quiet
}
