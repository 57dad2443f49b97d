import { mkdirSync } from "node:fs"
import * as path from "node:path"
import { type Browser, type BrowserContextOptions, chromium, type Page } from "playwright-core"
import { inject, test } from "vitest"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import { runSandbox } from "./runSandbox.ts"

const root = path.dirname(import.meta.dirname)

const PHONE = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }
const TABLET = { viewport: { width: 1180, height: 820 }, hasTouch: true, isMobile: true }

interface Cleanup {
  readonly onCleanup: (cleanup: () => Promise<void>) => void
}

const startSandbox = async ({ onCleanup }: Cleanup): Promise<SandboxReady> => {
  const { ready, stop } = await runSandbox(inject("app"))
  onCleanup(stop)
  return ready
}

/** Whether the journey failed is known only when its pages are put away. */
interface Task {
  readonly name: string
  readonly result?: { readonly state: string }
}

const openApp = async (
  { browser, sandbox, task }: { browser: Browser; sandbox: SandboxReady; task: Task },
  { onCleanup }: Cleanup,
  device: BrowserContextOptions
): Promise<Page> => {
  const context = await browser.newContext({ ...device, locale: "zh-CN", timezoneId: "Asia/Shanghai" })
  const page = await context.newPage()
  const errors: Array<Error> = []
  page.on("pageerror", (error) => errors.push(error))
  onCleanup(async () => {
    if (task.result?.state === "fail") {
      const picture = path.join(root, ".cache/journeys", `${task.name}.png`)
      mkdirSync(path.dirname(picture), { recursive: true })
      await page.screenshot({ path: picture })
      console.log(`What the page showed last: ${picture}`)
    }
    await context.close()
    if (errors.length > 0) throw new AggregateError(errors, `Nothing caught: ${errors.join("; ")}`)
  })
  await page.goto(sandbox.app)
  return page
}

/**
 * A test that does what a lawyer does. Each file has a sandbox of its own, with nothing in it yet;
 * each journey that asks for `phone` or `tablet` gets a new device on which the app was just opened.
 */
export const journey = test
  .extend("sandbox", { scope: "file" }, ({}, fixture) => startSandbox(fixture))
  .extend("browser", { scope: "file" }, async ({}, { onCleanup }) => {
    const browser = await chromium.launch({ executablePath: inject("chromium"), args: ["--no-sandbox"] })
    onCleanup(() => browser.close())
    return browser
  })
  .extend("phone", ({ browser, sandbox, task }, fixture) =>
    openApp({ browser, sandbox, task }, fixture, PHONE)
  )
  .extend("tablet", ({ browser, sandbox, task }, fixture) =>
    openApp({ browser, sandbox, task }, fixture, TABLET)
  )
