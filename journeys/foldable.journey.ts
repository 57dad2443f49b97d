import { expect } from "vitest"
import { journey } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"

const OPEN = { width: 1180, height: 820 }
const FOLDED = { width: 590, height: 820 }

journey("a conversation stays open when a foldable closes and opens", async ({ tablet, sandbox }) => {
  await signInAndPair(tablet, sandbox)
  await tablet.getByRole("textbox", { name: "消息" }).waitFor()
  const row = tablet.getByRole("button", { name: /^利息能主张到哪里/ })
  const back = tablet.getByRole("button", { name: "返回上一级" })
  const field = tablet.getByRole("textbox", { name: "消息" })

  // On the open tablet the conversation stands beside the list. In place of the way back it has a button for a new one.
  await row.press("Enter")
  const middleOf = async (title: string) => {
    const { height, y } = (await tablet.getByRole("heading", { name: title, exact: true }).boundingBox())!
    return y + height / 2
  }
  expect(await middleOf("利息能主张到哪里")).toBeCloseTo(await middleOf("会话"), 0)
  await press(tablet, "新会话")
  await tablet.getByRole("heading", { name: "新会话" }).waitFor()
  await row.press("Enter")
  // The focus moves into the conversation: otherwise the keyboard would have to pass all other rows first.
  const settings = tablet.getByRole("button", { name: "会话设置" })
  await expect.poll(() => settings.evaluate((view) => view === document.activeElement)).toBe(true)
  await enter(tablet, "消息", "还没写完的话")
  expect(await row.getAttribute("aria-current")).toBe("true")
  expect(await back.count()).toBe(0)

  // A sheet of the conversation stays open over it, and what is chosen there is done.
  await settings.click()
  const sheet = tablet.getByRole("dialog")
  await sheet.waitFor()
  await tablet.setViewportSize(FOLDED)
  // What the fold closes would be gone by now.
  await tablet.waitForTimeout(500)
  await sheet.waitFor()
  await press(tablet, "重命名")
  await tablet.getByRole("textbox", { name: "名称" }).waitFor()
  await tablet.keyboard.press("Escape")
  await back.waitFor()
  await field.getByText("还没写完的话").waitFor()
  // An open picture stays open when the tablet is opened, and gets larger.
  await press(tablet, "借条扫描件.png")
  const close = tablet.getByRole("button", { name: "关闭图片" })
  await close.waitFor()
  await tablet.setViewportSize(OPEN)
  // If opening the tablet closed the picture, it would be gone by now.
  await tablet.waitForTimeout(500)
  await close.click()
  await back.waitFor({ state: "detached" })
  await field.getByText("还没写完的话").waitFor()
  await row.waitFor()

  // The conversation is still there after its list of files was opened over it.
  await press(tablet, "1 份材料")
  await row.waitFor({ state: "hidden" })
  await tablet.setViewportSize(FOLDED)
  // The way back that the open tablet had for these files disappears a moment after the fold.
  await tablet.waitForTimeout(300)
  await press(tablet, "返回上一级")
  await field.getByText("还没写完的话").waitFor()
  await press(tablet, "1 份材料")
  await tablet.getByRole("heading", { name: "案卷文件" }).waitFor()
  await tablet.setViewportSize(OPEN)
  // The fold is noticed while the files cover the conversation.
  await tablet.waitForTimeout(500)
  await press(tablet, "返回上一级")
  await back.waitFor({ state: "detached" })
  await field.getByText("还没写完的话").waitFor()
  await row.waitFor()

  // Leaving the conversation on the folded tablet closes it for the open one too.
  await tablet.setViewportSize(FOLDED)
  await press(tablet, "返回上一级")
  await tablet.getByRole("button", { name: "打开侧栏" }).waitFor()
  await tablet.setViewportSize(OPEN)
  await tablet.getByRole("textbox", { name: "消息" }).waitFor()

  // After a conversation is deleted, a new one stands in its place.
  await row.press("Enter")
  await press(tablet, "会话设置")
  await press(tablet, "删除")
  await tablet.getByRole("alertdialog").getByRole("button", { name: "删除" }).click()
  // The message that she had not sent yet is not deleted with the conversation.
  await reads(tablet, "还没发出的内容已存为新任务的草稿（周砚秋诉贺临川民间借贷）。")
  await decide(tablet, "知道了")
  await row.waitFor({ state: "detached" })
  await tablet.getByRole("heading", { name: "新会话" }).waitFor()

  // While the computer takes its time to delete one, she opens another, which stays open.
  const deletion = "orchestration.dispatchCommand thread.delete"
  await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, { call: deletion, as: "slow", delayMs: 2000 })
  const slowlyDeleted = tablet.getByRole("button", { name: /^赔偿项目计算/ })
  await slowlyDeleted.click()
  await press(tablet, "会话设置")
  await press(tablet, "删除")
  await tablet.getByRole("alertdialog").getByRole("button", { name: "删除" }).click()
  await tablet.getByRole("button", { name: /^二审代理意见/ }).click()
  const opened = tablet.getByText(/先报 320,000 元。$/)
  await opened.waitFor()
  await slowlyDeleted.waitFor({ state: "detached" })
  await tablet.waitForTimeout(300)
  expect(await opened.isVisible()).toBe(true)
  await press(tablet, "新会话")

  // When the tablet is opened on the list of cases, the first case appears beside it.
  await tablet.setViewportSize(FOLDED)
  await tablet.getByRole("tab", { name: "案件" }).click()
  const ofList = tablet.getByRole("button", { name: /^打开案件/ }).first()
  await ofList.waitFor()
  await tablet.setViewportSize(OPEN)
  await tablet.getByRole("tab", { name: "概况" }).waitFor()
  // If the case covered the list, it would do so by now.
  await tablet.waitForTimeout(500)
  expect(await ofList.isVisible()).toBe(true)
})

