import * as Effect from "effect/Effect"
import { startTestSandbox } from "../../sandbox/computers/sandbox.testing.ts"
import { bundle } from "../../scripts/bundle.ts"
import { openBrowser } from "../../scripts/chromium.ts"
import { holdLimit } from "../../scripts/limits.ts"
import { answerAtComputer, pairByHand } from "../kit/pairing.ts"
import { toMainTabs } from "../kit/places.ts"
import { runSandbox } from "../kit/runSandbox.ts"
import { consoleOf } from "../kit/sandboxConsole.ts"
import { signIn } from "../kit/signingIn.ts"
import { press } from "../kit/touch.ts"
import { median, timeToOpen } from "./timeToOpen.ts"

// The conversations that the phone remembers, opened without their computer: as the app shows them, and as the bare
// lines of text that a list of this length takes at least.

const CONVERSATIONS = 1000
const OPENINGS = 15
const MOST = 2

const practice = await startTestSandbox({ practice: { cases: 100, conversations: CONVERSATIONS } })
const { ready, stop } = await runSandbox(await bundle("web"))
const browser = await openBrowser()

try {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "zh-CN" })
  page.setDefaultTimeout(60_000)
  await page.goto(ready.app)
  await signIn(page, ready)
  await press(page, "连接这台电脑：办公室电脑")
  await answerAtComputer(page, ready, true)
  await toMainTabs(page)
  // The quick questions come from the sandbox's computer through the mailbox, the conversations from `practice` over a
  // socket.
  await consoleOf(ready).pressAt(ready.computers[0]!, "quick-ask-much")
  await page.goto(`${ready.app}/connections/new`)
  await pairByHand(page, (await Effect.runPromise(practice.office.state)).pairingLink!)
  await page.waitForURL(({ pathname }) => pathname === "/")
  const isRead = page.waitForResponse(
    async (response) => response.url().includes("/mailbox/envelopes?") && /\[\]/.test(await response.text()),
    { timeout: 300_000 }
  )
  await page.goto(ready.app)
  await isRead
  // The phone writes down what it was told a moment later.
  await page.waitForTimeout(2000)
  await practice.stop()
  await page.goto(`${ready.app}?rows`)
  await page.getByText("2000 条对话").waitFor()
  await page.getByText(/^[1-9]\d{3,} 个会话$/).waitFor()

  for (const [list, what] of [
    ["会话", `${CONVERSATIONS} conversations`],
    ["对话", "2000 quick questions"]
  ] as const) {
    const times = { rows: [] as Array<number>, lines: [] as Array<number> }
    for (let opening = 0; opening < OPENINGS; opening++) {
      times.rows.push(await timeToOpen(page, list))
      times.lines.push(await timeToOpen(page, `${list}的文字`))
    }
    const [rows, lines] = [median(times.rows), median(times.lines)]
    holdLimit({
      what: `opening the list of ${what}`,
      measured: rows / lines,
      most: MOST,
      unit: "×",
      floor: `as bare lines, ${lines.toFixed(0)} ms`
    })
  }
} finally {
  await browser.close()
  await stop()
}
