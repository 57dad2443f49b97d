import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs"
import { createRequire } from "node:module"
import * as path from "node:path"
import type { Page } from "playwright-core"
import { signInAndPairOverRelay } from "../journeys/kit/pairing.ts"
import { runSandbox } from "../journeys/kit/runSandbox.ts"
import { buildApp } from "./buildApp.ts"
import { openBrowser } from "./chromium.ts"
import { openAndroidApp } from "./lookAtAndroid.ts"
import { type Look, pageOf, type Stumble } from "./lookPage.ts"
import { screensToLookAt } from "./lookRoutes.ts"
import { lookAtUntidyOffice } from "./lookUntidy.ts"
import { settled } from "./settled.ts"

// Opens every screen that a link can open, with the sandbox's cases, and writes one page with all the pictures and
// with what a screen reader's user would stumble over. Words after the command name the routes to look at. With
// "--android", each screen is also shown as the app for Android asks the phone to draw it. With "--untidy", the screens
// are those of an untidy office instead.

const FOLDER = path.join(import.meta.dirname, "../.cache/look")

const SIZES = { phone: [390, 844], tablet: [820, 1180], desktop: [1280, 800] } as const
const SCHEMES = ["light", "dark"] as const

const ANDROID_SIZES = { phone: [390, 844], "small-phone": [360, 640], tablet: [820, 1180] } as const

/** The largest that a phone's own settings offer for all apps, on a small phone. */
const LARGE_LETTERS = { width: 360, height: 640, colorScheme: "light", fontScale: 2 } as const

const AXE = readFileSync(createRequire(import.meta.url).resolve("axe-core/axe.min.js"), "utf8")

const stumblesOf = async (page: Page): Promise<ReadonlyArray<Stumble>> => {
  await page.evaluate(AXE)
  return page.evaluate(async () => {
    const { axe } = window as unknown as {
      axe: { run: (options: object) => Promise<{ violations: ReadonlyArray<Stumble> }> }
    }
    // This rule wants names that read like the text on the screen. The app's names join separate texts with commas, and
    // leave out badges.
    const rules = { "label-content-name-mismatch": { enabled: false } }
    return (await axe.run({ rules })).violations.map(({ help, nodes }) => ({
      help,
      nodes: nodes.map(({ html }) => ({ html }))
    }))
  })
}

const chooseTextSize = async (page: Page, home: string, size: string) => {
  await page.goto(`${home}?gallery`)
  await page.getByRole("radio", { name: size, exact: true }).click()
  await page.getByText("已保存", { exact: true }).waitFor()
}

const lookEverywhere = async (app: string) => {
  const browser = await openBrowser()
  const { ready, stop } = await runSandbox(app)
  try {
    const page = await browser.newPage({
      viewport: { width: 390, height: 844 },
      locale: "zh-CN",
      timezoneId: "Asia/Shanghai"
    })
    await page.goto(ready.app)
    await signInAndPairOverRelay(page, ready)
    const names = process.argv.slice(2).filter((word) => !word.startsWith("--"))
    const routes = await screensToLookAt(page, ready.app, names)

    const looks = new Map<string, Look>()
    const picture = async (name: string, look: string, from: Pick<Page, "screenshot"> = page) => {
      const file = `${name}-${look}.png`
      await from.screenshot({ path: path.join(FOLDER, file) })
      looks.get(name)?.pictures.push(file)
    }
    for (const { address, name } of routes) {
      await page.setViewportSize({ width: 390, height: 844 })
      await page.emulateMedia({ colorScheme: "light" })
      await page.goto(address)
      await settled(page)
      looks.set(name, {
        name,
        address: new URL(address).pathname,
        pictures: [],
        stumbles: await stumblesOf(page)
      })
      for (const [size, [width, height]] of Object.entries(SIZES)) {
        await page.setViewportSize({ width, height })
        for (const colorScheme of SCHEMES) {
          await page.emulateMedia({ colorScheme })
          await page.waitForTimeout(150)
          await picture(name, `${size}-${colorScheme}`)
        }
      }
    }
    await page.setViewportSize({ width: 390, height: 844 })
    await page.emulateMedia({ colorScheme: "light" })
    await chooseTextSize(page, ready.app, "22")
    for (const { address, name } of routes) {
      await page.goto(address)
      await settled(page)
      await picture(name, "largest-text")
    }
    if (process.argv.includes("--android")) {
      const android = await openAndroidApp(browser, ready, FOLDER)
      for (const { address, name } of routes) {
        for (const [size, [width, height]] of Object.entries(ANDROID_SIZES)) {
          for (const colorScheme of SCHEMES) {
            await android.open(address, { width, height, colorScheme })
            await picture(name, `android-${size}-${colorScheme}`, android)
          }
        }
        await android.open(address, LARGE_LETTERS)
        await picture(name, "android-large-letters", android)
      }
      await android.chooseLargestText()
      for (const { address, name } of routes) {
        await android.open(address, { width: 390, height: 844, colorScheme: "light" })
        await picture(name, "android-largest-text", android)
      }
      android.close()
    }
    const result = path.join(FOLDER, "index.html")
    writeFileSync(result, pageOf([...looks.values()]))
    const stumbles = [...looks.values()].filter((look) => look.stumbles.length > 0)
    console.log(`${looks.size} screens: ${result}`)
    for (const { name, stumbles: found } of stumbles) {
      console.log(`  ${name}: ${found.map(({ help, nodes }) => `${help} (${nodes.length})`).join("; ")}`)
    }
  } finally {
    await browser.close()
    await stop()
  }
}

const app = await buildApp()
rmSync(FOLDER, { recursive: true, force: true })
mkdirSync(FOLDER, { recursive: true })
await (process.argv.includes("--untidy") ? lookAtUntidyOffice(app, FOLDER) : lookEverywhere(app))