journey(
  "a conversation that is being deleted as a foldable closes or opens makes way for a new one",
  async ({ sandbox, tablet }) => {
    await signInAndPair(tablet, sandbox)
    const deletion = "orchestration.dispatchCommand thread.delete"
    const slow = { call: deletion, as: "slow", delayMs: 3000 } as const
    await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, slow)
    const remove = async () => {
      await press(tablet, "会话设置")
      await press(tablet, "删除")
      await tablet.getByRole("alertdialog").getByRole("button", { name: "删除" }).click()
    }
    const back = tablet.getByRole("button", { name: "返回上一级" })
    const row = (title: RegExp) => tablet.getByRole("button", { name: title })

    await row(/^员工手册修订/).click()
    await remove()
    await tablet.setViewportSize(FOLDED)
    await back.waitFor()
    await tablet.getByRole("button", { name: "打开侧栏" }).waitFor()
    expect(await back.count()).toBe(0)

    await tablet.setViewportSize(OPEN)
    await row(/^抚养权和住房/).click()
    await tablet.setViewportSize(FOLDED)
    await back.waitFor()
    await remove()
    await tablet.setViewportSize(OPEN)
    await back.waitFor({ state: "detached" })
    await tablet.getByRole("heading", { name: "新会话" }).waitFor()
    await row(/^抚养权和住房/).waitFor({ state: "detached" })
  }
)

