import type { BrowserContext } from "playwright-core"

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

/** What is done on the pages of a browser. To be called before anything is. */
export const actsOn = async (context: BrowserContext): Promise<Acts> => {
  const acts = new Acts()
  const { clock } = context
  const [install, setFixedTime] = [clock.install.bind(clock), clock.setFixedTime.bind(clock)]
  clock.install = (options) => {
    acts.isClockMoved = true
    return install(options)
  }
  clock.setFixedTime = (time) => {
    acts.isClockMoved = true
    return setFixedTime(time)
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
