import type { BrowserContext } from "playwright-core"
import { dateBy } from "./dateBy.ts"
import { clockShift } from "./testTime.ts"

/** Puts the clock of all pages of a browser where those of the tests are. Call it before the first page is opened. */
export const moveBrowserClock = async (context: BrowserContext): Promise<void> => {
  const shift = clockShift()
  if (shift === 0) return
  await context.addInitScript(`{
    const { now } = Date
    globalThis.Date = (${dateBy})(Date, () => now() + ${shift})
    const { get } = Object.getOwnPropertyDescriptor(File.prototype, "lastModified")
    Object.defineProperty(File.prototype, "lastModified", { get() { return get.call(this) + ${shift} } })
  }`)
}
