/** How many milliseconds to wait after so many failures in a row: the first time so many, then twice as many each time. */
export const doublingDelay =
  (first: number, longest: number) =>
  (failures: number): number =>
    Math.min(first * 2 ** Math.max(0, failures - 1), longest)
