import { entryOf } from "@quarnix/shared/entryOf"

// Agents write formulas in LaTeX, such as "\frac{本金 \times 3.45\%}{365}". This turns them into text: "(本金 × 3.45%)/365".

/**
 * An amount in dollars is no formula, and "\[2026\]" are brackets: one has a command in it. None is longer than some lines.
 * Without a command, only figures and single letters between two signs are one: "$n = 45$", but not "$100 (HK$ 780)" or
 * "100$, 200$".
 */
const FORMULA = new RegExp(
  [
    String.raw`\$\$([^$]{1,600})\$\$`,
    String.raw`\$(?=[^$\n]*\\[a-z%])([^$\n]{1,300})\$(?!\d)`,
    String.raw`\$(?=[\w(])((?:(?![a-z]{2})[\w ,.{}()+\-*/=<>^%×÷≈≤≥]){0,60}(?:[\d)}%]|(?<=\$)[a-z]))\$(?![\w$])`,
    String.raw`\\\[((?:(?!\\[[\]])[^]){1,600})\\\]`,
    String.raw`\\\(((?:(?!\\[()]).){1,300})\\\)`
  ].join("|"),
  "gi"
)
const FORMULA_HERE = new RegExp(`^(?:${FORMULA.source})`, "i")

const COMMAND = /\\[a-z%]/i

/** Several lines, such as the steps of a sum. "&" marks where they are aligned. */
const LINES = /\\begin\{([a-z]+)\*?\}(?:\{[lcr|\s]+\})?([^]*?)\\end\{\1\*?\}/g
/** Commands that only format the words in their brackets. */
const SETTING = /\\(?:text|textbf|mathrm|mathbf|operatorname|boxed)\s*\{([^{}]*)\}/g
const SPACING = /\\(?:left|right|displaystyle|[bB]igg?[lr]?)(?![a-z])|\\[,;:!]/gi
const FRACTION = /([÷/]\s*)?\\[dt]?frac\s*\{([^{}]*)\}\s*\{([^{}]*)\}/g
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
  min: "min",
  max: "max",
  rightarrow: "→",
  Rightarrow: "⇒",
  therefore: "∴",
  quad: " ",
  qquad: " ",
  ldots: "…",
  cdots: "…"
}

/** Adds brackets where they are needed: "(本金+利息)/365" is not "本金+利息/365". */
const asPart = (text: string): string => {
  const part = text.trim()
  return /[-+*/×÷·^]/.test(part) ? `(${part})` : part
}

/** A formula as a line of text. Undefined if it cannot be written as one. */
const formulaAsWords = (formula: string): string | undefined => {
  let words = formula
    .replace(LINES, (_, _name: string, lines: string) => lines.replace(/(?<!\\)&/g, ""))
    // "50{,}000"
    .replace(/\{([,.])\}/g, "$1")
    .replace(SPACING, "")
    .replace(/(?<!\\)\\ /g, " ")
    .replace(/\\([a-z]+)(?![a-z])/gi, (command, name: string) => entryOf(SIGNS, name) ?? command)
  for (let before = ""; before !== words;) {
    before = words
    words = words
      .replace(SETTING, "$1")
      .replace(RAISED, (_, sign: string, text: string) => sign + asPart(text))
      .replace(FRACTION, (_, divided: string | undefined, above: string, below: string) => {
        const fraction = `${asPart(above)}/${asPart(below)}`
        return divided === undefined ? fraction : `${divided}(${fraction})`
      })
  }
  words = words.replace(/\s*\\\\\s*/g, "\n").replace(/\\([%$#&_{}])/g, "$1")
  return words.includes("\\") ? undefined : words.replace(/[^\S\n]+/g, " ").trim()
}

const read = (found: ReadonlyArray<string | undefined>): string | undefined => {
  const formula = found.slice(1, 6).find((each) => each !== undefined) ?? ""
  return found[0]?.startsWith("$") || COMMAND.test(formula) ? formulaAsWords(formula) : undefined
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

/** A formula that has begun at the end of a text. The rest of it may still be on its way. */
const HALF = /(?:\$\$[^$]{0,600}\$?|\$(?:[^\d\s$][^$\n]{0,60})?|\\\[[^]{0,600}|\\\(.{0,300})$/

/** Where a text ends before a formula that is only half written. */
export const endBeforeHalfFormula = (text: string): number => {
  const half = text.replace(FORMULA, (formula) => "a".repeat(formula.length)).search(HALF)
  return half < 0 ? text.length : half
}
