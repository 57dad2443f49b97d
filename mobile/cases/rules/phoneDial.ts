import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"

/** Behind the number of a switchboard. */
const EXTENSION = /\s*(?:转|分机|ext\.?|x)[^\d+]*(?=[\d+])|(?<=(?<!\d)\d{7,8})[-－—–](?=\d{1,5}(?!\d))/gi

/** With or without the country before it. */
const MOBILE = "(?:\\+?86[\\s-]*)?1[3-9]\\d[\\s-]?\\d{4}[\\s-]?\\d{4}(?!\\d)"
const WITH_AREA = "0\\d{2,3}[\\s-]?\\d{7}"

/** Signs that stand between two numbers. Without one, a whole number begins where another has been: 12368 is the shortest. */
const BETWEEN_NUMBERS = new RegExp(
  `[/、，\\n]|(?<=(?:\\d\\D*){5})(?<!\\d)(?=${MOBILE}|${WITH_AREA})|(?<=\\d{7}\\D+)(?=\\d{7,8}(?!\\d))`
)

/** A phone waits a moment at a comma, and then dials on. */
const PAUSE = ","

/** Before the number there is nothing to wait for: "总机转 0571-87396114" has no extension. */
const dialled = (phone: string): string =>
  phone
    .replace(EXTENSION, PAUSE)
    .replaceAll(/[^\d+*#,;]/g, "")
    .replace(/^[,;]+|[,;]+$/g, "")

/** People write numbers with names, blanks and hyphens, and several into one field: the first of them is called. */
export const phoneDialUrl = (phone: string): string | null => {
  const number = phone
    .split(BETWEEN_NUMBERS)
    .map(dialled)
    .find((each) => /\d/.test(each))
  return number === undefined ? null : `tel:${number}`
}

export const firstCallableCourtPhone = (contacts: VeskoraCaseOverview["courtContacts"]): string | null =>
  contacts.map(({ phone }) => phone).find((phone) => phoneDialUrl(phone) !== null) ?? null