journey("what is read further up stays on the screen of a foldable", async ({ tablet, sandbox }) => {
  await signInAndPair(tablet, sandbox)
  await tablet.setViewportSize({ ...OPEN, height: 600 })
  await tablet.getByRole("button", { name: /^二审代理意见/ }).press("Enter")
  const read = tablet.getByText("检测报告证明三组样品不合格")
  const isOnScreen = async () => {
    const y = (await read.boundingBox())?.y ?? 0
    return y > 80 && y < 400
  }
  await tablet.getByRole("button", { name: "会话设置" }).waitFor()
  expect(await isOnScreen()).toBe(false)
  await read.scrollIntoViewIfNeeded()
  await expect.poll(isOnScreen).toBe(true)
  // Nobody folds it in the same moment.
  await tablet.waitForTimeout(300)

  const back = tablet.getByRole("button", { name: "返回上一级" })
  await tablet.setViewportSize({ ...FOLDED, height: 600 })
  await back.waitFor()
  await expect.poll(isOnScreen).toBe(true)
  await tablet.setViewportSize({ ...OPEN, height: 600 })
  await back.waitFor({ state: "detached" })
  await expect.poll(isOnScreen).toBe(true)

  // The conversation's row is in sight again, however far down the list it lies.
  const row = tablet.getByRole("button", { name: /^二审代理意见/ })
  const bottom = async () => {
    const { height, y } = (await row.boundingBox()) ?? { height: 0, y: 1000 }
    return y + height
  }
  await expect.poll(bottom).toBeLessThan(600)
  await tablet.reload()
  await expect.poll(bottom).toBeLessThan(600)
})

journey(
  "on a phone on its side the strip has what belongs to the case beside the list",
  async ({ sandbox, tablet }) => {
    await signInAndPair(tablet, sandbox)
    await tablet.setViewportSize({ width: 932, height: 412 })
    await tablet.goto(`${sandbox.app}?tab=cases&insets=0,0,21,64`)
    await press(tablet, "更多")
    await tablet.getByText(/^已完成 \d+$/).click()
    await expect
      .poll(() => tablet.getByRole("tab", { name: /^会话.*\d/ }).getAttribute("aria-selected"))
      .toBe("true")
    // The search of the tab opens over the tab's list.
    await press(tablet, "搜索")
    await tablet.getByRole("textbox", { name: "搜索案件、当事人、排期事项" }).waitFor()
  }
)

journey(
  "a case that is looked up for another client's question stays open when a foldable opens",
  async ({ sandbox, tablet }) => {
    await signInAndPair(tablet, sandbox)
    await tablet.setViewportSize(FOLDED)
    await openTab(tablet, "案件")
    await press(tablet, "打开案件 许青棠交通事故损害赔偿")
    await press(tablet, "问本案")
    await enter(tablet, "消息", "误工费怎么算")
    await press(tablet, "打开案件 周砚秋诉贺临川民间借贷")
    const paper = tablet.getByRole("button", { name: /^起诉状.md/ })
    await tablet.getByRole("tab", { name: /^材料/ }).click()
    await paper.waitFor()
    await tablet.setViewportSize(OPEN)
    // If opening the tablet closed the case, it would be gone by now.
    await tablet.waitForTimeout(500)
    expect(await paper.isVisible()).toBe(true)
    await tablet.getByRole("button", { name: /^返回/ }).click()
    await tablet.getByRole("button", { name: /^案件：许青棠交通事故损害赔偿/ }).waitFor()
    await tablet.getByRole("textbox", { name: "消息" }).getByText("误工费怎么算").waitFor()
  }
)

journey(
  "a case stays at the part that is read when a foldable opens, whatever was open of it before",
  async ({ sandbox, tablet }) => {
    await signInAndPair(tablet, sandbox)
    await tablet.setViewportSize(FOLDED)
    await openTab(tablet, "案件")
    await press(tablet, "打开案件 周砚秋诉贺临川民间借贷")
    await tablet.getByRole("tab", { name: /^会话 \d/ }).click()
    await tablet.getByRole("button", { name: /^第二笔转账没有备注/ }).click()
    await tablet.getByRole("heading", { name: "第二笔转账没有备注" }).waitFor()
    // She reads the conversation on the larger screen for a moment.
    for (const size of [OPEN, FOLDED]) {
      await tablet.setViewportSize(size)
      await tablet.waitForTimeout(500)
    }
    await press(tablet, "返回上一级")
    const overview = tablet.getByRole("tab", { name: "概况", selected: true })
    await tablet.getByRole("tab", { name: "概况" }).click()
    await overview.waitFor()
    await tablet.setViewportSize(OPEN)
    await tablet.getByRole("tab", { name: "案件", selected: true }).waitFor()
    await tablet.waitForTimeout(500)
    expect(await overview.isVisible()).toBe(true)
  }
)

