import type { BrowserContext } from "playwright-core"

/** A browser tells of what was done a moment later. */
const TOLD_AFTER_MS = 50

/**
 * Notes when the user did something with a device, in milliseconds since the epoch. What the app asks after that may be
 * asked again.
 */
export class Acts {
  readonly #times: Array<number> = []
  /**
   * Whether the test moves the clock by hand. Then everything that is asked each minute comes at once, and nothing is a
   * repetition.
   */
  isClockMoved = false

  readonly note = (): void => void this.#times.push(Date.now())

  hasBetween(from: number, to: number): boolean {
    return this.isClockMoved || this.#times.some((time) => time >= from && time <= to + TOLD_AFTER_MS)
  }
}

/** Notes every touch, key and change of page in a browser. Call it before the first page is opened. */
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
    // A page that is left is gone before it can tell of it, so the next one does. Frames come by themselves.
    if (self === top) noteAct()
  })
  return acts
}
