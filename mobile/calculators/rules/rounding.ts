import { CalculatorInputError } from "../sceneInput"
import type { ExactFraction } from "./exactFraction"

/** A quotient of non-negative whole numbers, rounded once: half a cent goes up. */
export const divideHalfUp = (numerator: bigint, denominator: bigint): bigint =>
  (2n * numerator + denominator) / (2n * denominator)

/** Turns cents back into a number. Throws for an amount that a number cannot hold exactly. */
export const toCents = (cents: bigint): number => {
  if (cents > Number.MAX_SAFE_INTEGER) throw new CalculatorInputError("计算结果超出支持范围")
  return Number(cents)
}

export const sumCents = (amounts: ReadonlyArray<number>): number =>
  toCents(amounts.reduce((sum, cents) => sum + BigInt(cents), 0n))

/** Brings an exact amount to whole cents, rounded once: half a cent goes up. */
export const roundCents = ({ numerator, denominator }: ExactFraction): number =>
  toCents(divideHalfUp(numerator, denominator))
