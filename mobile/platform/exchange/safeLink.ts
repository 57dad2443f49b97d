/** The kinds of links in a text that may be opened: pages, mail and calls, never a script or a private link of another app. */
const OPENABLE = new Set(["https:", "http:", "mailto:", "tel:", "sms:"])

/** Links come from mails, files and agents. Gives the address to open, or throws. */
export const safeLink = (url: string): string => {
  const { protocol, href } = new URL(url)
  if (!OPENABLE.has(protocol)) throw new Error(`Links of the kind ${protocol} are not opened`)
  return href
}
