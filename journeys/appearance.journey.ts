import type { Page } from "playwright-core"
import { expect } from "vitest"
import { journey } from "./kit/journey.ts"
import { reads } from "./kit/touch.ts"

const choose = (page: Page, name: string) => page.getByRole("radio", { name, exact: true }).click()

const chosen = (page: Page) => page.getByRole("radio", { checked: true }).allTextContents()

const STOPPED = "The database stands still."

/**
 * Freezes the worker in which the browser's database runs, near the end of its next write: the new pages are in the file
 * already, and the journal beside it still holds the old ones, to undo an unfinished write.
 */
const stopDatabaseInNextChange = async (page: Page) => {
  const [thread] = page.workers()
  const flushes = 4
  await thread!.evaluate(
    ([stopAt, word]) => {
      // TypeScript only has the types of a page here, not those of a worker.
      const { FileSystemSyncAccessHandle } = globalThis as unknown as {
        readonly FileSystemSyncAccessHandle: { readonly prototype: { flush: () => void } }
      }
      const { flush } = FileSystemSyncAccessHandle.prototype
      let count = 0
      FileSystemSyncAccessHandle.prototype.flush = function () {
        flush.call(this)
        if (++count < stopAt) return
        console.log(word)
        Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0)
      }
    },
    [flushes, STOPPED] as const
  )
}

const crash = async (page: Page) => {
  const browser = await page.context().newCDPSession(page)
  const crashed = page.waitForEvent("crash")
  browser.send("Page.crash").catch(() => "Nobody is left to answer.")
  await crashed
}

journey(
  "a look stays as it was last kept when the app dies while the next is written",
  async ({ phone, sandbox }) => {
    const gallery = `${sandbox.app}?gallery`
    // Only one page at a time holds the database.
    await phone.goto("about:blank")
    const dying = await phone.context().newPage()
    await dying.goto(gallery)
    for (const choice of ["松林", "深色", "22"]) await choose(dying, choice)
    await reads(dying, "已保存")

    await stopDatabaseInNextChange(dying)
    const stopped = dying.waitForEvent("console", (message) => message.text() === STOPPED)
    await choose(dying, "11")
    await choose(dying, "鸢尾")
    expect(await chosen(dying)).toEqual(["鸢尾", "11", "深色", "文字"])
    await stopped
    await reads(dying, "正在保存…")
    await crash(dying)

    // The app also notes an unfinished write outside of the database, and would repeat it now. Without that note, this
    // tests the database alone.
    await phone.addInitScript(() => localStorage.removeItem("veskora:unfinished-write:preferences"))
    await phone.goto(gallery)
    await expect.poll(() => chosen(phone)).toEqual(["松林", "22", "深色", "文字"])
    const title = phone.getByRole("heading", { name: "文字" })
    expect(await title.evaluate((text) => getComputedStyle(text).fontSize)).toBe("29px")

    await choose(phone, "16")
    await reads(phone, "已保存")
    await phone.reload()
    await expect.poll(() => chosen(phone)).toEqual(["松林", "16", "深色", "文字"])
  }
)
