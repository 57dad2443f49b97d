import type { AnyOperation } from "./commands/operation"

/** What the lawyer has decided about something that a computer keeps. */
export type Decision = AnyOperation & {
  readonly environmentId: string
  readonly id: string
  /** In ISO 8601. */
  readonly decidedAt: string
  /** True while the decision waits for a computer that could not be reached. */
  readonly isQueued: boolean
  /** What the computer answered. */
  readonly reply?: unknown
  /**
   * When the computer had carried it out, as a number from `nextMoment`: answers that were asked for earlier do not show the
   * decision. A later moment if the computer listed the decision only then. Null until it is carried out, 0 if that was before
   * this start.
   */
  readonly doneAt: number | null
  /** True if the computer has carried out the decision, and does not list it yet. */
  readonly isUnlisted?: boolean
}
