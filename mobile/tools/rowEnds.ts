/** The second line of a row. What stands at its end says how things are, and stays whole where there is no room for all. */
export interface RowEnds {
  readonly start: string
  readonly end: string
}

/** Parts that are missing are left out. */
export const rowEnds = (...parts: ReadonlyArray<string | null | undefined>): RowEnds => {
  const there = parts.filter(Boolean)
  return there.length > 1
    ? { start: there.slice(0, -1).join(" · "), end: ` · ${there.at(-1)}` }
    : { start: there.join(""), end: "" }
}
