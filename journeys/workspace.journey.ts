import type { Page } from "playwright-core"
import { expect } from "vitest"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import { journey } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { decide } from "./kit/touch.ts"

const openInGallery = async (page: Page, sandbox: SandboxReady, workspace: string) => {
  await page.goto(`${sandbox.app}?gallery`)
  await page.getByRole("radio", { name: "工作区", exact: true }).click()
  await page.getByRole("link", { name: workspace, exact: true }).click()
}

const onPage = (page: Page) => ({
  button: (name: string | RegExp) => page.getByRole("button", { name, exact: true }),
  isFocused: (name: string) =>
    expect
      .poll(() =>
        page
          .getByRole("button", { name, exact: true })
          .evaluate((element) => element === document.activeElement)
      )
      .toBe(true),
  press: (key: string) => page.keyboard.press(key)
})

journey("a field keeps most keys to itself, but not the one that leads out", async ({ sandbox, tablet }) => {
  const { button, isFocused, press } = onPage(tablet)
  await tablet.goto(`${sandbox.app}?gallery`)
  await tablet.getByRole("radio", { name: "工作区", exact: true }).click()
  await button("输入一行文字").click()
  await tablet.getByRole("textbox", { name: "证据名称" }).fill("银行流水")
  await press("Escape")
  await isFocused("输入一行文字")
  await decide(tablet, "输入一行文字")
  await tablet.getByRole("textbox", { name: "证据名称" }).fill("银行流水")
  await press("Enter")
  await tablet.getByText("银行流水", { exact: true }).waitFor()
})

journey(
  "the split workspace keeps list, conversation and files side by side as far as there is room",
  async ({ sandbox, tablet }) => {
    const { button, press } = onPage(tablet)
    const list = tablet.getByRole("textbox", { name: "搜索会话" })
    const thread = button(/^利息能主张到哪里/)
    const field = tablet.getByRole("textbox", { name: "消息" })
    await signInAndPair(tablet, sandbox)
    await openInGallery(tablet, sandbox, "并排的面板")
    await tablet.getByRole("heading", { name: "选择一个会话" }).waitFor()
    expect(await tablet.getByRole("tab", { name: "工作台" }).count()).toBe(0)
    await thread.click()
    await field.fill("还没写完的话")
    expect(await thread.getAttribute("aria-current")).toBe("true")
    await button("打开设置").click()
    await field.waitFor({ state: "hidden" })
    await thread.click()
    await field.getByText("还没写完的话").waitFor()

    // What is asked about a case leads back to it.
    await button("案件：周砚秋诉贺临川民间借贷").click()
    await button("问本案").click()
    await button(/^案件：周砚秋诉贺临川民间借贷/).waitFor()
    await button("返回上一级").click()
    await button("返回案件列表").click()
    await field.getByText("还没写完的话").waitFor()

    // There is no room for the files beside the list, until the window is wider.
    await button("1 份材料").click()
    await button(/^起诉状/).waitFor()
    const coveredList = tablet.locator("[inert]").getByRole("textbox", { name: "搜索会话" })
    await expect.poll(() => coveredList.count()).toBe(1)
    await tablet.setViewportSize({ width: 1280, height: 820 })
    await expect.poll(() => coveredList.count()).toBe(0)
    const divider = tablet.getByRole("slider", { name: "调整详情面板大小" })
    await divider.focus()
    await press("ArrowLeft")
    await expect.poll(() => divider.getAttribute("aria-valuenow")).toBe("284")
    // A file takes the place of the last one, and the folder stays.
    await button(/^起诉状/).click()
    await tablet.getByText("民事起诉状").waitFor()
    await button(/^委托代理合同/).click()
    await tablet.getByRole("heading", { name: /^委托代理合同/ }).waitFor()
    await button("返回上一级").click()
    await field.last().getByText("还没写完的话").waitFor()

    // A window that becomes narrow has one screen again, and loses nothing.
    await tablet.setViewportSize({ width: 390, height: 820 })
    await list.waitFor({ state: "detached" })
    await button("返回上一级").click()
    await field.getByText("还没写完的话").waitFor()
    await button("返回上一级").click()
    await tablet.getByRole("tab", { name: "工作台" }).waitFor()
    await tablet.setViewportSize({ width: 1280, height: 820 })
    await tablet.getByRole("heading", { name: "选择一个会话" }).waitFor()
  }
)

journey("a drawer leads everywhere, and takes the keyboard along", async ({ phone, sandbox }) => {
  const { button, isFocused, press } = onPage(phone)
  const field = phone.getByRole("textbox", { name: "消息" })
  await signInAndPair(phone, sandbox)
  await openInGallery(phone, sandbox, "侧栏")
  await phone.getByRole("tab", { name: "工作台" }).waitFor()
  const { height, width } = phone.viewportSize()!
  await phone.mouse.move(width * 0.2, height / 2)
  await phone.mouse.down()
  await phone.mouse.move(width * 0.9, height / 2, { steps: 10 })
  await phone.mouse.up()
  await isFocused("对话")
  await button(/^员工手册修订/).click()
  await field.click()

  const open = button("打开侧栏")
  await open.click()
  await isFocused("对话")
  await press("Escape")
  await isFocused("打开侧栏")
  // One conversation takes the place of the other: the way back leads to the tabs.
  await open.click()
  await button(/^第二笔转账没有备注/).click()
  await phone.getByRole("heading", { name: "第二笔转账没有备注" }).waitFor()
  for (const _ of ["from a conversation", "from there"]) {
    await open.click()
    await button("新对话").click()
    await expect.poll(() => field.evaluate((element) => element === document.activeElement)).toBe(true)
  }
  await phone.goBack()
  await phone.getByRole("tab", { name: "工作台" }).waitFor()
})
