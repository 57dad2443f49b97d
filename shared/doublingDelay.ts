/**
 * Gives how many milliseconds to wait after a number of failures in a row: `first`, then twice as long each time, but
 * never more than `longest`.
 */
export const doublingDelay =
  (first: number, longest: number) =>
  (failures: number): number =>
    Math.min(first * 2 ** Math.max(0, failures - 1), longest)
