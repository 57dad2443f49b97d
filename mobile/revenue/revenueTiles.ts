import type { VeskoraRevenueSummary } from "@quarnix/contracts/product/caseMethods"
import { isYuan } from "@quarnix/shared/isYuan"

interface RevenueAmount {
  readonly value: string
  readonly unit: string | null
}

export interface RevenueTile {
  readonly key: "paid" | "pending" | "overdue"
  readonly label: string
  /** Null where no computer has reported its fees. */
  readonly amount: RevenueAmount | null
  readonly danger: boolean
}

/** From this amount on, 万 is the unit. */
const WAN = 10_000

/** Shortens an amount in cents: 1,234,500 gives "1.2" and "万". */
export const formatRevenueAmount = (cents: number, currency = ""): RevenueAmount => {
  const [inWan, inOnes] = isYuan(currency) ? ["万", "元"] : [`万 ${currency}`, ` ${currency}`]
  const yuan = Number.isFinite(cents) ? Math.max(0, cents) / 100 : 0
  if (yuan >= WAN) return { value: `${Math.round(yuan / (WAN / 10)) / 10}`, unit: inWan }
  const whole = Math.round(yuan)
  return { value: `${whole}`, unit: whole === 0 ? null : inOnes }
}

const monthOf = (moment: Date) => moment.getFullYear() * 12 + moment.getMonth()

/** A computer that was last heard of in another month does not know what was paid in this one. */
const isOfAnotherMonth = ({ asOf }: VeskoraRevenueSummary, now: number): boolean => {
  const moment = new Date(asOf)
  return !Number.isNaN(moment.getTime()) && monthOf(moment) !== monthOf(new Date(now))
}

/** What is known of the fees that one computer keeps. */
export interface KeptFees {
  readonly answer: Pick<VeskoraRevenueSummary, "hasAny"> | null
  /** True if the computer's program is too old to report fees. */
  readonly isTooOld: boolean
}

/**
 * Which computer's fees to show, by its position in the list, and how many other computers keep fees too. Where none keeps any,
 * the fees are 0, which is known only once all computers have answered: until then, this gives null.
 */
export const shownFees = (
  computers: ReadonlyArray<KeptFees>
): { readonly position: number; readonly others: number } | null => {
  const keeping = computers.flatMap(({ answer }, position) => (answer?.hasAny === true ? [position] : []))
  if (keeping.length > 0) return { position: keeping[0]!, others: keeping.length - 1 }
  const position = computers.findIndex(({ answer }) => answer !== null)
  const isAllKnown = computers.every(({ answer, isTooOld }) => answer !== null || isTooOld)
  return position !== -1 && isAllKnown ? { position, others: 0 } : null
}

export const revenueTiles = (
  summary: VeskoraRevenueSummary | null,
  now: number
): ReadonlyArray<RevenueTile> => {
  const paidCents = summary === null || isOfAnotherMonth(summary, now) ? undefined : summary.monthPaidCents
  const amount = (cents: number | null | undefined) =>
    cents == null ? null : formatRevenueAmount(cents, summary?.currency)
  return [
    { key: "paid", label: "本月已收", amount: amount(paidCents), danger: false },
    { key: "pending", label: "待收", amount: amount(summary?.pendingCents), danger: false },
    {
      key: "overdue",
      label: "逾期",
      amount: amount(summary?.overdueCents),
      danger: (summary?.overdueCents ?? 0) > 0
    }
  ]
}
