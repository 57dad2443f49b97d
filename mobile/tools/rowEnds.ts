/** The second line of a row. Its `end` tells the state, and stays whole where there is no room for both. */
export interface RowEnds {
  readonly start: string
  readonly end: string
}

/** Joins the parts that are there. The last one is the `end`. */
export const rowEnds = (...parts: ReadonlyArray<string | null | undefined>): RowEnds => {
  const there = parts.filter(Boolean)
  return there.length > 1
    ? { start: there.slice(0, -1).join(" · "), end: ` · ${there.at(-1)}` }
    : { start: there.join(""), end: "" }
}
