import * as path from "node:path"
import type { Page } from "playwright-core"
import { pairAnother, signInAndPair } from "../journeys/kit/pairing.ts"
import { runSandbox } from "../journeys/kit/runSandbox.ts"
import { consoleOf } from "../journeys/kit/sandboxConsole.ts"
import { UNTIDY_COMPUTERS } from "../sandbox/computers/practice/untidy/untidyComputers.ts"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import { openBrowser } from "./chromium.ts"
import { moveBrowserClock } from "./clock/moveBrowserClock.ts"
import { setClocks } from "./clock/testTime.ts"
import { layOnSheets, type Picture } from "./lookSheets.ts"
import { settled } from "./settled.ts"

// Pictures of what a lawyer with an untidy office sees, to be read with one question: what do I believe now, and is it so?

const WIDTH = 390
const HEIGHT = 844
const NARROW = 320
const TABLET = 1_180
/** The greatest height of a picture. Nobody reads more of one. */
const HIGHEST = 8_000

/** The day's hearings are still ahead. */
const MORNING = "2027-03-09 08:00"

interface Place {
  readonly name: string
  /** The path within the app. */
  readonly address: string
  /** The tab that is pressed there. */
  readonly tab?: string
  readonly width?: number
}

const MAIN: ReadonlyArray<Place> = [
  { name: "工作台", address: "/?tab=workbench" },
  { name: "待办", address: "/workbench/tasks" },
  { name: "案件", address: "/?tab=cases" },
  { name: "会话", address: "/conversations" },
  { name: "律助-对话", address: "/steward", tab: "对话" },
  { name: "律助-今天", address: "/steward", tab: "今天" },
  { name: "律助-任务", address: "/steward", tab: "任务" },
  { name: "工具", address: "/?tab=tools" }
]

/**
 * Every case, with its files and conversations. If two computers have the same case, these are shown only once, and its
 * page for both.
 */
const placesOn = (untidy: SandboxReady["computers"]): ReadonlyArray<Place> => {
  const seen = new Set<string>()
  return UNTIDY_COMPUTERS.flatMap(({ cases }, index) =>
    cases.flatMap(({ conversations, files, key }) => {
      const { environmentId } = untidy[index]!
      const ofCase = `/cases/${environmentId}/${encodeURIComponent(key)}`
      const page = { name: `${index + 1} ${key}`, address: `${ofCase}?tab=overview` }
      if (seen.has(key)) return [page]
      seen.add(key)
      return [
        page,
        { name: `${key} 材料`, address: `${ofCase}?tab=files` },
        ...conversations.map(({ title }, place) => ({
          name: title,
          address: `/threads/${environmentId}/${encodeURIComponent(`${key}-${place + 1}`)}`
        })),
        ...Object.keys(files).map((file) => ({
          name: `${key} ${path.basename(file)}`,
          address: `${ofCase}/files/view?fullPath=${encodeURIComponent(file)}`
        }))
      ]
    })
  )
}

/** Some of the screens again, on a tablet and on a narrow phone. */
const otherSizes = (first: ReadonlyArray<Place>): ReadonlyArray<Place> =>
  [
    { ...MAIN[0]!, width: TABLET },
    ...[MAIN[0]!, MAIN[2]!, ...first].map((place) => ({ ...place, width: NARROW }))
  ].map((place) => ({ ...place, name: `${place.name} ${place.width}` }))

/** How often the window is made higher at most: rows that were far away can turn out higher than the list had guessed. */
const TRIES = 6

/** Makes the window as high as the longest list in it, so that one picture has it whole. */
const openWhole = async (page: Page, width: number) => {
  for (let tries = 0; tries < TRIES; tries++) {
    const hidden = await page.evaluate(() =>
      [...document.querySelectorAll("*")].reduce((most, each) => {
        const below = each.scrollHeight - each.clientHeight
        return below > most && /auto|scroll/.test(getComputedStyle(each).overflowY) ? below : most
      }, 0)
    )
    if (hidden === 0) return
    const height = Math.min(page.viewportSize()!.height + hidden, HIGHEST)
    await page.setViewportSize({ width, height })
    await page.waitForTimeout(300)
  }
}

export const lookAtUntidyOffice = async (app: string, folder: string): Promise<void> => {
  setClocks(MORNING)
  const browser = await openBrowser()
  const { ready, stop } = await runSandbox(app, "--untidy")
  try {
    const context = await browser.newContext({
      viewport: { width: WIDTH, height: HEIGHT },
      locale: "zh-CN",
      timezoneId: "Asia/Shanghai"
    })
    await moveBrowserClock(context)
    const page = await context.newPage()
    await page.goto(ready.app)
    const [desk, laptop] = ready.computers.slice(-UNTIDY_COMPUTERS.length)
    await signInAndPair(page, ready, desk)
    await pairAnother(page, ready, laptop!)

    const pictures: Array<Picture> = []
    const look = async ({ address, name, tab, width = WIDTH }: Place) => {
      await page.setViewportSize({ width, height: HEIGHT })
      await page.evaluate((next) => {
        history.pushState(null, "", next)
        dispatchEvent(new PopStateEvent("popstate"))
      }, address)
      await settled(page)
      if (tab !== undefined) {
        await page.getByRole("tab", { name: tab, exact: true }).click()
        await settled(page)
      }
      await openWhole(page, width)
      const picture = `${String(pictures.length + 1).padStart(2, "0")}-${name.replaceAll("/", "_")}`
      await page.screenshot({ path: path.join(folder, `${picture}.png`) })
      pictures.push({ name: picture, ...page.viewportSize()! })
    }
    const places = placesOn([desk!, laptop!])
    const casePages = places.filter(({ address }) => address.endsWith("?tab=overview")).slice(0, 2)
    for (const place of [...MAIN, ...places, ...otherSizes(casePages)]) await look(place)
    await consoleOf(ready).setAwake(desk!, false)
    for (const place of [...MAIN, ...places.slice(0, 3)]) {
      await look({ ...place, name: `${place.name}（一台休眠）` })
    }

    const sheets = await layOnSheets(browser, folder, pictures)
    console.log(`${pictures.length} screens on ${sheets} sheets: ${folder}`)
  } finally {
    await browser.close()
    await stop()
  }
}
