import { FULL_WIDTH_AMOUNT_CHARACTERS } from "./cents"

/**
 * Keeps of a text what can stand in a number field: digits, one decimal point and, for money, commas. Chinese
 * input methods type all of these in full width.
 */
export const sanitizeNumberInput = (text: string, allowCommas: boolean): string => {
  const kept = text
    .replace(/[０-９，．。]/g, (character) => FULL_WIDTH_AMOUNT_CHARACTERS[character] ?? character)
    .replace(allowCommas ? /[^\d.,]/g : /[^\d.]/g, "")
  const point = kept.indexOf(".") + 1
  return kept.slice(0, point) + kept.slice(point).replaceAll(".", "")
}
