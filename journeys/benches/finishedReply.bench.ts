import { bundle } from "../../scripts/bundle.ts"
import { openBrowser } from "../../scripts/chromium.ts"
import { holdLimit } from "../../scripts/limits.ts"
import { runSandbox } from "../kit/runSandbox.ts"

// A finished reply of 40 KB appears, beside the same letters as plain text. What counts is the processor's time, which
// other programs on the machine change little.

const TIMES = 40
const MOST = 2

const served = await runSandbox(await bundle("web"))
const browser = await openBrowser()
try {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "zh-CN" })
  const choose = (name: string) => page.getByRole("radio", { name, exact: true }).click()
  await page.goto(`${served.ready.app}?gallery`)
  await choose("回复")
  await choose("长文")

  const session = await page.context().newCDPSession(page)
  await session.send("Performance.enable", { timeDomain: "threadTicks" })
  const processorMs = async () => {
    const { metrics } = await session.send("Performance.getMetrics")
    return metrics.find(({ name }) => name === "TaskDuration")!.value * 1000
  }
  const timeToShow = async (form: string) => {
    const button = await page.getByRole("radio", { name: form, exact: true }).elementHandle()
    const before = await processorMs()
    await button!.evaluate(async (element) => {
      ;(element as HTMLElement).click()
      const nextFrame = () => new Promise(requestAnimationFrame)
      await nextFrame()
      await nextFrame()
      await new Promise((resolve) => setTimeout(resolve))
    })
    return (await processorMs()) - before
  }

  const times = { 原文: Infinity, 排版: Infinity }
  for (let time = 0; time < TIMES; time++) {
    for (const form of ["原文", "排版"] as const) times[form] = Math.min(times[form], await timeToShow(form))
  }
  holdLimit({
    what: "a finished reply of 40 KB",
    measured: times["排版"] / times["原文"],
    most: MOST,
    unit: "×",
    floor: `as plain text, ${times["原文"].toFixed(0)} ms`
  })
} finally {
  await browser.close()
  await served.stop()
}
