import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair, signInAndPairOverRelay } from "./kit/pairing.ts"
import { openCalculators, openTab } from "./kit/places.ts"
import { signInAlone } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"

/** Opens a question over the page 我的. `goBack` has to close the question first, and then lead back to the tabs. */
const leadsBack = async (phone: AnyPhone, goBack: () => Promise<unknown>) => {
  await press(phone, "我的")
  await press(phone, "退出登录")
  const question = phone.getByRole("alertdialog")
  await question.waitFor()
  await goBack()
  await question.waitFor({ state: "detached" })
  await reads(phone, "退出登录")
  await goBack()
  await phone.getByRole("tab", { name: "工具" }).click()
  await phone.getByRole("button", { name: /计算器$/ }).click()
  await reads(phone, "选一个场景")
  await goBack()
  await phone.getByRole("tab", { name: "会话" }).click()
}

journeyOnBoth("the way back closes what lies on top, and only then leaves", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  await leadsBack(phone, () => phone.keyboard.press("Escape"))
  await press(phone, "打开侧栏")
  await reads(phone, "全部会话")
  await phone.keyboard.press("Escape")
  await phone.getByText("全部会话").waitFor({ state: "detached" })
  // The next Escape leads to the tab that was open before.
  await phone.keyboard.press("Escape")
  await phone.getByRole("button", { name: /计算器$/ }).waitFor()
})

journey("so does the browser's own way back", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  const goBack = () => phone.goBack({ timeout: 500 }).catch(() => null)
  await leadsBack(phone, goBack)
  // Firefox does not tell whether the user or the page goes back.
  await phone.addInitScript(() => {
    Object.defineProperty(NavigateEvent.prototype, "userInitiated", { value: false })
  })
  await phone.goto(sandbox.app)
  await leadsBack(phone, goBack)
})

journey("a sheet does not lock the screen that the browser goes forward to", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  await phone.getByRole("tab", { name: "会话" }).click()
  await press(phone, "我的")
  await reads(phone, "退出登录")
  await phone.goBack()
  await press(phone, "添加附件")
  await phone.getByRole("dialog").waitFor()
  await phone.goForward()
  await press(phone, "退出登录")
})

journey("in a wide window the browser goes back through all that was open", async ({ tablet, sandbox }) => {
  await signInAndPair(tablet, sandbox)
  const conversation = (title: string) =>
    tablet.getByRole("button", { name: new RegExp(`^${title}`) }).click()
  const isOpen = async (title: string) => {
    await tablet.getByRole("heading", { name: title, exact: true }).waitFor()
    await expect.poll(() => tablet.title()).toBe(`${title} · 梧岚`)
  }
  const goBack = () => tablet.goBack({ timeout: 500 }).catch(() => null)
  const sheetIsClosedByBack = async () => {
    await press(tablet, "会话设置")
    await tablet.getByRole("dialog").waitFor()
    await goBack()
    await tablet.getByRole("dialog").waitFor({ state: "detached" })
  }

  await conversation("利息能主张到哪里")
  await isOpen("利息能主张到哪里")
  await conversation("二审代理意见")
  await isOpen("二审代理意见")
  await sheetIsClosedByBack()
  await goBack()
  await isOpen("利息能主张到哪里")
  await goBack()
  await isOpen("新会话")
  await tablet.goForward()
  await isOpen("利息能主张到哪里")
  await tablet.reload()
  await isOpen("利息能主张到哪里")
  await goBack()
  await isOpen("新会话")
  await goBack()
  await tablet.getByRole("tab", { name: "工作台", selected: true }).waitFor()
  await goBack()
  await expect.poll(() => tablet.url()).toBe("about:blank")
  await tablet.waitForLoadState()

  // Opened directly at an address, the app has no earlier page of its own in the browser's history.
  await tablet.goForward()
  await tablet.getByRole("tab", { name: "会话", exact: true }).click()
  await conversation("二审代理意见")
  await isOpen("二审代理意见")
  const address = tablet.url()
  await tablet.goto("about:blank")
  await tablet.goto(address)
  await sheetIsClosedByBack()
  await isOpen("二审代理意见")
  await goBack()
  await expect.poll(() => tablet.url()).toBe("about:blank")

  // At this width, there is no room for a conversation beside the list.
  await tablet.setViewportSize({ width: 590, height: 820 })
  await tablet.goto(address)
  await press(tablet, "返回上一级")
  await tablet.getByRole("button", { name: "打开侧栏" }).waitFor()
  await goBack()
  await expect.poll(() => tablet.url()).toBe("about:blank")
})

