import { expect } from "vitest"
import { journey } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { signInAlone } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"

journey("whoever has only keys chooses, writes and decides", async ({ sandbox, tablet }) => {
  await signInAndPair(tablet, sandbox)
  const key = (name: string) => tablet.keyboard.press(name)
  const hasFocus = (role: "button" | "menuitem" | "tab" | "textbox", name: string | RegExp) =>
    expect
      .poll(() =>
        tablet
          .getByRole(role, { name })
          .filter({ visible: true })
          .last()
          .evaluate((view) => view === document.activeElement)
      )
      .toBe(true)

  // Arrows lead from tab to tab, and space opens one.
  await tablet.getByRole("tab", { name: "会话", exact: true }).focus()
  await key("ArrowUp")
  await hasFocus("tab", "案件")
  await key("Space")
  await tablet.getByRole("tab", { name: "案件", selected: true }).waitFor()
  // The tabs find their place once the page of the case is there.
  await tablet.getByRole("heading", { name: "时间线" }).waitFor()
  await tablet.getByRole("tab", { name: "概况" }).focus()
  await key("ArrowRight")
  await key("Space")
  // The page is another one, with the same tabs.
  await tablet.getByRole("tab", { name: /^材料/, selected: true }).waitFor()
  await hasFocus("tab", /^材料/)

  await tablet.getByRole("button", { name: "新建", exact: true }).focus()
  await key("Enter")
  await hasFocus("menuitem", /^记一笔/)
  await key("ArrowUp")
  await hasFocus("menuitem", "加待办")
  await key("Space")
  await tablet.getByRole("heading", { name: "加待办" }).waitFor()
  await key("Escape")

  await tablet.getByRole("tab", { name: "会话", exact: true }).press("Enter")
  await tablet.getByRole("button", { name: /^利息能主张到哪里/ }).press("Enter")
  const field = tablet.getByRole("textbox", { name: "消息" }).last()
  await tablet.getByRole("button", { name: "会话设置" }).waitFor()
  await field.focus()
  await tablet.keyboard.type("建一个日程")
  await key("Control+Enter")
  await hasFocus("textbox", "消息")
  // A card that has just come takes no press yet.
  const allow = tablet.getByRole("button", { name: "批准", exact: true })
  await expect.poll(() => allow.isEnabled()).toBe(true)
  // Tab leads past the text to the button, which therefore says what it allows.
  expect(await allow.getAttribute("aria-description")).toContain("证据交换")
  await allow.press("Enter")
  await tablet.getByText("日程已经建好，提前一天会提醒您。").waitFor()
  await hasFocus("textbox", "消息")
  await tablet.keyboard.type("谢谢")
  await tablet.getByRole("button", { name: "发送" }).press("Enter")
  await hasFocus("textbox", "消息")
  expect(await field.innerText()).not.toContain("谢谢")

  // All cards have buttons of the same names. When one card goes, the focus does not go to that of another.
  await tablet.getByRole("button", { name: /^律助/ }).press("Enter")
  const card = tablet.getByRole("heading", { name: "年休假工资还缺休假记录" })
  await card.waitFor()
  const refuse = tablet.getByRole("button", { name: "不用", exact: true }).nth(3)
  expect(await refuse.getAttribute("aria-description")).toBe("年休假工资还缺休假记录")
  await refuse.press("Enter")
  await card.waitFor({ state: "detached" })
  await tablet.waitForTimeout(300)
  expect(await tablet.evaluate(() => document.activeElement?.textContent)).not.toBe("不用")
})

