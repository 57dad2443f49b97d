import { expect, onTestFinished } from "vitest"
import { openBrowser } from "../scripts/chromium.ts"
import { screensToLookAt } from "../scripts/lookRoutes.ts"
import { journey } from "./kit/journey.ts"
import { signInAndPairOverRelay } from "./kit/pairing.ts"

// `npm run look` and `npm run bench` press buttons in browsers of their own. If the app no longer obeyed them, no other test would show it.
journey("npm run look finds the screens that it takes pictures of", async ({ sandbox }) => {
  const browser = await openBrowser()
  onTestFinished(() => browser.close())
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, locale: "zh-CN" })
  await page.goto(sandbox.app)
  await signInAndPairOverRelay(page, sandbox)
  const screens = await screensToLookAt(page, sandbox.app, [])
  expect(screens.filter(({ address }) => address.includes("unknown"))).toEqual([])
})
