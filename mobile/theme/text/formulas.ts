import { entryOf } from "@quarnix/shared/entryOf"

// Agents write sums as programs set them: "\frac{本金 \times 3.45\%}{365}". Read in one line, they are sums again.

/**
 * An amount in dollars is no formula, and "\[2026\]" are brackets: one has a command in it. None is longer than some lines.
 */
const FORMULA =
  /\$\$(?=[^$]*\\[a-z%])([^$]{1,600})\$\$|\$(?=[^$\n]*\\[a-z%])([^$\n]{1,300})\$(?!\d)|\\\[((?:(?!\\[[\]])[^]){1,600})\\\]|\\\(((?:(?!\\[()]).){1,300})\\\)/gi
const FORMULA_HERE = new RegExp(`^(?:${FORMULA.source})`, "i")

const COMMAND = /\\[a-z%]/i

/** What only says how its words are set. */
const SETTING = /\\(?:text|mathrm|mathbf|operatorname|boxed)\s*\{([^{}]*)\}/g
const SPACING = /\\(?:left|right|displaystyle|[bB]igg?[lr]?)(?![a-z])|\\[,;!]/gi
const FRACTION = /\\[dt]?frac\s*\{([^{}]*)\}\s*\{([^{}]*)\}/g
const RAISED = /([\^_])\{([^{}]*)\}/g
const SIGNS: Readonly<Record<string, string>> = {
  times: "×",
  cdot: "·",
  div: "÷",
  pm: "±",
  le: "≤",
  leq: "≤",
  ge: "≥",
  geq: "≥",
  ne: "≠",
  neq: "≠",
  approx: "≈",
  sum: "∑",
  quad: " ",
  qquad: " ",
  ldots: "…",
  cdots: "…"
}

/** "本金+利息" over 365 is another sum without brackets. */
const asPart = (text: string): string => {
  const part = text.trim()
  return /[-+*/×÷·^]/.test(part) ? `(${part})` : part
}

/** Undefined where it says more than a line can. */
const formulaAsWords = (formula: string): string | undefined => {
  let words = formula
    .replace(SETTING, "$1")
    .replace(SPACING, "")
    .replace(/\\([a-z]+)(?![a-z])/gi, (command, name: string) => entryOf(SIGNS, name) ?? command)
  for (let before = ""; before !== words;) {
    before = words
    words = words
      .replace(RAISED, (_, sign: string, text: string) => sign + asPart(text))
      .replace(FRACTION, (_, above: string, below: string) => `${asPart(above)}/${asPart(below)}`)
  }
  words = words.replace(/\\\\/g, "\n").replace(/\\([%$#&_{}])/g, "$1")
  return words.includes("\\") ? undefined : words.replace(/[^\S\n]+/g, " ").trim()
}

const read = (found: ReadonlyArray<string | undefined>): string | undefined => {
  const formula = found.slice(1, 5).find((each) => each !== undefined)
  return formula !== undefined && COMMAND.test(formula) ? formulaAsWords(formula) : undefined
}

/** The formula with which a text begins, and how it is read. */
export const formulaAt = (text: string): { readonly raw: string; readonly words: string } | undefined => {
  if (!/^(?:\$|\\[[(])/.test(text)) return undefined
  const found = FORMULA_HERE.exec(text)
  const words = found === null ? undefined : read(found)
  return words === undefined ? undefined : { raw: found![0], words }
}

export const withFormulasAsWords = (text: string): string =>
  text.replace(FORMULA, (...found: ReadonlyArray<string>) => read(found) ?? found[0]!)

/** One that has begun at the end of a text, and may be read once all of it is there. */
const HALF = /(?:\$\$[^$]{0,600}|\$(?:[^\d\s$][^$\n]{0,60})?|\\\[[^]{0,600}|\\\(.{0,300})$/

/** Where a text ends before a formula that is only half written. */
export const endBeforeHalfFormula = (text: string): number => {
  const half = text.replace(FORMULA, (formula) => "a".repeat(formula.length)).search(HALF)
  return half < 0 ? text.length : half
}
