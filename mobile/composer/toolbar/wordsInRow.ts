/** The width of a pill with nothing but its symbol. */
const PILL = 40
/** The gap between two pills, and between a symbol and its word. */
const COMPOSER_CONTROL_GAP = 8

export interface PillInRow {
  readonly word: string
  /** True if the word is followed by a sign that takes the pill away. */
  readonly isRemovable?: boolean
}

/** The width of that sign, in points. */
const SIGN = 14

const widthOf = ({ isRemovable = false, word }: PillInRow, hasWord: boolean, letter: number): number =>
  PILL + (isRemovable ? SIGN : 0) + (hasWord ? COMPOSER_CONTROL_GAP + word.length * letter : 0)

/**
 * How many pills of a row, from the first one on, lose their words, so that all find room. `letter` is as wide as a Chinese
 * character.
 */
export const wordlessPills = (pills: ReadonlyArray<PillInRow>, room: number, letter: number): number => {
  const widthWithout = (wordless: number) =>
    pills.reduce(
      (sum, pill, index) => sum + widthOf(pill, index >= wordless, letter) + COMPOSER_CONTROL_GAP,
      -COMPOSER_CONTROL_GAP
    )
  const fitting = pills.findIndex((_, wordless) => widthWithout(wordless) <= room)
  return fitting < 0 ? pills.length : fitting
}
