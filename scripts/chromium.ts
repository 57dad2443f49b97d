import { accessSync, constants } from "node:fs"
import * as path from "node:path"
import { type Browser, type BrowserContext, type BrowserContextOptions, chromium } from "playwright-core"
import { runProgram } from "./runProgram.ts"

/** A Chromium that has no window, tabs or menus, and does the same for half the work. */
const WITHOUT_WINDOW = "chromium-headless-shell"
const NAMES = [WITHOUT_WINDOW, "chromium", "chromium-browser", "google-chrome", "google-chrome-stable"]

const isProgram = (file: string): boolean => {
  try {
    accessSync(file, constants.X_OK)
    return true
  } catch {
    return false
  }
}

const onPath = (names: ReadonlyArray<string>): string | undefined =>
  (process.env["PATH"] ?? "")
    .split(path.delimiter)
    .flatMap((folder) => names.map((name) => path.join(folder, name)))
    .find(isProgram)

/** The browser for the journeys: the one that CHROMIUM names, or else the first on PATH. */
const findChromium = (): string | undefined => process.env["CHROMIUM"] || onPath(NAMES)

/** Finds Chromium, or installs it where that needs nobody's leave; otherwise says what to install. */
export const provideChromium = async (): Promise<string> => {
  const found = findChromium()
  if (found !== undefined) return found
  if (process.getuid?.() === 0 && onPath(["apt-get"]) !== undefined) {
    const env = { DEBIAN_FRONTEND: "noninteractive" }
    await runProgram("apt-get", ["update"], { env })
    const install = (browser: string) =>
      runProgram("apt-get", ["install", "--yes", browser, "fonts-noto-cjk"], { env })
    // Not every Debian has the package of that name.
    await install(WITHOUT_WINDOW).catch(() => install("chromium"))
  }
  const installed = findChromium()
  if (installed !== undefined) return installed
  throw new Error(
    "The journeys need a browser: install Chromium and a Chinese font (on Debian: chromium, fonts-noto-cjk), or name your Chromium in the variable CHROMIUM."
  )
}

/**
 * A script clicks as soon as something is there. A person first needs to see it, so a click counts as if it came half a second later.
 * What a journey taps on the touch screen comes when it comes.
 */
const clickLikeAPerson = (context: BrowserContext) =>
  context.addInitScript(() => {
    const { get } = Object.getOwnPropertyDescriptor(Event.prototype, "timeStamp")!
    Object.defineProperty(PointerEvent.prototype, "timeStamp", {
      get(this: PointerEvent) {
        return this.pointerType === "mouse" ? performance.now() + 500 : get!.call(this)
      }
    })
  })

/** Lawyers have their systems in Chinese. The font of such a system has higher letters than that of another. */
const env = { ...process.env, FC_LANG: "zh-cn" }

/** Starts the browser without a window. */
export const openBrowser = async (...switches: ReadonlyArray<string>): Promise<Browser> => {
  const browser = await chromium.launch({
    executablePath: await provideChromium(),
    args: ["--no-sandbox", ...switches],
    env
  })
  return browser.on("context", clickLikeAPerson)
}

/** Starts the browser with all that it keeps in this folder, as on somebody's own device. */
export const openProfile = async (
  folder: string,
  options: BrowserContextOptions,
  switches: ReadonlyArray<string>
): Promise<BrowserContext> => {
  const context = await chromium.launchPersistentContext(folder, {
    ...options,
    executablePath: await provideChromium(),
    args: ["--no-sandbox", ...switches],
    env
  })
  await clickLikeAPerson(context)
  return context
}
