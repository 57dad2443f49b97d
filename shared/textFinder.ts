/**
 * What people take for the same, and below it the plain forms. Keyboards and copied papers have many dots for names such as
 * 热合曼·依明. In PDF files that a browser has printed, the 民 of a case number is another character, which only looks the same.
 */
const ALIKE = "•・‧∙⋅･⺒⺓⺠⺩⻁⻄⻅⻆⻉⻋⻑⻓⻔⻘⻙⻚⻛⻜⻝⻢⻣⻤⻥⻦⻧⻨⻩⻬⻮⻰⼾"
const PLAIN = "······巳幺民王虎西见角贝车長长门青韦页风飞食马骨鬼鱼鸟卤麦黄齐齿龙户"

const plainForms = new Map(Array.from(ALIKE, (sign, place) => [sign, PLAIN.charAt(place)]))

/** Signs in full width, and all characters of which Unicode has a second one that looks the same. */
const OTHER_FORMS = /[•‧∙⋅\u2e80-\u2fd5\u3000・\uf900-\ufaff\uff01-\uff5e･￥]/g

const plainForm = (sign: string): string => {
  const known = plainForms.get(sign)
  if (known !== undefined) return known
  // oxlint-disable-next-line no-restricted-properties -- Once for each sign.
  const normal = sign.normalize("NFKC")
  const plain = normal.length === 1 ? normal : sign
  plainForms.set(sign, plain)
  return plain
}

/** Turns the "（1）" of Chinese keyboards into "(1)". The length stays, so places found in the text are still right. */
export const plainWidth = (text: string): string => text.replace(OTHER_FORMS, plainForm)

/** The signs that Chinese keyboards write in full width. Letters and digits are plain on them, too. */
const SIGNS = /[!%(),:;?]/g
const BEHIND = 0xfee0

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
  const typed = query.trim()
  const wanted = searchable(typed)
  const hasCase = wanted !== wanted.toUpperCase()
  const hasWidths = HAS_WIDTHS.test(wanted) || plainWidth(typed) !== typed
  return (text) => {
    const plain = hasWidths ? plainWidth(text) : text
    return (hasCase ? plain.toLowerCase() : plain).includes(wanted)
  }
}
