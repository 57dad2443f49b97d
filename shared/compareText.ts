/** Orders texts by their characters, as ids and ISO 8601 times of one time zone want it. */
export const compareText = (a: string, b: string): number => {
  if (a === b) return 0
  return a < b ? -1 : 1
}
