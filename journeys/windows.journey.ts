import type { Page } from "playwright-core"
import { expect } from "vitest"
import { journey } from "./kit/journey.ts"
import { openConversations, phonesAt, signInAndPair } from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { register, signOut } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const ELSEWHERE = "梧岚已在另一个窗口打开"

/** Opens the same address in another window, which finds the app at work in this one. */
const openAgain = async (page: Page) => {
  const other = await page.context().newPage()
  await other.goto(page.url())
  await reads(other, ELSEWHERE)
  return other
}

const openConversation = async (page: Page) => {
  await openConversations(page)
  await page.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await page.getByRole("textbox", { name: "消息" }).waitFor()
}

const hasText = (page: Page, text: string) =>
  page.getByRole("textbox", { name: "消息" }).getByText(text, { exact: true }).waitFor()

journey(
  "one press goes on in another window, where its link leads, with all that was on its way in the first",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    await signInAndPair(phone, sandbox, office)
    await openConversation(phone)
    const other = await openAgain(phone)
    await phone.getByRole("textbox", { name: "消息" }).pressSequentially("写了一半")
    await press(other, "在这里使用")
    await hasText(other, "写了一半")
    // The first window loads its address again. Until it has heard there that the other one is at work, it waits for its
    // turn.
    await phone.getByRole("button", { name: "在这里使用" }).waitFor()
    await expect.poll(() => phonesAt(sandbox, office!)).toBe(1)
    await other.reload()
    await hasText(other, "写了一半")

    await openTab(other, "工作台")
    const all = other.getByRole("button", { name: /^全部 \d+ 件$/ })
    const before = Number((await all.innerText()).match(/\d+/))
    await consoleOf(sandbox).breakComputer(office!, {
      call: "veskora.workbench.completeTask",
      as: "slow",
      delayMs: 5000
    })
    await other
      .getByRole("checkbox", { name: /^标记完成/ })
      .first()
      .click()
    await press(phone, "在这里使用")
    await hasText(phone, "写了一半")
    await openTab(phone, "工作台")
    await press(phone, `全部 ${before - 1} 件`)
  }
)

journey(
  "a window that does not answer is to be closed, or hands over its work when it wakes",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openConversation(phone)
    const other = await openAgain(phone)
    await phone.getByRole("textbox", { name: "消息" }).pressSequentially("最后一句")
    const asleep = phone.evaluate(() => {
      const wakesAt = Date.now() + 8000
      while (Date.now() < wakesAt);
    })
    await press(other, "在这里使用")
    await reads(other, "那个窗口没有回应。请关闭它，这里会自动打开。")
    await asleep
    await hasText(other, "最后一句")
    await reads(phone, ELSEWHERE)
  }
)

journey("a window that has crashed is in nobody's way", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await openConversation(phone)
  await phone.getByRole("textbox", { name: "消息" }).pressSequentially("还没发出去")
  await untilKept(phone)
  const other = await openAgain(phone)
  await Promise.all([phone.waitForEvent("crash"), phone.goto("chrome://crash").catch(() => undefined)])
  await press(other, "在这里使用")
  await hasText(other, "还没发出去")
})

journey(
  "no window takes over what would be lost, unless the lawyer gives it up",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openConversation(phone)
    const other = await openAgain(phone)
    await phone.evaluate(() => {
      navigator.storage.getDirectory = () => Promise.reject(new Error("No room is left"))
    })
    await enter(phone, "消息", "还没写完的话")
    await press(other, "在这里使用")
    await reads(other, "那个窗口里有内容无法保存，请先回到那里处理。")
    await phone.evaluate(() => void delete (navigator.storage as Partial<StorageManager>).getDirectory)
    await press(other, "在这里使用")
    await hasText(other, "还没写完的话")

    await openTab(other, "工具")
    await other.getByRole("button", { name: /^拍卷转 PDF/ }).click()
    await press(other, "添加素材")
    const dialog = other.waitForEvent("filechooser")
    await press(other, "从相册选")
    await (await dialog).setFiles(photographOf("合同"))
    await other.getByText(/^1 个素材/).waitFor()
    await press(phone, "在这里使用")
    await reads(phone, "图片处理里的图片还没有完成，换到这里后要重新开始。")
    await other.getByText(/^1 个素材/).waitFor()
    await press(phone, "仍然在这里使用")
    await hasText(phone, "还没写完的话")
    await reads(other, ELSEWHERE)
  }
)

journey(
  "a window that waited shows nothing of one lawyer to the next who has signed in meanwhile",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "工作台")
    await phone.goto(sandbox.app)
    // Waits until the picture is stored with which the next start begins.
    await expect.poll(() => phone.evaluate(() => localStorage.length)).toBe(1)
    const other = await openAgain(phone)
    await signOut(phone)
    await register(phone, sandbox, "13900005555")
    await reads(phone, "另一个账号的电脑")
    const shown = other.evaluate(
      () =>
        new Promise<string>((resolve) => {
          new MutationObserver(() => resolve(document.getElementById("root")!.innerText)).observe(
            document.getElementById("root")!,
            { childList: true, subtree: true }
          )
        })
    )
    await press(other, "在这里使用")
    expect(await shown).not.toContain("工作台")
    await reads(other, "另一个账号的电脑")
  }
)

journey("a start that gets stuck says so, and the app still opens once it goes on", async ({ phone }) => {
  const goingOn = Promise.withResolvers<void>()
  await phone.route(/\/RootApp-/, async (route) => {
    await goingOn.promise
    await route.continue()
  })
  await phone.reload({ waitUntil: "domcontentloaded" })
  // The notice appears at the end of an animation of twenty seconds, which is skipped here.
  await phone.evaluate(() => document.getAnimations().forEach((animation) => animation.finish()))
  const notice = phone.getByRole("heading", { name: "梧岚还没有打开" })
  await notice.waitFor()
  goingOn.resolve()
  await notice.waitFor({ state: "hidden" })
})

journey("a private window that keeps no files says so before anybody signs in", async ({ phone }) => {
  await phone.addInitScript(() => {
    navigator.storage.getDirectory = () => Promise.reject(new DOMException("", "SecurityError"))
  })
  await phone.reload()
  await phone.getByText(/^浏览器在这个窗口里不保存文件/).waitFor()
})
