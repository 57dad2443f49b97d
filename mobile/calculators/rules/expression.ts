import { CalculatorInputError } from "../sceneInput"
import {
  add,
  decimal,
  decimalText,
  divide,
  type ExactFraction,
  fraction,
  multiply,
  negate
} from "./exactFraction"

/** Bounds the size of the numbers and the depth of the brackets. */
const MAX_EXPRESSION_LENGTH = 200

/** A number: 1234.5, or 1,234.5 as it is copied from the app's results. */
const FIGURES = /\d{1,3}(?:,\d{3})+(?![\d,])(?:\.\d*)?|\d+(?:\.\d*)?|\.\d+/y

const PERCENT = fraction(1n, 100n)

/**
 * Reads one arithmetic expression by recursive descent, and computes it on the way. From the tightest binding
 * to the loosest: brackets, "%" after a value, the sign, products, sums.
 */
class Parser {
  private readonly source: string
  private cursor = 0

  constructor(source: string) {
    this.source = source.trim()
  }

  parse(): ExactFraction {
    const value = this.expression()
    this.space()
    const rest = this.source.charAt(this.cursor)
    if (rest !== "") throw new CalculatorInputError(`无法识别「${rest}」`)
    return value
  }

  expression(): ExactFraction {
    let value = this.term()
    for (;;) {
      if (this.take("+")) value = add(value, this.term())
      else if (this.take("-")) value = add(value, negate(this.term()))
      else return value
    }
  }

  term(): ExactFraction {
    let value = this.unary()
    for (;;) {
      if (this.take("*") || this.take("×")) value = multiply(value, this.unary())
      else if (this.take("/") || this.take("÷")) value = divide(value, this.unary())
      else return value
    }
  }

  unary(): ExactFraction {
    if (this.take("+")) return this.unary()
    if (this.take("-")) return negate(this.unary())
    let value = this.primary()
    while (this.take("%")) value = multiply(value, PERCENT)
    return value
  }

  primary(): ExactFraction {
    if (this.take("(")) {
      const value = this.expression()
      if (!this.take(")")) throw new CalculatorInputError("缺少右括号")
      return value
    }
    this.take("¥")
    this.space()
    const digits = this.match(FIGURES).replaceAll(",", "")
    if (digits === "") throw new CalculatorInputError("请输入完整算式")
    return decimal(digits)
  }

  /** Steps over a token when it comes next. */
  take(token: string): boolean {
    this.space()
    if (!this.source.startsWith(token, this.cursor)) return false
    this.cursor += token.length
    return true
  }

  space(): void {
    this.match(/\s*/y)
  }

  private match(pattern: RegExp): string {
    pattern.lastIndex = this.cursor
    const text = pattern.exec(this.source)?.[0] ?? ""
    this.cursor += text.length
    return text
  }
}

interface ExactResult {
  readonly result: string
  readonly formula: string
}

export const calculateExpression = (text: string): ExactResult => {
  const source = text.trim()
  if (source === "") throw new CalculatorInputError("请输入算式")
  if (source.length > MAX_EXPRESSION_LENGTH) throw new CalculatorInputError("算式过长")
  const result = decimalText(new Parser(source).parse())
  return { result, formula: `${source} = ${result}` }
}
