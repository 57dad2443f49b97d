/**
 * For what a journey begins to wait for before the step that brings it about. If that step fails, nobody awaits this any more, and
 * it must not fail the journey's second try as an error that was never caught.
 */
export const awaitedLater = <Result>(waiting: Promise<Result>): Promise<Result> => {
  waiting.catch(() => undefined)
  return waiting
}
