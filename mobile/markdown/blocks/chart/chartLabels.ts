// The widths of texts are estimated, as a chart is laid out before it is drawn.

const isWideCharacter = (character: string): boolean =>
  /[\u3000-\u9fff\uf900-\ufaff\uff00-\uffef]/.test(character)

const characterWidth = (character: string, fontSize: number) =>
  isWideCharacter(character) ? fontSize : 0.58 * fontSize

export const estimateTextWidth = (text: string, fontSize: number): number =>
  Array.from(text).reduce((width, character) => width + characterWidth(character, fontSize), 0)

/** A label is never cut to fewer characters: it would say nothing. */
const FEWEST_CHARACTERS = 4

export const fitChartLabel = (label: string, width: number, fontSize: number): string => {
  const characters = Array.from(label)
  const room = width - 4
  if (characters.length <= 1 || estimateTextWidth(label, fontSize) <= room) return label
  let used = 0
  const kept = characters.findIndex((character, index) => {
    used += characterWidth(character, fontSize)
    return index >= FEWEST_CHARACTERS && used + fontSize > room
  })
  return kept < 0 ? label : `${characters.slice(0, kept).join("")}…`
}

/** The categories that are named below the axis: as many as have room, the first and if possible the last among them. */
export const chartLabelIndexes = (
  count: number,
  spacing: number,
  labelWidth: number
): ReadonlyArray<number> => {
  const distance = Math.max(spacing, 1)
  const needed = labelWidth + 6
  const stride = Math.max(1, Math.ceil(needed / distance))
  const named = Array.from({ length: Math.ceil(count / stride) }, (_, index) => index * stride)
  const last = count - 1
  const lastNamed = named.at(-1)
  if (lastNamed === undefined || lastNamed === last) return named
  if ((last - lastNamed) * distance >= needed) return [...named, last]
  return named.length > 1 ? [...named.slice(0, -1), last] : named
}
