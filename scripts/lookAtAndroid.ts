import { writeFileSync } from "node:fs"
import * as path from "node:path"
import { pathToFileURL } from "node:url"
import type { Browser, Page, PageScreenshotOptions } from "playwright-core"
import { signInAndPair } from "../journeys/kit/pairing.ts"
import { Phone } from "../journeys/phone/phone.ts"
import { htmlOf } from "../journeys/phone/picture/html.ts"
import { LaidOutScreen } from "../journeys/phone/picture/laidOutScreen.ts"
import type { CharacterWidth } from "../journeys/phone/picture/lines.ts"
import { untilAtRest } from "../journeys/phone/until.ts"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import { phoneBundle } from "./bundle.ts"

const LARGEST_TEXT = "22pt"

/** How wide the browser draws these characters. All others are as wide as they are high, like Chinese ones. */
const measureCharacters = async (page: Page): Promise<CharacterWidth> => {
  const widths = await page.evaluate(() => {
    const canvas = document.createElement("canvas").getContext("2d")!
    const measured: Record<string, number> = {}
    for (const weight of [400, 700]) {
      canvas.font = `${weight} 100px sans-serif`
      for (let code = 0x20; code < 0x2600; code++) {
        const character = String.fromCharCode(code)
        measured[weight + character] = canvas.measureText(character).width / 100
      }
    }
    return measured
  })
  return (character, isBold) => widths[(isBold ? 700 : 400) + character] ?? 1
}

/** The app for Android, signed in and paired. A phone's own engine lays out what it asks for, and the browser paints that. */
export const openAndroidApp = async (browser: Browser, ready: SandboxReady, folder: string) => {
  const page = await browser.newPage()
  const widthOf = await measureCharacters(page)
  let screen!: LaidOutScreen
  const phone = new Phone(
    await phoneBundle(),
    ready.app,
    null,
    (surroundings) => (screen = new LaidOutScreen(surroundings, widthOf))
  )
  await signInAndPair(phone, ready)

  return {
    phone,
    open: async (address: string, display: Phone["display"]) => {
      phone.display = display
      await phone.goto(address)
      await untilAtRest(() => phone.screen.state)
    },
    screenshot: async (options: PageScreenshotOptions) => {
      // Only a page that is a file itself may show pictures from the phone's files.
      const drawing = path.join(folder, "android.html")
      writeFileSync(drawing, htmlOf(screen))
      await page.setViewportSize(phone.display)
      await page.goto(pathToFileURL(drawing).href)
      return page.screenshot(options)
    },
    chooseLargestText: async () => {
      await phone.goto(`${ready.app}/settings`)
      await phone.getByText("文字大小").waitFor()
      const isThere = phone.getByText(LARGEST_TEXT, { exact: true })
      while (!(await isThere.isVisible())) {
        screen.adjust("文字大小", "increment")
        await phone.waitForTimeout(100)
      }
    },
    close: phone.throwAway
  }
}
