import type { Page } from "playwright-core"

/** After this time, a screen that waits for something says so. */
const SAYS_SO_MS = 600
const MOST_PATIENCE_MS = 10_000

/** Waits until the page has everything that it is loading, but not for ever. */
export const settled = async (page: Page) => {
  await page.waitForLoadState("networkidle")
  const isAnythingThere = page.locator("#root").getByText(/./).first()
  await isAnythingThere.waitFor({ timeout: MOST_PATIENCE_MS }).catch(() => undefined)
  await page.waitForTimeout(SAYS_SO_MS)
  const isOnItsWay = page.getByRole("progressbar").first()
  await isOnItsWay.waitFor({ state: "detached", timeout: MOST_PATIENCE_MS }).catch(() => undefined)
  await page.waitForTimeout(200)
}
