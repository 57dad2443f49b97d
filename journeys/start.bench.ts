import { readFileSync, statSync } from "node:fs"
import * as path from "node:path"
import { chromium, type Page } from "playwright-core"
import { bundle } from "../scripts/bundle.ts"
import { provideChromium } from "../scripts/chromium.ts"
import { signInAndPair } from "./pairing.ts"
import { runSandbox } from "./runSandbox.ts"

// From the address to the first content, for somebody who is signed in, beside a line of text that the same libraries
// draw; on a processor slowed four times, as in an older phone.

const STARTS = 15
const SLOWER = 4
const MOST = 2
const MOST_SCRIPT_BYTES = 600_000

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
  await signInAndPair(pages.app, served.ready, served.ready.computers[0]!.pairingLink!)
  await pages.app.getByText("利息能主张到哪里").first().waitFor()
  // The phone writes down what it shows a moment later.
  await pages.app.waitForTimeout(3000)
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
  const bytes = firstScriptBytes(app)
  console.log(`First content after ${shown.toFixed(0)} ms, a line of text after ${floor.toFixed(0)} ms:`)
  console.log(`  ${(shown / floor).toFixed(2)} times that, with ${(bytes / 1000).toFixed(0)} KB of script`)
  if (shown / floor > MOST || bytes > MOST_SCRIPT_BYTES) {
    console.error(`It may take ${MOST} times as long, and ${MOST_SCRIPT_BYTES / 1000} KB.`)
    process.exitCode = 1
  }
} finally {
  await browser.close()
  await Promise.all([served.stop(), empty.stop()])
}
