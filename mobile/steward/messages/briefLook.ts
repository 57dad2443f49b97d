import type { StewardPalette } from "../../theme/steward/stewardPalette"

export const briefLeadColor = (tone: string | null, palette: StewardPalette): string => {
  switch (tone?.toLowerCase()) {
    case "danger":
    case "red":
    case "redline":
      return palette.danger
    case "amber":
    case "warn":
    case "warning":
      return palette.dark ? "#f87171" : "#c94a38"
    case "blue":
    case "signal":
      return palette.dark ? "#60a5fa" : "#1d4ed8"
    case "ok":
    case "green":
      return palette.ok
    default:
      return palette.fgPrimary
  }
}

const NARROWEST = 56
const WIDEST = 92
const MARGIN = 6
/** The width of a Latin letter, compared with a Chinese character. */
const LATIN_WIDTH = 0.62

const widthOf = (lead: string) =>
  [...lead].reduce((width, character) => width + (character > "\u007F" ? 1 : LATIN_WIDTH), 0)

/**
 * The width of the column in which a brief's leads stand. It scales with the font size, so that a lead that fits at one size fits
 * at every size.
 */
export const estimateLeadWidth = (leads: ReadonlyArray<string>, fontSize: number): number => {
  const width = Math.max(...leads.map(widthOf)) * fontSize + MARGIN
  return Math.min(Math.max(Math.ceil(width), NARROWEST), Math.max(WIDEST, 5 * fontSize + MARGIN))
}
