import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"
import { halfWidth } from "../../theme/text/halfWidth"

// People write numbers with names, hours and rooms, and several into one field. The first of them is called. It is known by
// its form, or "0571-87396114（3号窗口）" would have one digit more.

const GAP = "[\\s./—–-]*"

const AREA = `(?:\\(?0?(?:10|2\\d|[3-9]\\d{2})\\)?${GAP})`

/** The room and the area code of "205 0571-87396114" look like a number. "6324 0571 6324 0572" are two. */
const ROOM = "(?!(?:\\d{4} ){3})\\d{3,4}[ -]0\\d{3}[ .—–-]*[2-9]\\d{2,3}[\\s.-]?\\d{4}"

/** The forms in which phone numbers are written. Some Chinese ones begin or end like others, so the longer ones come first. */
const FORMS = [
  `(?:(?:\\+|00)?86${GAP})?1[3-9]\\d[\\s.-]?\\d{4}[\\s.-]?\\d{4}`,
  "[48]00[\\s-]?(?:\\d{3}[\\s-]?\\d{4}|\\d{4}[\\s-]?\\d{3})",
  `(?:(?:\\+|00)?86\\)?${GAP}${AREA}|\\(?(?=0)${AREA}|(?!${ROOM}))[2-9]\\d{2,3}[\\s.-]?\\d{4}`,
  // The courts of a city have a 12368 of their own.
  `(?:\\(?(?=0)${AREA})?(?:1[02]|9[56])\\d{3}`,
  // Numbers of other countries.
  "(?:\\+|00)[1-9][\\d\\s()-]{5,}\\d"
]

/** The extension behind a switchboard's number, and who answers there. A comma is the pause that a phone itself has written. */
const EXTENSION =
  "(?:\\s*\\([^\\d()]*\\))?[\\s,;:(]*(?:-?(?:转|分机|ext\\.?|x)[^\\d+]{0,8}|[—–*#-]\\s*|(?<=,)(?=\\d+#?$))(\\d{1,5})(?!\\d)"

const NUMBER = new RegExp(`(?<!\\d)(${FORMS.join("|")})(?!\\d)(?:${EXTENSION})?`, "i")

/** Digits in none of these forms, if the text has no others. A masked number such as 138****5678 lacks too many. */
const ANY_DIGITS = /^[^*]*?(\d[\d\s-]+\d)[^*]*$/

/** A link that calls the number. At the comma before an extension, the phone waits a moment and then dials on. */
export const phoneDialUrl = (phone: string): string | null => {
  const written = halfWidth(phone)
  const [, number, extension] = NUMBER.exec(written) ?? ANY_DIGITS.exec(written) ?? []
  if (number === undefined) return null
  const dialled = number
    .replaceAll(/[^\d+]/g, "")
    .replace(/^(\+|00)?860?(?=\d{10})/, (_, abroad = "+") => `${abroad}86`)
  return `tel:${dialled}${extension === undefined ? "" : `,${extension}`}`
}

export const firstCallableCourtPhone = (contacts: VeskoraCaseOverview["courtContacts"]): string | null =>
  contacts.map(({ phone }) => phone).find((phone) => phoneDialUrl(phone) !== null) ?? null
