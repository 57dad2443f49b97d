import * as Effect from "effect/Effect"
import { chromium, type Page } from "playwright-core"
import { startTestSandbox } from "../sandbox/computers/sandbox.testing.ts"
import { bundle } from "../scripts/bundle.ts"
import { provideChromium } from "../scripts/chromium.ts"
import { signInAndPair } from "./pairing.ts"
import { runSandbox } from "./runSandbox.ts"

// The conversations that the phone remembers, opened without their computer: as the app shows them, and as the bare
// lines of text that a list of this length takes at least.

const CONVERSATIONS = 1000
const OPENINGS = 15
const MOST = 2

/** From the press until the rows that fill the screen are painted. */
const timeToOpen = async (page: Page, list: string): Promise<number> => {
  const time = await page.evaluate(async (name) => {
    const button = [...document.querySelectorAll<HTMLElement>("[role=button]")].find(
      ({ ariaLabel }) => ariaLabel === name
    )
    const pressedAt = performance.now()
    button?.click()
    // Where no row is yet, there is the whole page with its buttons.
    const atFoot = () => document.elementFromPoint(60, innerHeight - 30)?.textContent
    while (atFoot()?.includes("清空")) await new Promise(requestAnimationFrame)
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    return performance.now() - pressedAt
  }, list)
  await page.getByRole("button", { name: "清空" }).click()
  return time
}

const median = (values: ReadonlyArray<number>) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!

const { office, stop } = await startTestSandbox({ practice: { cases: 100, conversations: CONVERSATIONS } })
const served = await runSandbox(await bundle("web"))
const browser = await chromium.launch({ executablePath: await provideChromium(), args: ["--no-sandbox"] })

try {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "zh-CN" })
  await page.goto(served.ready.app)
  await signInAndPair(page, served.ready, (await Effect.runPromise(office.state)).pairingLink!)
  await page
    .getByRole("button", { name: /^第二笔转账没有备注/ })
    .first()
    .waitFor()
  // The phone writes down what it was told a moment later.
  await page.waitForTimeout(2000)
  await stop()
  await page.goto(`${served.ready.app}?rows`)
  await page.getByText(/^[1-9]\d* 个会话$/).waitFor()

  const times = { 会话: [] as Array<number>, 文字: [] as Array<number> }
  for (let opening = 0; opening < OPENINGS; opening++) {
    times.会话.push(await timeToOpen(page, "会话"))
    times.文字.push(await timeToOpen(page, "文字"))
  }
  const [rows, lines] = [median(times.会话), median(times.文字)]
  const ratio = rows / lines
  console.log(`${CONVERSATIONS} remembered conversations open in ${rows.toFixed(0)} ms,`)
  console.log(`  as bare lines in ${lines.toFixed(0)} ms: ${ratio.toFixed(2)} times that`)
  if (ratio > MOST) {
    console.error(`The list may take ${MOST} times as long as bare lines.`)
    process.exitCode = 1
  }
} finally {
  await browser.close()
  await served.stop()
}
