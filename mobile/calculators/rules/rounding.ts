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

/** More a number cannot hold for certain. Behind them 0.35 / 100 is a trace too small, which can cost a cent. */
const CERTAIN_DIGITS = 15

/** A number as it was meant, without what multiplying and dividing left behind its last certain digit. */
export const certain = (value: number): number => Number(value.toPrecision(CERTAIN_DIGITS))

/** Rounds an amount that was computed with decimals to whole cents, halves up. */
export const roundCents = (amount: number): number => {
  const cents = Math.round(certain(amount))
  if (!Number.isSafeInteger(cents)) throw new CalculatorInputError("计算结果超出支持范围")
  return cents
}
