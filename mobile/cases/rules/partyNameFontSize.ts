/** From here on a character is as wide as it is high. */
const FIRST_WIDE = 0x2e80
const NARROW = 0.6

/** How far below the smallest size a name of two lines may go. */
const LEEWAY = 2

const emWidth = (name: string): number =>
  Array.from(name).reduce((sum, character) => sum + (character.codePointAt(0)! >= FIRST_WIDE ? 1 : NARROW), 0)

export interface NameSize {
  readonly fontSize: number
  readonly lineHeight: number
}

/** One size in which both names fit into their columns: in a line if it can be read, else in two. */
export const partyNameFontSize = ({
  base,
  columnWidth,
  fontScale,
  letterSpacing,
  minSize,
  names
}: {
  readonly names: ReadonlyArray<string>
  /** Null before it has been measured. */
  readonly columnWidth: number | null
  readonly base: NameSize
  readonly minSize: number
  readonly letterSpacing: number
  readonly fontScale: number
}): NameSize => {
  if (columnWidth === null || columnWidth <= 0) return base
  const width = columnWidth - 2
  const filled = names.filter((name) => name !== "")
  const smallest = (sizeOf: (name: string) => number) =>
    Math.min(base.fontSize, ...filled.map((name) => Math.floor(sizeOf(name))))
  const inOneLine = smallest(
    (name) => (width - Array.from(name).length * letterSpacing) / (emWidth(name) * fontScale)
  )
  const fontSize =
    inOneLine >= minSize
      ? inOneLine
      : Math.max(
          smallest((name) => width / ((emWidth(name) / 2 + 1) * fontScale)),
          minSize - LEEWAY
        )
  return fontSize >= base.fontSize
    ? base
    : { fontSize, lineHeight: Math.round((fontSize * base.lineHeight) / base.fontSize) }
}
