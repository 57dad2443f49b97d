import type { View } from "../view.ts"

/** How the letters of a text look, as the app names it. Sizes are those on the screen. */
export interface Letters {
  /** The factor by which the user has made all letters larger in the system's settings. */
  readonly scale: number
  readonly fontSize: number
  readonly lineHeight?: number
  readonly letterSpacing?: number
  readonly fontWeight?: string | number
  readonly fontStyle?: string
  readonly fontFamily?: string
  readonly color?: unknown
  readonly backgroundColor?: unknown
  readonly textDecorationLine?: string
}

/** A piece of text whose letters look the same. */
export interface Run {
  readonly text: string
  readonly letters: Letters
}

export interface Line {
  readonly runs: Array<Run>
  width: number
  height: number
}

/** Tells how wide a character is, in units of the letters' size. */
export type CharacterWidth = (character: string, isBold: boolean) => number

/** The system's own letters, for texts where the app sets no others. */
export const systemLetters = (scale: number): Letters => ({ scale, fontSize: 14 * scale })
const SIZES = ["fontSize", "lineHeight", "letterSpacing"]
const LETTERS = ["fontWeight", "fontStyle", "fontFamily", "color", "textDecorationLine"]

/** The height of a line. If the app sets none, the system takes a third more than the letters' size. */
const heightOf = ({ fontSize, lineHeight }: Letters) => lineHeight ?? fontSize * 1.33

export const isBold = ({ fontWeight }: Letters) => fontWeight === "bold" || Number(fontWeight) >= 600

const scaleOf = ({ props }: View, scale: number): number => {
  const most = Number(props["maxFontSizeMultiplier"] ?? 0)
  return props["allowFontScaling"] === false ? 1 : most >= 1 ? Math.min(most, scale) : scale
}

const lettersOf = (view: View, around: Letters): Letters => {
  const scale = scaleOf(view, around.scale)
  const given = (names: ReadonlyArray<string>, as: (value: unknown) => unknown) =>
    names.flatMap((name) => (view.props[name] == null ? [] : [[name, as(view.props[name])]]))
  return {
    ...around,
    scale,
    ...Object.fromEntries(given(SIZES, (size) => Number(size) * scale)),
    ...Object.fromEntries(given(LETTERS, (value) => value))
  }
}

export const runsOf = (view: View, around: Letters): ReadonlyArray<Run> => {
  if (typeof view.props["text"] === "string") return [{ text: view.props["text"], letters: around }]
  const letters = lettersOf(view, around)
  const { backgroundColor } = view.props
  const own =
    view.kind === "RCTVirtualText" && backgroundColor != null ? { ...letters, backgroundColor } : letters
  return view.children.flatMap((child) => runsOf(child, own))
}

/** What a field shows: what was typed, or else what it asks for. */
export const runsOfField = (view: View, typed: string, around: Letters): ReadonlyArray<Run> => {
  const { placeholder, placeholderTextColor } = view.props
  const letters = lettersOf(view, around)
  if (typed !== "") return [{ text: typed, letters }]
  return [{ text: String(placeholder ?? " "), letters: { ...letters, color: placeholderTextColor } }]
}

/** What no line may break: words and Chinese characters, with the marks that belong to them. */
const UNBROKEN = /\n|[^\S\n]|[（《「『“‘]*(?:[!-~À-ɏ]+|\S)[，。、；：？！）》」』”’…]*/gu

/** These characters never begin a line, even if the letters before them look different. */
const ENDS_LINE = /^[\s，。、；：？！）》」』”’…]/u

const newLine = (): Line => ({ runs: [], width: 0, height: 0 })

/**
 * Fills one line after another, as the system does. A text that needs more than `most` lines ends in "…"; 0 means no limit.
 */
export const linesOf = (
  runs: ReadonlyArray<Run>,
  width: number,
  most: number,
  widthOf: CharacterWidth
): ReadonlyArray<Line> => {
  const lines = [newLine()]
  const measure = (text: string, letters: Letters) =>
    [...text].reduce(
      (sum, each) => sum + widthOf(each, isBold(letters)) * letters.fontSize + (letters.letterSpacing ?? 0),
      0
    )
  const write = (text: string, letters: Letters) => {
    const needed = measure(text, letters)
    let line = lines.at(-1)!
    if (line.width > 0 && line.width + needed > width && !ENDS_LINE.test(text)) {
      line = newLine()
      lines.push(line)
    }
    if (needed > width && [...text].length > 1) {
      for (const each of text) write(each, letters)
      return
    }
    line.runs.push({ text, letters })
    line.width += needed
    line.height = Math.max(line.height, heightOf(letters))
  }
  for (const { letters, text } of runs) {
    for (const [part] of text.matchAll(UNBROKEN)) {
      if (part !== "\n") write(part, letters)
      else {
        lines.at(-1)!.height ||= heightOf(letters)
        lines.push(newLine())
      }
    }
  }
  lines.at(-1)!.height ||= heightOf(runs.at(-1)?.letters ?? systemLetters(1))
  if (most === 0 || lines.length <= most) return lines

  const last = lines[most - 1]!
  const { letters } = last.runs.at(-1) ?? runs[0]!
  const dots = measure("…", letters)
  while (last.width + dots > width && last.runs.length > 0) {
    const cut = last.runs.pop()!
    last.width -= measure(cut.text, cut.letters)
  }
  last.runs.push({ text: "…", letters })
  last.width += dots
  return lines.slice(0, most)
}
