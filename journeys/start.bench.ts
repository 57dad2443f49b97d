import { readFileSync, statSync } from "node:fs"
import * as path from "node:path"
import { chromium, type Page } from "playwright-core"
import { bundle } from "../scripts/bundle.ts"
import { provideChromium } from "../scripts/chromium.ts"
import { holdLimit } from "../scripts/limits.ts"
import { signInAndPair } from "./pairing.ts"
import { runSandbox } from "./runSandbox.ts"

// From the address to the first content, for somebody who is signed in, beside a line of text that the same libraries
// draw; on a processor slowed four times, as in an older phone.

const STARTS = 15
const SLOWER = 4
const MOST = 2
const MOST_SCRIPT_KB = 600
/** Of the whole app, once it shows the day's work. */
const MOST_MEMORY_MB = 35

/** What the page asks for before anything can be drawn. */
const firstScriptBytes = (app: string): number =>
  [...readFileSync(path.join(app, "index.html"), "utf8").matchAll(/<script src="([^"]+)"/g)].reduce(
    (sum, [, script = ""]) => sum + statSync(path.join(app, script)).size,
    0
  )

const timeToFirstContent = async (page: Page): Promise<number> => {
  await page.reload()
  return page.evaluate(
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
}

/** What the page's scripts hold and still need. */
const memoryOf = async (page: Page): Promise<number> => {
  const session = await page.context().newCDPSession(page)
  await session.send("HeapProfiler.collectGarbage")
  return (await session.send("Runtime.getHeapUsage")).usedSize / 1_000_000
}

const median = (values: ReadonlyArray<number>) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!

const [app, emptyPage] = [await bundle("web"), await bundle("empty-page")]
const [served, empty] = await Promise.all([runSandbox(app), runSandbox(emptyPage)])
const browser = await chromium.launch({ executablePath: await provideChromium(), args: ["--no-sandbox"] })
try {
  const open = async (address: string) => {
    const page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "zh-CN" })
    await page.goto(address)
    return page
  }
  const pages = { app: await open(served.ready.app), empty: await open(empty.ready.app) }
  await signInAndPair(pages.app, served.ready)
  await pages.app.goto(served.ready.app)
  await pages.app.getByRole("heading", { name: "要你处理" }).waitFor()
  // The phone writes down what it shows a moment later.
  await pages.app.waitForTimeout(3000)
  const memory = await memoryOf(pages.app)
  for (const page of Object.values(pages)) {
    const session = await page.context().newCDPSession(page)
    await session.send("Emulation.setCPUThrottlingRate", { rate: SLOWER })
  }

  const times = { app: [] as Array<number>, empty: [] as Array<number> }
  for (let start = 0; start < STARTS; start++) {
    times.app.push(await timeToFirstContent(pages.app))
    times.empty.push(await timeToFirstContent(pages.empty))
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
