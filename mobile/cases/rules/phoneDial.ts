import type { VeskoraCaseOverview } from "@quarnix/contracts/product/caseMethods"

/** Behind the number of a switchboard. */
const EXTENSION = /\s*(?:转|分机|ext\.?|x)[^\d+]*(?=[\d+])/gi

/** A phone waits a moment at a comma, and then dials on. */
const PAUSE = ","

/** Before the number there is nothing to wait for: "总机转 0571-87396114" has no extension. */
const dialled = (phone: string): string =>
  phone
    .replace(EXTENSION, PAUSE)
    .replaceAll(/[^\d+*#,;]/g, "")
    .replace(/^[,;]+/, "")

/** People write numbers with names, blanks and hyphens, and several into one field: the first of them is called. */
export const phoneDialUrl = (phone: string): string | null => {
  const number = phone
    .split(/[/、，\n]/)
    .map(dialled)
    .find((each) => /\d/.test(each))
  return number === undefined ? null : `tel:${number}`
}

export const firstCallableCourtPhone = (contacts: VeskoraCaseOverview["courtContacts"]): string | null =>
  contacts.map(({ phone }) => phone).find((phone) => phoneDialUrl(phone) !== null) ?? null
