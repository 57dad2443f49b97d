import { CalculatorInputError } from "../sceneInput"

/**
 * Rounds an amount of double precision to whole cents, halves up. Labour and work injury claims are computed
 * so, all others in exact quotients. Near half a cent the two can part by a cent: neither replaces the other.
 */
export const roundCents = (amount: number): number => {
  const cents = Math.round(amount)
  if (!Number.isSafeInteger(cents)) throw new CalculatorInputError("计算结果超出支持范围")
  return cents
}
