import type { Page } from "playwright-core"

/** Milliseconds from the press until the rows that fill the screen are painted. */
export const timeToOpen = async (page: Page, list: string): Promise<number> => {
  const time = await page.evaluate(async (name) => {
    const button = [...document.querySelectorAll<HTMLElement>("[role=button]")].find(
      ({ ariaLabel }) => ariaLabel === name
    )
    const pressedAt = performance.now()
    button?.click()
    // Until the rows are drawn, this point shows the page itself, whose text includes its button "清空".
    const atFoot = () => document.elementFromPoint(60, innerHeight - 30)?.textContent
    while (atFoot()?.includes("清空")) await new Promise(requestAnimationFrame)
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    return performance.now() - pressedAt
  }, list)
  await page.getByRole("button", { name: "清空" }).click()
  return time
}

export const median = (values: ReadonlyArray<number>) =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
