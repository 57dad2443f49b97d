import type { Page } from "playwright-core"
import { expect } from "vitest"
import { journey } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { openMe } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { signInAlone } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"

/** What a phone does when it is put into the pocket. */
const hide = (page: Page) =>
  page.evaluate(() => {
    Object.defineProperty(document, "visibilityState", { value: "hidden" })
    document.dispatchEvent(new Event("visibilitychange"))
  })

journey("an update that was put aside is there after the next pause", async ({ phone, sandbox }) => {
  await consoleOf(sandbox).publishApp()
  await signInAndPair(phone, sandbox, sandbox.computers[1]!)
  await reads(phone, "新版本已下载")
  await press(phone, "稍后")
  await phone.getByText("新版本已下载").waitFor({ state: "detached" })
  const reloaded = phone.waitForEvent("load")
  await hide(phone)
  await reloaded
  await phone.getByText(/^已更新到 .+ 的版本$/).waitFor()
})

journey("no update is worth what was typed", async ({ phone, sandbox }) => {
  await consoleOf(sandbox).publishApp()
  await signInAndPair(phone, sandbox)
  await reads(phone, "新版本已下载")
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await phone.evaluate(() => {
    navigator.storage.getDirectory = () => Promise.reject(new Error("No room is left"))
  })
  await enter(phone, "消息", "还没写完的话")
  await press(phone, "立即重启")
  await reads(phone, "无法保存待处理状态。")
  await press(phone, "知道了")
  await phone.evaluate(() => void delete (navigator.storage as Partial<StorageManager>).getDirectory)
  // What was there fades away while the offer comes back.
  await expect.poll(() => phone.getByRole("button", { name: "立即重启" }).count()).toBe(1)
  const reloaded = phone.waitForEvent("load")
  await press(phone, "立即重启")
  await reloaded
  await phone.getByRole("textbox", { name: "消息" }).getByText("还没写完的话").waitFor()
})

journey("whoever asks for a newer version gets it at once", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  await openMe(phone)
  const look = phone.getByRole("button", { name: /检查更新/ })
  await look.click()
  await reads(phone, "已是最新版本")
  await consoleOf(sandbox).publishApp()
  const reloaded = phone.waitForEvent("load")
  await look.click()
  await reloaded
  await phone.getByText(/^已更新到 .+ 的版本$/).waitFor()
})
