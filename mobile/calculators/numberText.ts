import { FULL_WIDTH_AMOUNT_CHARACTERS } from "./cents"

/** The characters that stand for zeros in Chinese amounts, and for how many. */
const ZEROS: { readonly [character: string]: number } = { 百: 2, 千: 3, 万: 4, 亿: 8 }

const LARGE_AMOUNT = /(?:\d[\d,]*(?:\.\d+)?\s*[百千万亿]{1,2})+(?:\d[\d,]*)?/g

/**
 * Writes "50万" as 500000 and "1亿2000万" as 120000000. Documents state amounts so, and whoever pastes one must not
 * be left with a ten-thousandth of it.
 */
const writeOutZeros = (text: string): string =>
  text.replace(LARGE_AMOUNT, (amount) => {
    const parts = [...amount.matchAll(/([\d.,]+)\s*([百千万亿]*)/g)]
    const yuan = parts.map(([, digits = "", characters = ""]) => {
      const zeros = [...characters].reduce((sum, character) => sum + (ZEROS[character] ?? 0), 0)
      return Number(`${digits.replaceAll(",", "")}e${zeros}`)
    })
    return String(yuan.reduce((sum, part) => sum + part))
  })

/**
 * Keeps of a text what can stand in a number field: digits, one decimal point and, for money, commas. Chinese
 * input methods type all of these in full width.
 */
export const sanitizeNumberInput = (text: string, allowCommas: boolean): string => {
  const halfWidth = text.replace(
    /[０-９，．。]/g,
    (character) => FULL_WIDTH_AMOUNT_CHARACTERS[character] ?? character
  )
  const kept = allowCommas
    ? writeOutZeros(halfWidth).replace(/[^\d.,]/g, "")
    : halfWidth.replace(/[^\d.]/g, "")
  const point = kept.indexOf(".") + 1
  return kept.slice(0, point) + kept.slice(point).replaceAll(".", "")
}
