import type { BrowserContext, Page } from "playwright-core"

/** A browser tells of what was done a moment later. */
const TOLD_AFTER_MS = 50

/** When something was done with a device, in milliseconds since the epoch. What an app does after that, it does for it. */
export class Acts {
  readonly #times: Array<number> = []
  /** Somebody moves the clock by hand: minutes pass in one moment, and with them what is asked each minute. */
  isClockMoved = false

  readonly note = (): void => void this.#times.push(Date.now())

  hasBetween(from: number, to: number): boolean {
    return this.isClockMoved || this.#times.some((time) => time >= from && time <= to + TOLD_AFTER_MS)
  }
}

/** What is done on a page of a browser. To be called before anything is. */
export const actsOn = async (context: BrowserContext, page: Page): Promise<Acts> => {
  const acts = new Acts()
  page.on("framenavigated", acts.note)
  const { clock } = page
  const install = clock.install.bind(clock)
  clock.install = (options) => {
    acts.isClockMoved = true
    return install(options)
  }
  await context.exposeBinding("noteAct", acts.note)
  await context.addInitScript(() => {
    const { noteAct } = globalThis as unknown as { readonly noteAct: () => void }
    for (const name of ["pointerdown", "keydown", "popstate", "visibilitychange"]) {
      addEventListener(name, () => noteAct(), { capture: true })
    }
  })
  return acts
}
