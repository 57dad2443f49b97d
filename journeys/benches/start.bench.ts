import { readFileSync, statSync } from "node:fs"
import * as path from "node:path"
import type { BrowserContext, Page } from "playwright-core"
import { bundle } from "../../scripts/bundle.ts"
import { openBrowser } from "../../scripts/chromium.ts"
import { holdLimit } from "../../scripts/limits.ts"
import { signInAndPair } from "../kit/pairing.ts"
import { runSandbox } from "../kit/runSandbox.ts"
import { median } from "./timeToOpen.ts"

// From the address to the first content, for somebody who is signed in, beside a line of text that the same libraries
// draw; on a processor slowed four times, as in an older phone.

const STARTS = 15
const SLOWER = 4
/**
 * How many times as long as the line of text the app may take: it draws a page of two hundred elements. To keep that page
 * as HTML would be faster, but "in 2 hours" beside a hearing would then be out of date.
 */
const MOST = 2.6
const MOST_SCRIPT_KB = 600
/** The most memory that the whole app may use, once it shows the day's work. */
const MOST_MEMORY_MB = 35

/** What the page asks for before anything can be drawn. */
const firstScriptBytes = (app: string): number =>
  [...readFileSync(path.join(app, "index.html"), "utf8").matchAll(/<script src="([^"]+)"/g)].reduce(
    (sum, [, script = ""]) => sum + statSync(path.join(app, script)).size,
    0
  )

/** Each start has a new window, as after a night: an old one would first have to put away what it was doing. */
const timeToFirstContent = async (context: BrowserContext, address: string): Promise<number> => {
  const page = await context.newPage()
  const session = await context.newCDPSession(page)
  await session.send("Emulation.setCPUThrottlingRate", { rate: SLOWER })
  await page.goto(address, { waitUntil: "commit" })
  const time = await page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        const observer = new PerformanceObserver((list) => {
          for (const { name, startTime } of list.getEntries()) {
            if (name === "first-contentful-paint") resolve(startTime)
          }
        })
        observer.observe({ type: "paint", buffered: true })
      })
  )
  await page.close()
  return time
}

/** Megabytes that the page's scripts still use after a garbage collection. */
const memoryOf = async (page: Page): Promise<number> => {
  const session = await page.context().newCDPSession(page)
  await session.send("HeapProfiler.collectGarbage")
  return (await session.send("Runtime.getHeapUsage")).usedSize / 1_000_000
}

const [app, emptyPage] = [await bundle("web"), await bundle("empty-page")]
const [served, empty] = await Promise.all([runSandbox(app), runSandbox(emptyPage)])
const browser = await openBrowser()
try {
  const open = async (address: string) => {
    const context = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: "zh-CN" })
    const page = await context.newPage()
    await page.goto(address)
    return page
  }
  const known = await open(served.ready.app)
  await signInAndPair(known, served.ready)
  await known.goto(served.ready.app)
  await known.getByRole("heading", { name: "要你处理" }).waitFor()
  // The phone writes down what it shows a moment later.
  await known.waitForTimeout(3000)
  const memory = await memoryOf(known)
  await known.close()
  const blank = await open(empty.ready.app)

  const times = { app: [] as Array<number>, empty: [] as Array<number> }
  for (let start = 0; start < STARTS; start++) {
    times.app.push(await timeToFirstContent(known.context(), served.ready.app))
    times.empty.push(await timeToFirstContent(blank.context(), empty.ready.app))
  }
  const [shown, floor] = [median(times.app), median(times.empty)]
  holdLimit({
    what: "the first content of a known phone",
    measured: shown / floor,
    most: MOST,
    unit: "×",
    floor: `a line of text, ${floor.toFixed(0)} ms`
  })
  holdLimit({ what: "its script", measured: firstScriptBytes(app) / 1000, most: MOST_SCRIPT_KB, unit: "KB" })
  holdLimit({ what: "its memory", measured: memory, most: MOST_MEMORY_MB, unit: "MB" })
} finally {
  await browser.close()
  await Promise.all([served.stop(), empty.stop()])
}