journey(
  "what a question is to be about still stands in its field after a foldable was closed and opened",
  async ({ sandbox, tablet }) => {
    await signInAndPair(tablet, sandbox)
    await openTab(tablet, "案件")
    await press(tablet, "打开案件 周砚秋诉贺临川民间借贷")
    await tablet.getByRole("tab", { name: /^材料/ }).click()
    await tablet.getByRole("button", { name: /^起诉状.md/ }).click()
    await press(tablet, "问这份")
    const about = tablet.getByRole("textbox", { name: "消息" }).getByText("关于《起诉状》，")
    await about.waitFor()
    for (const size of [FOLDED, OPEN]) {
      await tablet.setViewportSize(size)
      // What the tabs below change as they are drawn anew has happened by now.
      await tablet.waitForTimeout(1000)
    }
    expect(await about.isVisible()).toBe(true)
  }
)

journey(
  "a question that is sent just before a foldable closes or opens is answered on the screen",
  async ({ sandbox, tablet }) => {
    await signInAndPair(tablet, sandbox)
    for (const [question, size] of [
      ["诉讼时效多久", FOLDED],
      ["上诉期多久", OPEN]
    ] as const) {
      await openTab(tablet, "会话")
      await enter(tablet, "消息", question)
      const send = tablet.getByRole("button", { name: "发送", exact: true, disabled: false })
      // After Playwright's own press, the conversation might be there before the foldable has closed.
      await send.evaluate((button: HTMLElement) => button.click())
      await tablet.setViewportSize(size)
      await tablet.getByRole("heading", { name: question }).waitFor()
    }
    // The conversation stands beside the list.
    await tablet.getByRole("button", { name: /^诉讼时效多久/ }).waitFor()
  }
)

journey("conversations are still searched for after a foldable was closed", async ({ sandbox, tablet }) => {
  await signInAndPair(tablet, sandbox)
  const search = tablet.getByRole("textbox", { name: "搜索会话" })
  const other = tablet.getByRole("button", { name: /^二审代理意见/ })
  await other.waitFor()
  await search.fill("遗嘱")
  await other.waitFor({ state: "detached" })
  await tablet.setViewportSize(FOLDED)
  await search.waitFor({ state: "detached" })
  await tablet.setViewportSize(OPEN)
  await tablet.getByRole("button", { name: /^没有日期的遗嘱/ }).waitFor()
  expect(await search.inputValue()).toBe("遗嘱")
  expect(await other.count()).toBe(0)
})

journey(
  "who folds or opens a foldable while a document is being made for other apps is told that it does not come",
  async ({ sandbox, tablet }) => {
    const { breakComputer } = consoleOf(sandbox)
    const [office] = sandbox.computers
    await signInAndPair(tablet, sandbox)
    await tablet.getByRole("button", { name: /^二审代理意见/ }).click()
    await breakComputer(office!, { call: "veskora.documents.exportChunk", as: "slow", delayMs: 3000 })
    const told = tablet.getByText("屏幕大小变了，刚才的文件没有准备完，请再点一次")
    for (const size of [FOLDED, OPEN]) {
      await tablet.getByRole("button", { name: "分享消息" }).last().click()
      await press(tablet, "导出 Word")
      await tablet.getByText("正在生成 Word…").last().waitFor()
      await tablet.setViewportSize(size)
      await told.waitFor()
      await told.waitFor({ state: "detached" })
    }
    await breakComputer(office!)
  }
)

journey("beside the list, a question ends above the system's bar", async ({ sandbox, tablet }) => {
  await signInAndPair(tablet, sandbox)
  await tablet.goto(`${sandbox.app}?tab=chats&insets=24,0,60,0`)
  const { height, y } = (await tablet.getByText(/^AI 生成内容仅供参考/).boundingBox())!
  expect(y + height).toBeLessThanOrEqual(OPEN.height - 60)
})
