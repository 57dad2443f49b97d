import { writeFileSync } from "node:fs"
import * as path from "node:path"
import type { Page } from "playwright-core"
import { holdLimit } from "../../scripts/limits.ts"
import { startMeasuredPhone } from "./measuredPhone.ts"
import { median } from "./timeToOpen.ts"

// How long it takes until a pleading of sixty pages is shown whole. The floor is what cannot be saved: the time to open a
// pleading of one line, plus the browser's time to set the bare paragraphs. Also how soon all hits of a typed word are
// marked.

const PAGES = 60
const PARAGRAPHS_A_PAGE = 14
/** Slows the processor. At full speed each part of the floor takes less than a frame, which is too short to measure. */
const SLOWER = 4

/** The first rounds are not counted: only after a dozen does the browser run optimized code. */
const UNCOUNTED = 12
const TIMES = 25
const MOST = 2
const MOST_MS = 100

/** Every fifth paragraph has the word that is searched for. */
const EVERY = 5

const paragraphs = Array.from(
  { length: PAGES * PARAGRAPHS_A_PAGE },
  (_, index) =>
    `第 ${index + 1} 段：被告收到货物后未提出异议，**也未支付货款**，原告多次催讨均无结果，故请求判令被告支付价款${index % EVERY === 0 ? "及逾期利息" : ""}。`
)

const LONG = "长文书.md"
const SHORT = "短文书.md"

const phone = await startMeasuredPhone({
  write: ({ caseFolders }) => {
    const write = (name: string, text: string) =>
      writeFileSync(path.join(caseFolders.root, "民间借贷-周砚秋", name), text)
    write(LONG, `# 代理词\n\n${paragraphs.join("\n\n")}\n`)
    write(SHORT, "# 代理词\n\n到此为止。\n")
  }
})
const { page } = phone

/** Milliseconds from the press until the whole pleading stands on the page and is painted. */
const timeToOpen = (name: string, last: string) => (target: Page) =>
  target.evaluate(
    async ([wanted, end]) => {
      const row = [...document.querySelectorAll<HTMLElement>("[role=button]")].find(
        ({ ariaLabel }) => ariaLabel === wanted
      )!
      const pressedAt = performance.now()
      row.click()
      while (!document.body.textContent!.includes(end!)) await new Promise(requestAnimationFrame)
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      return performance.now() - pressedAt
    },
    [name, last]
  )

const timeOfBareParagraphs = (target: Page) =>
  target.evaluate(async (texts) => {
    const sheet = document.createElement("div")
    sheet.style.cssText =
      'position:fixed;inset:0;z-index:99;overflow:auto;background:#fff;padding:42px;font:13.5px/27px "VeskoraSerifV2-Regular"'
    const beganAt = performance.now()
    for (const text of texts) {
      const paragraph = document.createElement("p")
      paragraph.textContent = text
      sheet.append(paragraph)
    }
    document.body.append(sheet)
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    const time = performance.now() - beganAt
    sheet.remove()
    return time
  }, paragraphs)

/** Milliseconds from the letter until every hit is marked. */
const timeToMark = (target: Page) =>
  target.evaluate(async (count) => {
    const field = document.querySelector<HTMLInputElement>("[data-testid=doc-find-input]")!
    const marked = () => document.querySelectorAll('[style*="rgba(37, 99, 235"]').length
    const type = (text: string) => {
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, "value")!.set!.call(field, text)
      field.dispatchEvent(new Event("input", { bubbles: true }))
    }
    type("")
    while (marked() > 0) await new Promise(requestAnimationFrame)
    const typedAt = performance.now()
    type("逾期利息")
    while (marked() < count) await new Promise(requestAnimationFrame)
    return performance.now() - typedAt
  }, paragraphs.length / EVERY)

/**
 * The median time of each measure. They take turns, so that other work on the machine slows all of them alike. The best
 * times would mislead: short measures take half their time now and then, long ones never.
 */
const middleOfEach = async (
  ...measures: ReadonlyArray<readonly [measure: typeof timeToMark, after: () => Promise<unknown>]>
) => {
  const times = measures.map((): Array<number> => [])
  for (let round = 0; round < TIMES; round++) {
    for (const [index, [measure, after]] of measures.entries()) {
      const time = await measure(page)
      if (round >= UNCOUNTED) times[index]!.push(time)
      await after()
    }
  }
  return times.map(median)
}

try {
  await phone.openApp()
  await page
    .getByRole("button", { name: /^利息能主张到哪里/ })
    .first()
    .click()
  await page.waitForURL(/threads/)
  await page.goto(`${page.url().split("?")[0]}/files`)
  const row = page.getByRole("button", { name: LONG })
  await row.waitFor()
  const backToFolder = async () => {
    await page.waitForTimeout(700)
    await page.goBack()
    await row.waitFor()
    await page.waitForTimeout(300)
  }
  await phone.stopCopyingMessages()
  await phone.slowDown(SLOWER)
  const [opened, shortOne, bare] = (await middleOfEach(
    [timeToOpen(LONG, `第 ${paragraphs.length} 段`), backToFolder],
    [timeToOpen(SHORT, "到此为止"), backToFolder],
    [timeOfBareParagraphs, () => page.waitForTimeout(100)]
  )) as [number, number, number]
  await phone.slowDown(1)
  await row.click()
  await page.getByTestId("doc-bar-find").click()
  const [marked] = (await middleOfEach([timeToMark, () => page.waitForTimeout(200)])) as [number]
  holdLimit({
    what: `opening a pleading of ${PAGES} pages`,
    measured: opened / (shortOne + bare),
    most: MOST,
    unit: "×",
    floor: `one of a line, ${shortOne.toFixed(0)} ms, and bare paragraphs, ${bare.toFixed(0)} ms`
  })
  holdLimit({
    what: `marking ${paragraphs.length / EVERY} hits in it`,
    measured: marked,
    most: MOST_MS,
    unit: "ms"
  })
} finally {
  await phone.stop()
}
