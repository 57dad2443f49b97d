/** One line of a compensation, with its amount and how it came about. */
export interface CompensationItem {
  readonly label: string
  readonly cents: number
  readonly formula: string
}

/** An item that the claimant is owed, but whose amount the user still has to look up. No total includes it. */
export interface PendingCompensationItem {
  readonly label: string
  readonly cents: null
  readonly formula: "待填"
  readonly required: true
  readonly reason: string
}