journey("whoever listens to the screen hears what others see", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里，已置顶，/ }).waitFor()
  await openTab(phone, "会话")
  await press(phone, "打开侧栏")
  // What lies behind the drawer is not read, nor what lies behind its menu.
  const drawer = phone.getByRole("dialog", { name: "全部会话" })
  await drawer.getByRole("tab", { name: "最近" }).click()
  const row = drawer.getByRole("button", { name: /^第二笔转账没有备注/ })
  await row.waitFor()
  expect(await phone.getByRole("tab", { name: "工具" }).count()).toBe(0)
  await row.click({ button: "right" })
  const remove = phone.getByRole("menuitem", { name: "删除" })
  await remove.waitFor()
  expect(await row.count()).toBe(0)
  await remove.click()
  // The first button of the question, which has the focus, says what would be deleted.
  const cancel = phone.getByRole("button", { name: "取消", exact: true })
  expect(await cancel.getAttribute("aria-description")).toMatch(/第二笔转账没有备注.*永久删除/)
  await phone.keyboard.press("Escape")
  await phone.keyboard.press("Escape")

  // Days with events have a dot, which a screen reader can't see: the button's description says it. Which days these are
  // depends on today.
  await openTab(phone, "工作台")
  await phone.getByRole("main").locator('[aria-description*="有"]').first().waitFor()
  // Keys and screen readers come to the top bar with "我的" before they come to the page.
  const first = phone.getByRole("main").getByRole("button").first()
  expect(await first.getAttribute("aria-label")).toBe("我的")

  // On a file that the computer still reads, there is only room for "解析中".
  await consoleOf(sandbox).switchOn(sandbox.computers[0]!, "reads-slowly")
  await openTab(phone, "会话")
  await press(phone, "打开侧栏")
  await drawer.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await press(phone, "添加附件")
  const choosing = phone.waitForEvent("filechooser")
  await press(phone, "文件")
  const record = { name: "笔录.txt", mimeType: "text/plain", buffer: Buffer.from("问：…") }
  await (await choosing).setFiles([record])
  await phone.getByRole("group", { name: "正在解析 笔录.txt" }).waitFor()

  // Dots that hide an amount have a name. A deadline has none besides its text, or it would be read twice.
  await openTab(phone, "工具")
  await phone.getByRole("group", { name: "待收，已遮住" }).waitFor()
  await openTab(phone, "案件")
  await press(phone, "打开案件 周砚秋诉贺临川民间借贷")
  const deadline = phone.getByLabel("举证期限届满", { exact: true })
  expect(await deadline.getAttribute("role")).toBe(null)
})

journey("the menu key does what a finger does that stays", async ({ phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  await phone.getByRole("tab", { name: "会话" }).click()
  await enter(phone, "消息", "诉讼费谁先交？")
  await press(phone, "发送")
  await phone.waitForURL(/quick\//)
  await phone.goto(`${sandbox.app}/quick`)
  await phone.getByRole("button", { name: /诉讼费/ }).press("ContextMenu")
  await phone.getByRole("alertdialog").getByRole("button", { name: "重命名" }).waitFor()
})

journey(
  "words that are being typed do not answer an alert that comes meanwhile",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { breakComputer } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox)
    await openTab(phone, "工作台")
    const fault = { call: "veskora.workbench.completeTask", as: "refuse", delayMs: 3000 } as const
    await breakComputer(office, { ...fault, message: "文件正在使用" })
    await phone
      .getByRole("checkbox", { name: /^标记完成/ })
      .first()
      .click()
    await openTab(phone, "会话")
    const field = phone.getByRole("textbox", { name: "消息" })
    await field.click()
    const alert = phone.getByRole("alertdialog")
    while ((await alert.count()) === 0) await phone.keyboard.type("a ")
    for (const key of ["Space", "Enter"]) await phone.keyboard.press(key)
    await reads(phone, "文件正在使用")
    await phone.keyboard.press("Tab")
    await phone.keyboard.press("Enter")
    await alert.waitFor({ state: "detached" })
    await phone.keyboard.type("b")
    expect(await field.innerText()).toMatch(/b$/)
    await breakComputer(office)
  }
)

journey("after two alerts, a name is typed on where it was left", async ({ phone, sandbox }) => {
  const office = sandbox.computers[0]!
  const { breakComputer } = consoleOf(sandbox)
  await signInAndPair(phone, sandbox)
  await openTab(phone, "工作台")
  const fault = { as: "refuse", delayMs: 8000, message: "文件正在使用" } as const
  await breakComputer(
    office,
    { ...fault, call: "veskora.workbench.completeTask" },
    { ...fault, call: "veskora.workbench.completeEvent" }
  )
  const boxes = phone.getByRole("checkbox", { name: /^标记完成/ })
  for (const index of [0, 1]) await boxes.nth(index).click()
  await openConversations(phone)
  await phone.getByRole("button", { name: /^第二笔转账没有备注/ }).click()
  await press(phone, "会话设置")
  await press(phone, "重命名")
  await enter(phone, "名称", "第二笔转")
  for (const _ of [0, 1]) await press(phone, "好")
  await phone.getByRole("alertdialog").waitFor({ state: "detached" })
  await phone.keyboard.type("账")
  expect(await phone.getByRole("textbox", { name: "名称" }).inputValue()).toBe("第二笔转账")
  await breakComputer(office)
})
