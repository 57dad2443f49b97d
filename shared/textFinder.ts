/**
 * What people take for the same, and below it the plain forms. Keyboards and copied papers have many dots for names such as
 * 热合曼·依明, and two signs for the one in O'Brien. In PDF files that a browser has printed, the 民 of a case number is another
 * character, which only looks the same.
 */
const ALIKE = "•・‧∙⋅･‘’đĐ⺒⺓⺠⺩⻁⻄⻅⻆⻉⻋⻑⻓⻔⻘⻙⻚⻛⻜⻝⻢⻣⻤⻥⻦⻧⻨⻩⻬⻮⻰⼾"
const PLAIN = "······''dD巳幺民王虎西见角贝车長长门青韦页风飞食马骨鬼鱼鸟卤麦黄齐齿龙户"

const plainForms = new Map(Array.from(ALIKE, (sign, place) => [sign, PLAIN.charAt(place)]))

/** Signs in full width, letters with accents, and all characters of which Unicode has a second one that looks the same. */
const OTHER_FORMS = /[\u00c0-\u024f\u1e00-\u1eff‘’•‧∙⋅\u2e80-\u2fd5\u3000・\uf900-\ufaff\uff01-\uff5e･￥]/g

const plainForm = (sign: string): string => {
  const known = plainForms.get(sign)
  if (known !== undefined) return known
  // oxlint-disable-next-line no-restricted-properties -- Once for each sign.
  const [first = sign] = sign.normalize("NFKD")
  const plain = first.length === 1 ? first : sign
  plainForms.set(sign, plain)
  return plain
}

/**
 * Turns the "（1）" of Chinese keyboards into "(1)", and the "ü" that they don't have into "u". The length stays, so places found in
 * the text are still right.
 */
export const plainWidth = (text: string): string => text.replace(OTHER_FORMS, plainForm)

/** The signs that Chinese keyboards write in full width. Letters and digits are plain on them, too. */
const SIGNS = /[!%(),:;?]/g
const BEHIND = 0xfee0

/**
 * For a search that finds exact matches only, like a computer's: the text as typed, with plain and with wide signs, and each of
 * these with the other dot and apostrophe that many keyboards write.
 */
export const inBothWidths = (text: string): ReadonlyArray<string> => {
  const plain = plainWidth(text)
  const wide = plain.replace(SIGNS, (sign) => String.fromCharCode(sign.charCodeAt(0) + BEHIND))
  const others = [plain, wide].map((each) => each.replaceAll("·", "•").replaceAll("'", "’"))
  return [...new Set([text, plain, wide, ...others])]
}

/** In the names of files on a Mac, an accent is a character of its own. */
const ACCENTS = /[\u0300-\u036f]/g

/** The form in which texts are compared in a search: "ＡＢ（1）" and "ab(1)" are the same. */
export const searchable = (text: string): string => plainWidth(text).replace(ACCENTS, "").toLowerCase()

const HAS_WIDTHS = /[ -~¥·]/
/** The other characters for 民, 马 or 李 that only copies of PDF files have. */
const FROM_PDF = /[\u2e80-\u2fd5\uf900-\ufaff]/

/**
 * Tells whether a text contains the query, in any letter case and width. An empty query is in every text. A query in
 * Chinese has neither, so most texts are searched as they are: changing each of them first is slow on a phone.
 */
export const textFinder = (query: string): ((text: string) => boolean) => {
  const typed = query.trim()
  const wanted = searchable(typed)
  const hasCase = wanted !== wanted.toUpperCase()
  const hasWidths = HAS_WIDTHS.test(wanted) || plainWidth(typed) !== typed
  return (text) => {
    if (hasCase) return searchable(text).includes(wanted)
    return (hasWidths || FROM_PDF.test(text) ? plainWidth(text) : text).includes(wanted)
  }
}
