import { CalculatorInputError } from "../sceneInput"

/** A quotient of non-negative whole numbers, rounded once: half a cent goes up. */
export const divideHalfUp = (numerator: bigint, denominator: bigint): bigint =>
  (2n * numerator + denominator) / (2n * denominator)

/** Brings an exact amount back to the number that money is kept in. */
export const toCents = (cents: bigint): number => {
  if (cents > Number.MAX_SAFE_INTEGER) throw new CalculatorInputError("计算结果超出支持范围")
  return Number(cents)
}

export const sumCents = (amounts: ReadonlyArray<number>): number =>
  toCents(amounts.reduce((sum, cents) => sum + BigInt(cents), 0n))

/**
 * Rounds an amount of double precision to whole cents, halves up. Labour and work injury claims are computed
 * so, all others in exact quotients. Near half a cent the two can part by a cent: neither replaces the other.
 */
export const roundCents = (amount: number): number => {
  const cents = Math.round(amount)
  if (!Number.isSafeInteger(cents)) throw new CalculatorInputError("计算结果超出支持范围")
  return cents
}
