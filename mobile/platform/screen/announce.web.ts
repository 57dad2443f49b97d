import type * as Native from "./announce"

interface Notifying {
  readonly ariaNotify?: (text: string) => void
}

const KEPT_MS = 10_000

let log: HTMLElement | null = null

/** An element with the role "log". Screen readers read out what is added to it. */
const makeLog = (): HTMLElement => {
  const made = document.createElement("div")
  made.role = "log"
  made.className = "sr-only"
  return document.body.appendChild(made)
}

export const announce: typeof Native.announce = (text) => {
  // Newer browsers read out a text that is not on the page.
  const page = document as Document & Notifying
  if (page.ariaNotify !== undefined) return page.ariaNotify(text)
  log ??= makeLog()
  const line = document.createElement("p")
  line.textContent = text
  log.append(line)
  setTimeout(() => line.remove(), KEPT_MS)
}
