/** One line of a compensation, with its amount and how it came about. */
export interface CompensationItem {
  readonly label: string
  readonly cents: number
  readonly formula: string
}

/** A line that the claimant is owed but whose figure only the user can look up. It counts nothing. */
export interface PendingCompensationItem {
  readonly label: string
  readonly cents: null
  readonly formula: "待填"
  readonly required: true
  readonly reason: string
}
