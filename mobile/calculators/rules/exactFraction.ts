import { CalculatorInputError } from "../sceneInput"

/** A reduced fraction: the sign stands on the numerator, and zero is 0/1. */
export interface ExactFraction {
  readonly numerator: bigint
  readonly denominator: bigint
}

const DECIMAL_PLACES = 10

const magnitude = (value: bigint): bigint => (value < 0n ? -value : value)

const greatestCommonDivisor = (a: bigint, b: bigint): bigint => {
  let [larger, smaller] = [magnitude(a), magnitude(b)]
  while (smaller !== 0n) [larger, smaller] = [smaller, larger % smaller]
  return larger
}

export const fraction = (numerator: bigint, denominator = 1n): ExactFraction => {
  if (denominator === 0n) throw new CalculatorInputError("不能除以零")
  const divisor = greatestCommonDivisor(numerator, denominator) * (denominator < 0n ? -1n : 1n)
  return { numerator: numerator / divisor, denominator: denominator / divisor }
}

export const add = (a: ExactFraction, b: ExactFraction): ExactFraction =>
  fraction(a.numerator * b.denominator + b.numerator * a.denominator, a.denominator * b.denominator)

export const negate = (value: ExactFraction): ExactFraction => ({
  numerator: -value.numerator,
  denominator: value.denominator
})

export const multiply = (a: ExactFraction, b: ExactFraction): ExactFraction =>
  fraction(a.numerator * b.numerator, a.denominator * b.denominator)

export const divide = (a: ExactFraction, b: ExactFraction): ExactFraction =>
  fraction(a.numerator * b.denominator, a.denominator * b.numerator)

/** Reads a plain decimal text, such as "12", "12.", "12.5" or ".5". */
export const decimal = (text: string, label = "数字"): ExactFraction => {
  const match = /^(\d+)(?:\.(\d*))?$|^\.(\d+)$/.exec(text.trim())
  if (match === null) throw new CalculatorInputError(`${label}格式不正确`)
  const whole = match[1] ?? ""
  const decimals = match[2] ?? match[3] ?? ""
  return fraction(BigInt(whole + decimals), 10n ** BigInt(decimals.length))
}

/** A number that is not negative, as it is written: 0.1 is a tenth, not the nearest that a machine can hold. */
export const exactly = (value: number): ExactFraction => {
  const [digits = "", exponent = "0"] = String(value).split("e")
  const power = fraction(10n ** BigInt(Math.abs(Number(exponent))))
  return Number(exponent) < 0 ? divide(decimal(digits), power) : multiply(decimal(digits), power)
}

export const product = (...factors: ReadonlyArray<number>): ExactFraction =>
  factors.map(exactly).reduce(multiply)

/** The value in units of 10 to the power of minus `places`, half a unit going away from zero. */
const scaled = ({ numerator, denominator }: ExactFraction, places: number): bigint => {
  const units = (2n * magnitude(numerator) * 10n ** BigInt(places) + denominator) / (2n * denominator)
  return numerator < 0n ? -units : units
}

/** Writes a value with at most ten decimals. */
export const decimalText = (value: ExactFraction): string => {
  const units = scaled(value, DECIMAL_PLACES)
  const digits = String(magnitude(units)).padStart(DECIMAL_PLACES + 1, "0")
  const whole = digits.slice(0, -DECIMAL_PLACES)
  const decimals = digits.slice(-DECIMAL_PLACES).replace(/0+$/, "")
  return `${units < 0n ? "-" : ""}${whole}${decimals === "" ? "" : `.${decimals}`}`
}
