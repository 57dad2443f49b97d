const TURNS = 100

/**
 * Resolves once all that is under way has ended or waits for something outside: a clock, a disk, an answer of the test.
 * Counts turns of the event loop, because on a busy machine a few milliseconds may pass without any.
 */
export const settled = async (): Promise<void> => {
  for (let turn = 0; turn < TURNS; turn++) await new Promise((resolve) => setImmediate(resolve))
}
