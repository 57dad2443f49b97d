/**
 * Signs and their plain forms. Keyboards and copied papers have many dots for names such as 热合曼·依明. All other signs lie
 * `BEHIND` places after their plain form, as "（" after "(".
 */
const PLAIN_SIGNS: Readonly<Record<string, string>> = {
  "\u3000": " ",
  "￥": "¥",
  "•": "·",
  "・": "·",
  "‧": "·",
  "∙": "·",
  "⋅": "·",
  "･": "·"
}

const FULL_WIDTH = /[\uff01-\uff5e\u3000￥•・‧∙⋅･]/g
const BEHIND = 0xfee0

/** Turns the "（1）" of Chinese keyboards into "(1)". The length stays, so places found in the text are still right. */
export const plainWidth = (text: string): string =>
  text.replace(FULL_WIDTH, (sign) => PLAIN_SIGNS[sign] ?? String.fromCharCode(sign.charCodeAt(0) - BEHIND))

/** The signs that Chinese keyboards write in full width. Letters and digits are plain on them, too. */
const SIGNS = /[!%(),:;?]/g

/**
 * For a search that finds exact matches only, like a computer's: the text as typed, with plain and with wide signs, and each of
 * these with the other dot that many keyboards write.
 */
export const inBothWidths = (text: string): ReadonlyArray<string> => {
  const plain = plainWidth(text)
  const wide = plain.replace(SIGNS, (sign) => String.fromCharCode(sign.charCodeAt(0) + BEHIND))
  const otherDots = [plain, wide].map((each) => each.replaceAll("·", "•"))
  return [...new Set([text, plain, wide, ...otherDots])]
}

/** The form in which texts are compared in a search: "ＡＢ（1）" and "ab(1)" are the same. */
export const searchable = (text: string): string => plainWidth(text).toLowerCase()

const HAS_WIDTHS = /[ -~¥·]/

/**
 * Tells whether a text contains the query, in any letter case and width. An empty query is in every text. A query in
 * Chinese has neither, so the texts are searched as they are: changing each of them first is slow on a phone.
 */
export const textFinder = (query: string): ((text: string) => boolean) => {
  const wanted = searchable(query.trim())
  const [hasCase, hasWidths] = [wanted !== wanted.toUpperCase(), HAS_WIDTHS.test(wanted)]
  return (text) => {
    const plain = hasWidths ? plainWidth(text) : text
    return (hasCase ? plain.toLowerCase() : plain).includes(wanted)
  }
}
