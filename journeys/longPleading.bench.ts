import type { Page } from "playwright-core"
import * as path from "node:path"
import { writeFileSync } from "node:fs"
import { startMeasuredPhone } from "./measuredPhone.ts"

// A pleading of sixty pages, as the app opens it, beside its bare paragraphs in the same typeface; and how soon a word
// that is typed is marked wherever it stands.

const PAGES = 60
const PARAGRAPHS_A_PAGE = 14
const TIMES = 7
const MOST = 2
const MOST_MS = 100

const paragraphs = Array.from(
  { length: PAGES * PARAGRAPHS_A_PAGE },
  (_, index) =>
    `第 ${index + 1} 段：被告收到货物后未提出异议，**也未支付货款**，原告多次催讨均无结果，故请求判令被告支付价款及逾期利息。`
)

const phone = await startMeasuredPhone({
  write: ({ caseFolders }) =>
    writeFileSync(
      path.join(caseFolders.root, "民间借贷-周砚秋/长文书.md"),
      `# 代理词\n\n${paragraphs.join("\n\n")}\n`
    )
})
const { page } = phone

/** From the press until all of it stands on the page and is painted. */
const timeToOpen = (target: Page) =>
  target.evaluate(async (last) => {
    const row = [...document.querySelectorAll<HTMLElement>("[role=button]")].find(
      ({ ariaLabel }) => ariaLabel === "长文书.md"
    )!
    const pressedAt = performance.now()
    row.click()
    while (!document.body.textContent!.includes(last)) await new Promise(requestAnimationFrame)
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    return performance.now() - pressedAt
  }, `第 ${paragraphs.length} 段`)

const timeOfBareParagraphs = (target: Page) =>
  target.evaluate(async (texts) => {
    const page = document.createElement("div")
    page.style.cssText =
      'position:fixed;inset:0;z-index:99;overflow:auto;background:#fff;padding:42px;font:13.5px/27px "VeskoraSerifV2-Regular"'
    const beganAt = performance.now()
    for (const text of texts) {
      const paragraph = document.createElement("p")
      paragraph.textContent = text
      page.append(paragraph)
    }
    document.body.append(page)
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    const time = performance.now() - beganAt
    page.remove()
    return time
  }, paragraphs)

/** From the letter until every hit is marked. */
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
    type("原告")
    while (marked() < count) await new Promise(requestAnimationFrame)
    return performance.now() - typedAt
  }, paragraphs.length)

const least = async (measure: (target: Page) => Promise<number>, after: () => Promise<unknown>) => {
  let time = Infinity
  for (let round = 0; round < TIMES; round++) {
    time = Math.min(time, await measure(page))
    await after()
  }
  return time
}

try {
  await phone.openApp()
  await page
    .getByRole("button", { name: /^利息能主张到哪里/ })
    .first()
    .click()
  await page.waitForURL(/threads/)
  await page.goto(`${page.url().split("?")[0]}/files`)
  const row = page.getByRole("button", { name: "长文书.md" })
  await row.waitFor()
  const opened = await least(timeToOpen, async () => {
    await page.waitForTimeout(700)
    await page.goBack()
    await row.waitFor()
    await page.waitForTimeout(300)
  })
  const bare = await least(timeOfBareParagraphs, () => page.waitForTimeout(100))
  await row.click()
  await page.getByTestId("doc-bar-find").click()
  const marked = await least(timeToMark, () => page.waitForTimeout(200))
  console.log(
    `A pleading of ${PAGES} pages opens in ${opened.toFixed(0)} ms, its bare paragraphs in ${bare.toFixed(0)} ms:`
  )
  console.log(
    `  ${(opened / bare).toFixed(2)} times that; ${paragraphs.length} hits are marked in ${marked.toFixed(0)} ms`
  )
  if (opened / bare > MOST || marked > MOST_MS) {
    console.error(`It may take ${MOST} times as long, and marking ${MOST_MS} ms.`)
    process.exitCode = 1
  }
} finally {
  await phone.stop()
}
