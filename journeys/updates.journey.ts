import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { spokenOnBoth } from "./kit/microphone.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { openCalculators, openMe, openTab, toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { signInAlone } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"

const A_MOMENT = 60_000
const LONG = 60 * A_MOMENT
/** Away for so long, the app looks for a new version when it comes back, but does not restart by itself yet. */
const A_WHILE = 20 * A_MOMENT

const begin = async (phone: AnyPhone, what: string) => {
  await toMainTabs(phone)
  await press(phone, "新建")
  await phone.getByRole("menuitem", { name: what }).click()
}

spokenOnBoth(
  "an update that was put aside is there after a long absence, and nothing that was typed or said is lost",
  async ({ leaveFor, phone, sandbox }) => {
    await consoleOf(sandbox).publishApp()
    await signInAndPair(phone, sandbox)
    await leaveFor(A_WHILE)
    await reads(phone, "新版本已下载")
    await press(phone, "稍后")
    await phone.getByText("新版本已下载").waitFor({ state: "detached" })

    await begin(phone, "加日程")
    await enter(phone, "日程标题", "一审开庭审理")
    await leaveFor(A_MOMENT)
    await phone.getByRole("textbox", { name: "日程标题" }).waitFor()

    const notes = await consoleOf(sandbox).countFromNow("veskora.capture.note")
    await begin(phone, "记一笔")
    await reads(phone, "00:01")
    // A phone that takes long to save leaves the new version to the next absence.
    const isNew = phone.getByRole("button", { name: /检查更新/ })
    do {
      await leaveFor(LONG)
      await openMe(phone)
      await isNew.or(phone.getByRole("button", { name: "立即重启应用新版本" })).waitFor()
    } while (!(await isNew.isVisible()))
    await begin(phone, "加日程")
    expect(await phone.getByRole("textbox", { name: "日程标题" }).inputValue()).toBe("一审开庭审理")
    // The restart may have cut off the note on its way. Then it is sent again under the same id.
    await expect.poll(notes).toBeGreaterThan(0)
  }
)

journeyOnBoth(
  "an update waits while it would lose pictures, and asks whoever does not",
  async ({ leaveFor, phone, sandbox }) => {
    await consoleOf(sandbox).publishApp()
    await signInAndPair(phone, sandbox)
    await leaveFor(A_WHILE)
    await reads(phone, "新版本已下载")
    // She left without an answer.
    await openMe(phone)
    await press(phone, "退出登录")
    await leaveFor(LONG)
    await press(phone, "取消")
    await toMainTabs(phone)
    await openTab(phone, "工具")
    await phone.getByRole("button", { name: /^拍卷转 PDF/ }).click()
    await press(phone, "添加素材")
    const dialog = phone.waitForEvent("filechooser")
    await press(phone, "从相册选")
    await (await dialog).setFiles(photographOf("合同"))
    await phone.getByText(/^1 个素材/).waitFor()
    await leaveFor(LONG)
    await phone.getByText(/^1 个素材/).waitFor()

    await press(phone, "立即重启")
    await reads(phone, "图片处理里的图片还没有完成，重启后要重新开始。")
    await press(phone, "取消")
    await phone.getByText(/^1 个素材/).waitFor()
    await press(phone, "立即重启")
    await press(phone, "仍然重启")
    await phone.getByText(/^1 个素材/).waitFor({ state: "detached" })
  }
)

journeyOnBoth(
  "an update waits while a calculator is filled in, also if she has gone to look something up",
  async ({ leaveFor, phone, sandbox }) => {
    await consoleOf(sandbox).publishApp()
    await signInAlone(phone, sandbox)
    await leaveFor(A_WHILE)
    await reads(phone, "新版本已下载")
    await openCalculators(phone)
    await phone.getByRole("button", { name: /^诉讼费/ }).click()
    const amount = phone.getByRole("textbox", { name: "诉讼标的额" })
    await amount.fill("300000")
    await openTab(phone, "工作台")
    await leaveFor(LONG)
    await openCalculators(phone)
    await phone.getByRole("button", { name: /^诉讼费/ }).click()
    expect(await amount.inputValue()).toMatch(/^300,?000$/)
  }
)

journey("no update is worth what was typed", async ({ leaveFor, phone, sandbox }) => {
  await consoleOf(sandbox).publishApp()
  await signInAndPair(phone, sandbox)
  await leaveFor(A_WHILE)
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
  // The old offer may still be fading out while the new one appears.
  await expect.poll(() => phone.getByRole("button", { name: "立即重启" }).count()).toBe(1)
  const reloaded = phone.waitForEvent("load")
  await press(phone, "立即重启")
  await reloaded
  await phone.getByRole("textbox", { name: "消息" }).getByText("还没写完的话").waitFor()
})

journeyOnAndroidAlone(
  "an update waits while a link has brought the lawyer back",
  async ({ phone, sandbox }) => {
    await consoleOf(sandbox).publishApp()
    await signInAndPair(phone, sandbox)
    await phone.leaveFor(A_WHILE)
    await reads(phone, "新版本已下载")
    const absence = phone.leaveFor(LONG)
    phone.followLink("tools/calculator")
    await absence
    // The app would have started anew by now.
    await phone.waitForTimeout(1000)
    await reads(phone, "选一个场景")
  }
)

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

journeyOnAndroidAlone("what was not signed for this app does not run", async ({ phone, sandbox }) => {
  const { publishApp, switchOnService } = consoleOf(sandbox)
  const look = phone.getByRole("button", { name: /检查更新/ })
  const isRefused = async () => {
    await look.click()
    await reads(phone, "无法检查更新。")
    await press(phone, "知道了")
  }
  await publishApp()
  await switchOnService("app", "unsigned-updates")
  await signInAlone(phone, sandbox)
  await openMe(phone)
  await isRefused()
  await switchOnService("app", "wrongly-signed-updates")
  await isRefused()
  await switchOnService("app")
  await look.click()
  await phone.getByText(/^已更新到 .+ 的版本$/).waitFor()
})
