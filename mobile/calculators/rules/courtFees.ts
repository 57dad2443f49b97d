import { isCents, requirePositiveCents } from "../cents"
import { CalculatorInputError } from "../sceneInput"
import { divideHalfUp, sumCents, toCents } from "./rounding"

export const COURT_FEE_AUTHORITY = {
  legalBasis: "《诉讼费用交纳办法》第十三条、第十五条、第十六条",
  checkedOn: "2026-08-30"
}

const tier = (upTo: number, perThousand: number, range: string) => ({
  upTo,
  perThousand,
  rate: perThousand / 1000,
  range
})

/** Each tier takes the part of the claim above the tier before it, up to and including its own bound in cents. */
const PROPERTY_FEE_TIERS = [
  tier(1_000_000, 0, "不超过 ¥10,000"),
  tier(10_000_000, 25, "¥10,000 至 ¥100,000"),
  tier(20_000_000, 20, "¥100,000 至 ¥200,000"),
  tier(50_000_000, 15, "¥200,000 至 ¥500,000"),
  tier(100_000_000, 10, "¥500,000 至 ¥1,000,000"),
  tier(200_000_000, 9, "¥1,000,000 至 ¥2,000,000"),
  tier(500_000_000, 8, "¥2,000,000 至 ¥5,000,000"),
  tier(1_000_000_000, 7, "¥5,000,000 至 ¥10,000,000"),
  tier(2_000_000_000, 6, "¥10,000,000 至 ¥20,000,000"),
  tier(Infinity, 5, "超过 ¥20,000,000")
] as const

/** What the lowest tier costs, however small the claim. */
const LOWEST_TIER_FEE_CENTS = 5000

const LABOR_FEE_CENTS = 1000

export interface CourtFeeStep {
  readonly range: string
  /** The cents of the claim that fall into the tier. */
  readonly base: number
  /** A fraction of one; 0 for a flat fee. */
  readonly rate: number
  readonly cents: number
}

interface CourtFeeBreakdown {
  readonly totalCents: number
  readonly steps: ReadonlyArray<CourtFeeStep>
}

const roundedTierCents = (base: number, perThousand: number): number =>
  toCents(divideHalfUp(BigInt(base) * BigInt(perThousand), 1000n))

/** The fee of a property case. Each tier is rounded by itself, the total is not rounded again. */
export const propertyCaseFee = (claimCents: number): CourtFeeBreakdown => {
  requirePositiveCents(claimCents, "标的额")
  const steps: Array<CourtFeeStep> = []
  let bound = 0
  for (const { upTo, perThousand, rate, range } of PROPERTY_FEE_TIERS) {
    if (claimCents <= bound) break
    const base = Math.min(claimCents, upTo) - bound
    const cents = bound === 0 ? LOWEST_TIER_FEE_CENTS : roundedTierCents(base, perThousand)
    steps.push({ range, base, rate, cents })
    bound = upTo
  }
  return { totalCents: sumCents(steps.map((step) => step.cents)), steps }
}

export const laborDisputeFee = (): CourtFeeBreakdown => ({
  totalCents: LABOR_FEE_CENTS,
  steps: [{ range: "劳动争议案件", base: 1, rate: 0, cents: LABOR_FEE_CENTS }]
})

/** Half of a fee, half a cent going up. */
export const halve = (cents: number): number => {
  if (!isCents(cents)) throw new CalculatorInputError("费用必须是非负整数分")
  return toCents(divideHalfUp(BigInt(cents), 2n))
}
