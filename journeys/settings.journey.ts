import type { Page } from "playwright-core"
import { expect } from "vitest"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, pairByHand, phonesAt, signInAndPair } from "./kit/pairing.ts"
import { openMe, openTab, toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { signInAlone } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const pairWithOffice = async (phone: AnyPhone, sandbox: SandboxReady) => {
  const [office] = sandbox.computers
  await signInAndPair(phone, sandbox, office)
}

const sizeOf = (page: Page, text: string) =>
  page
    .getByText(text, { exact: true })
    .first()
    .evaluate((element) => getComputedStyle(element).fontSize)

const colourOf = (page: Page, text: string) =>
  page
    .getByText(text, { exact: true })
    .first()
    .evaluate((element) => getComputedStyle(element).color)

journey("a lawyer who reads badly by night sets size and theme once for all", async ({ phone, sandbox }) => {
  await pairWithOffice(phone, sandbox)
  await toMainTabs(phone)
  const below = "今天想办点什么？"
  await reads(phone, below)
  const [size, colour] = [await sizeOf(phone, below), await colourOf(phone, below)]

  await openMe(phone)
  const slider = phone.getByRole("slider", { name: "文字大小" })
  const { height, width, x, y } = (await slider.boundingBox())!
  await phone.touchscreen.tap(x + width - 2, y + height / 2)
  await reads(phone, "22pt")
  await slider.press("ArrowLeft")
  await slider.press("ArrowLeft")
  await reads(phone, "20pt")
  await phone.getByRole("radio", { name: "主题：深色" }).click()

  // The screen beneath this one has changed with it.
  const [largeSize, darkColour] = [await sizeOf(phone, below), await colourOf(phone, below)]
  expect(parseFloat(largeSize)).toBeGreaterThan(parseFloat(size))
  expect(darkColour).not.toBe(colour)

  await phone.getByRole("button", { name: "更多外观设置" }).click()
  await phone.getByRole("button", { name: "沧海主题", exact: true }).click({ position: { x: 8, y: 8 } })
  await phone.getByRole("button", { name: "松林主题，仅浅色外观" }).click()
  const chosen = () =>
    phone
      .getByRole("button", { name: /主题/, pressed: true })
      .evaluateAll((all) => all.map((each) => each.ariaLabel))
  const choice = ["松林主题，仅浅色外观", "沧海主题，仅深色外观"]
  await expect.poll(chosen).toEqual(choice)

  await untilKept(phone)
  // The next start begins with a picture in the same colours and letters.
  const nextStart = () =>
    phone.evaluate(() => JSON.parse(localStorage.getItem("veskora:first-picture") ?? "{}").look)
  await expect.poll(nextStart).toMatchObject({ themeMode: "dark", baseFontSize: 20 })
  await phone.reload()
  await reads(phone, "20 pt")
  expect(await chosen()).toEqual(choice)
  await openTab(phone, "会话")
  await reads(phone, below)
  expect(await sizeOf(phone, below)).toBe(largeSize)

  // The steward's pages still have their whole names.
  await phone.getByRole("button", { name: /^律助/ }).click()
  const page = phone.getByRole("tab", { name: "今天", exact: true }).getByText("今天")
  expect(await page.evaluate((name) => name.scrollWidth - name.clientWidth)).toBe(0)
})

journeyOnBoth("a theme is kept for the next start", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  await openMe(phone)
  await phone.getByRole("radio", { name: "主题：深色" }).click()
  await phone.getByRole("radio", { name: "主题：深色", checked: true }).waitFor()
  await untilKept(phone)
  await phone.goto(sandbox.app)
  await openMe(phone)
  await phone.getByRole("radio", { name: "主题：深色", checked: true }).waitFor()
})

