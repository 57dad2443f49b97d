import { mkdtempSync, rmSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { setTimeout as pause } from "node:timers/promises"
import type { BrowserContext, Page } from "playwright-core"
import { openProfile } from "../../scripts/chromium.ts"
import { moveBrowserClock } from "../../scripts/clock/moveBrowserClock.ts"
import { type Acts, actsOn } from "./acts.ts"
import { awaitedLater } from "./awaitedLater.ts"

const CLOSED_WITHIN_MS = 20_000

/** Journeys are too short for optimized code to pay off, and the other cores are busy with journeys of their own. */
const QUICK_TO_START = "--js-flags=--single-threaded --no-opt --no-maglev"

export interface ScreenSize {
  readonly width: number
  readonly height: number
}

interface Hardware {
  /** True for a device with a keyboard and a mouse, and without a touch screen. */
  readonly isLaptop?: boolean
  /** Switches that have Chromium simulate the hardware. */
  readonly switches?: ReadonlyArray<string>
  /** What the user has allowed the app before. */
  readonly allowed?: ReadonlyArray<"camera" | "microphone">
}

interface Device {
  readonly context: BrowserContext
  /** The page with which the browser has opened. The browser ends with its last page, so this one stays. */
  readonly blank: Page
  readonly acts: Acts
  readonly end: () => Promise<void>
}

/**
 * After a journey that ran out of time, a browser may never say that it has closed something, and all journeys would wait
 * for that. It ends with the process that started it.
 */
const closeSoon = (opened: { readonly close: () => Promise<void> }): Promise<void> =>
  Promise.race([opened.close(), pause(CLOSED_WITHIN_MS, undefined, { ref: false })])

/**
 * Deletes all that a browser has stored of the app. The page that was closed last keeps its databases open for a moment longer. If
 * the browser were told to clear them in that moment, it would never again open a file for the app. So their files are deleted first,
 * which fails until they are closed.
 */
const forgetApp = async ({ blank, context }: Device, address: string): Promise<void> => {
  // Only a page of the app's own address can delete its files. This one runs no script.
  await blank.goto(new URL("/windowLock.js", address).href)
  const deleteFiles = async () => {
    const folder = await navigator.storage.getDirectory()
    try {
      for await (const name of folder.keys()) await folder.removeEntry(name, { recursive: true })
      return true
    } catch {
      return false
    }
  }
  await blank.waitForFunction(deleteFiles, undefined, { polling: 20 })
  const browser = await context.newCDPSession(blank)
  await browser.send("Storage.clearDataForOrigin", { origin: new URL(address).origin, storageTypes: "all" })
  await browser.detach()
  await context.clearCookies()
  await blank.goto("about:blank")
}

/**
 * Browsers that journeys use one after another, each with a profile of its own that is emptied in between. The compiled
 * code of the app stays in the browser's cache, so that a journey starts in half the time.
 */
export class Devices {
  readonly #resting: Array<Device> = []
  readonly #hardware: Hardware

  constructor(hardware: Hardware = {}) {
    this.#hardware = hardware
  }

  async #start(): Promise<Device> {
    const { isLaptop = false } = this.#hardware
    const profile = mkdtempSync(path.join(tmpdir(), "veskora-device-"))
    const context = await openProfile(
      profile,
      { hasTouch: !isLaptop, isMobile: !isLaptop, locale: "zh-CN", timezoneId: "Asia/Shanghai" },
      [QUICK_TO_START, ...(this.#hardware.switches ?? [])]
    )
    await moveBrowserClock(context)
    return {
      context,
      blank: context.pages()[0] ?? (await context.newPage()),
      acts: await actsOn(context),
      end: async () => {
        await closeSoon(context)
        rmSync(profile, { recursive: true, force: true, maxRetries: 3 })
      }
    }
  }

  /** An empty page, and the notes of what the user does on it. */
  async take(size: ScreenSize, address: string) {
    const rested = this.#resting.pop()
    if (rested !== undefined) await forgetApp(rested, address)
    const device = rested ?? (await this.#start())
    const { acts, blank, context } = device
    const page = await context.newPage()
    const waitForEvent = page.waitForEvent.bind(page)
    Object.assign(page, {
      waitForEvent: (...event: Parameters<typeof waitForEvent>) => awaitedLater(waitForEvent(...event))
    })
    await page.setViewportSize(size)
    await context.grantPermissions([...(this.#hardware.allowed ?? [])])
    page.on("framenavigated", acts.note)
    return {
      page,
      acts,
      putAway: async (isSound: boolean) => {
        // A clock that was moved cannot be set right again.
        if (!isSound || acts.isClockMoved) return device.end()
        await context.setOffline(false)
        await context.clearPermissions()
        await Promise.all(context.pages().map((open) => (open === blank ? undefined : open.close())))
        this.#resting.push(device)
      }
    }
  }

  async end(): Promise<void> {
    await Promise.all(this.#resting.splice(0).map((device) => device.end()))
  }
}