journey(
  "whoever has only keys stays in what is open, and comes back to where she was",
  async ({ phone, sandbox }) => {
    await signInAlone(phone, sandbox)
    const focused = () => phone.evaluate(() => document.activeElement?.getAttribute("aria-label"))
    await phone.getByRole("tab", { name: "会话" }).click()
    await phone.getByRole("button", { name: "打开侧栏" }).focus()
    await phone.keyboard.press("Enter")
    await expect.poll(focused).toBe("关闭")
    await phone.keyboard.press("Shift+Tab")
    expect(await focused()).not.toBe("关闭会话抽屉")
    await phone.keyboard.press("Escape")
    await expect.poll(focused).toBe("打开侧栏")

    await phone.getByRole("button", { name: "我的" }).focus()
    await phone.keyboard.press("Enter")
    await reads(phone, "退出登录")
    await phone.keyboard.press("Escape")
    await expect.poll(focused).toBe("我的")
  }
)

journey("a question leads back to the paper that it is about", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await openTab(phone, "案件")
  await press(phone, "打开案件 周砚秋诉贺临川民间借贷")
  await phone.getByRole("tab", { name: /^材料/ }).click()
  await phone.getByRole("button", { name: /起诉状/ }).click()
  await press(phone, "问这份")
  const field = phone.getByRole("textbox").filter({ visible: true })
  await expect.poll(() => field.innerText()).toContain("关于《起诉状》，")
  // The field has the focus, and typing goes on at the end of the text.
  await expect.poll(() => field.evaluate((node) => node === document.activeElement)).toBe(true)
  await phone.keyboard.type("诉讼请求有没有漏的？")
  expect(await field.innerText()).toBe("关于《起诉状》，诉讼请求有没有漏的？")
  await press(phone, "发送")
  await phone.waitForURL(/threads\/[^/]+\/[^/]+$/)
  await press(phone, "返回上一级")
  await reads(phone, "问这份")

  // A text field keeps its keys to itself; the first Escape leaves it, the next one the screen.
  await press(phone, "返回上一级")
  await phone.getByPlaceholder(/份材料里找$/).click()
  await phone.keyboard.press("Escape")
  await reads(phone, "周砚秋")
  await phone.keyboard.press("Escape")

  // The next question may be about another client, so no case is chosen for it.
  await phone.getByRole("tab", { name: "会话" }).click()
  await phone.getByRole("button", { name: "选择案件" }).waitFor()
})

journey(
  "what was half asked about one client is not in the next one's question",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "案件")
    await press(phone, "打开案件 周砚秋诉贺临川民间借贷")
    await press(phone, "问本案")
    await enter(phone, "消息", "贺临川还有哪些财产？")
    await press(phone, "返回上一级")
    await reads(phone, "问本案")
    await phone.keyboard.press("Escape")
    await phone.getByRole("tab", { name: "会话" }).click()
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /离婚纠纷/ }).click()
    await phone.getByRole("button", { name: /^案件：.*离婚纠纷/ }).waitFor()
    expect(await phone.getByRole("textbox", { name: "消息" }).innerText()).not.toContain("贺临川")
  }
)

journeyOnBoth(
  "a result that is asked about stands in the question, and is still there after it",
  async ({ phone, sandbox }) => {
    await signInAlone(phone, sandbox)
    await openCalculators(phone)
    await phone.getByRole("button", { name: /^诉讼费/ }).click()
    await enter(phone, "诉讼标的额", "300000")
    await press(phone, "查看明细")
    await press(phone, "问律助")
    const field = phone.getByRole("textbox", { name: "消息" })
    await expect.poll(() => field.innerText()).toMatch(/「诉讼费」[^]*¥5,800\.00/)
    await press(phone, "返回上一级")
    await reads(phone, "计算过程")
  }
)

journeyOnBoth("the way back ends a search before it leaves the list", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  const endsSearch = async (label: string) => {
    const field = phone.getByRole("textbox", { name: label, exact: true }).last()
    await field.fill("没有这个")
    await phone.keyboard.press("Escape")
    await expect.poll(() => field.inputValue()).toBe("")
  }
  await endsSearch("搜索会话")
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()

  // While a sheet is open, Android reports the way back to that sheet alone.
  await press(phone, "会话设置")
  await phone.getByRole("button", { name: /^模型/ }).click()
  await press(phone, "更多模型")
  await endsSearch("查找模型")
  await phone.getByRole("heading", { name: "更多模型" }).waitFor()
})

journey("a page that is loaded again leads back to where it came from", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  await openCalculators(phone)
  await phone.getByRole("button", { name: /^诉讼费/ }).click()
  await enter(phone, "诉讼标的额", "300000")
  await press(phone, "查看明细")
  await press(phone, "问律助")
  await press(phone, "发送")
  // The numbered steps in her question take all the room that a question has, and no more.
  const basis = phone.getByRole("article", { name: "我" }).getByText("计算过程：")
  expect((await basis.boundingBox())!.x).toBeGreaterThan(0)

  await phone.reload()
  await press(phone, "返回上一级")
  await phone.getByRole("heading", { name: "计算结果" }).waitFor()
  await phone.keyboard.press("Escape")
  await phone.keyboard.press("Escape")
  await reads(phone, "选一个场景")
  await phone.keyboard.press("Escape")
  await phone.getByRole("tab", { name: "工具", selected: true }).waitFor()
})