journeyOnBoth(
  "two computers are made equal, once the second no longer refuses",
  async ({ phone, sandbox }) => {
    const [office, home] = sandbox.computers as [
      (typeof sandbox.computers)[number],
      (typeof sandbox.computers)[number]
    ]
    const { breakComputer, newPairingLink } = consoleOf(sandbox)
    const refusal = { call: "server.updateSettings", as: "refuse", message: "磁盘已满。" } as const
    await pairWithOffice(phone, sandbox)
    await openMe(phone)

    const days = phone.getByRole("button", { name: /^长时间无活动自动收起/ })
    await days.click()
    await enter(phone, "自定义天数", "120")
    await press(phone, "应用自定义天数")
    await reads(phone, "请输入 1 到 90 之间的整数。")
    await enter(phone, "自定义天数", "45")
    await press(phone, "应用自定义天数")
    await days.getByText("45 天后").waitFor()

    const onMerge = phone.getByRole("switch", { name: "合并会话后自动收起" })
    await breakComputer(office, refusal)
    await onMerge.click()
    await reads(phone, "办公室电脑仍是原来的设置：磁盘已满。")
    await press(phone, "知道了")
    expect(await onMerge.isChecked()).toBe(true)
    // The computer changes the setting, but does not answer.
    await breakComputer(office, { call: "server.updateSettings", as: "drop-after", times: 1 })
    await onMerge.click()
    await reads(phone, "办公室电脑：电脑没有回答，可能已经办好了。过一会儿如果还没有办好，请再试一次。")
    await press(phone, "知道了")
    await expect.poll(() => onMerge.isChecked()).toBe(false)
    await breakComputer(office)

    await phone.getByRole("button", { name: /^添加电脑/ }).click()
    await press(phone, "手动输入地址")
    await pairByHand(phone, await newPairingLink(home))
    await reads(phone, "设置不一致")
    const apply = async () => {
      await press(phone, "将此设置应用到全部电脑")
      await phone.getByRole("alertdialog").getByRole("button", { name: "应用到全部" }).click()
    }
    await breakComputer(home, refusal)
    await apply()
    await reads(phone, "家里的旧电脑仍是原来的设置：磁盘已满。")
    await press(phone, "知道了")
    await reads(phone, "设置不一致")
    await breakComputer(home)
    await apply()
    await phone.getByText("设置不一致").waitFor({ state: "detached" })
  }
)

journeyOnBoth(
  "the phone is emptied of what it can fetch again, and of nothing else",
  async ({ phone, sandbox }) => {
    await pairWithOffice(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    const draft = "开庭前再核对一遍利息"
    await enter(phone, "消息", draft)
    await press(phone, "返回上一级")
    await openMe(phone)
    await phone.getByRole("button", { name: /^本地存储/ }).click()
    await phone.getByRole("button", { name: /^办公室电脑，清除/ }).waitFor()
    // An awake computer would fill the phone again at once.
    const { setAwake } = consoleOf(sandbox)
    await setAwake(sandbox.computers[0]!, false)
    await expect.poll(() => phonesAt(sandbox, sandbox.computers[0]!)).toBe(0)
    await press(phone, "清除全部缓存")
    await phone.getByRole("alertdialog").getByRole("button", { name: "清除全部缓存" }).click()
    await reads(phone, "还没有电脑缓存，看过会话和案件后会显示在这里。")
    await setAwake(sandbox.computers[0]!, true)

    await phone.goto(sandbox.app)
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await phone.getByRole("textbox", { name: "消息" }).getByText(draft).waitFor()
  }
)

journey(
  "the legal texts are read in the app, and lead out of it only by name",
  async ({ phone, sandbox }) => {
    const site = phone.frameLocator("iframe")
    await pairWithOffice(phone, sandbox)
    await openMe(phone)
    await phone.getByRole("button", { name: "法律信息" }).click()
    await site.getByRole("link", { name: "隐私政策" }).click()
    await site.getByRole("link", { name: "您的权利" }).click()
    await site.getByRole("heading", { name: "隐私政策" }).waitFor()

    const opened = phone.waitForEvent("popup")
    await press(phone, "在外部浏览器中打开法律信息")
    const outside = await opened
    expect(outside.url()).toBe(`${sandbox.app}/privacy-policy`)
    await outside.close()

    await site.getByRole("link", { name: "返回法律信息" }).click()
    const dead = phone.waitForEvent("popup")
    await site.getByRole("link", { name: "2019 年的旧版条款" }).click()
    expect((await dead).url()).toBe(`${sandbox.app}/legal/2019`)
    await site.getByRole("heading", { name: "法律信息" }).waitFor()
  }
)
