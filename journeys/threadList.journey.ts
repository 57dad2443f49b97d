import type { Page } from "playwright-core"
import { expect } from "vitest"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { enter, press, reads, swipeLeft } from "./kit/touch.ts"

const HANDBOOK = "员工手册修订"
const HEARING = "证据目录和开庭准备"
/** The lowest of the conversations that are pinned from the beginning. */
const LAST_PIN = "利息能主张到哪里"
const WILL = "没有日期的遗嘱"
const NEW_PIN = "第二笔转账没有备注"
const NEW_NAME = "转账用途"

const row = (phone: Page, title: string) => phone.getByRole("button", { name: new RegExp(`^${title}`) })

/** How far down the window a conversation stands; Infinity if it is not in the list. */
const placeOf = async (phone: Page, title: string) => (await row(phone, title).boundingBox())?.y ?? Infinity

const standsAbove = (phone: Page, upper: string, lower: string) =>
  expect.poll(async () => (await placeOf(phone, upper)) < (await placeOf(phone, lower))).toBe(true)

/** Swipes a row to the left. */
const swipe = async (phone: Page, title: string, distance: number, heldMs = 0) => {
  const { height, width, x, y } = (await row(phone, title).boundingBox())!
  await swipeLeft(phone, { x: x + width - 30, y: y + height / 2 }, distance, { heldMs })
}

const search = async (phone: Page, text: string) => {
  await enter(phone, "搜索会话", text)
  // The rows that were found take a moment to reach their places.
  await phone.waitForTimeout(300)
}

const putAsideBySwipes = async (phone: Page) => {
  // A finger that has opened the menu, and goes on to one of its entries, puts nothing aside behind it.
  await swipe(phone, HEARING, 280, 700)
  await phone.getByRole("menuitem", { name: "收起" }).waitFor()
  await phone.keyboard.press("Escape")

  // A long swipe puts the conversation with those that are done, where a search still finds it.
  await swipe(phone, HANDBOOK, 280)
  await row(phone, HANDBOOK).waitFor({ state: "detached" })
  await search(phone, HANDBOOK)
  await phone.getByText("已收起（1）").waitFor()
  await swipe(phone, HANDBOOK, 280)
  await phone.getByText("已收起（1）").waitFor({ state: "detached" })
  await row(phone, HANDBOOK).waitFor()

  // A short swipe shows two buttons. A tap on the row hides them again, and does not open the conversation.
  await swipe(phone, HANDBOOK, 90)
  const snooze = phone.getByRole("button", { name: `选择暂停${HANDBOOK}的时间` })
  await snooze.waitFor()
  const { height, width, x, y } = (await snooze.boundingBox())!
  await row(phone, HANDBOOK).tap({ position: { x: 200, y: 20 } })
  await snooze.waitFor({ state: "detached" })
  await swipe(phone, HANDBOOK, 90)
  // She knows where it will be, which is where her finger was before the swipe.
  await phone.touchscreen.tap(x + width / 2, y + height / 2)
  await phone.getByRole("menuitem", { name: "3 小时后" }).tap()
  await phone.getByText("已暂停（1）").waitFor()
  await phone.reload()
  await openConversations(phone)
  await search(phone, HANDBOOK)
  await phone.getByRole("button", { name: new RegExp(`^${HANDBOOK}.*3小时后唤醒$`) }).waitFor()
  await swipe(phone, HANDBOOK, 280)
  await phone.getByText("已暂停（1）").waitFor({ state: "detached" })
  await row(phone, HANDBOOK).waitFor()

  // An open row that a search leaves out takes no tap: the first one opens what was found.
  await swipe(phone, HANDBOOK, 90)
  await search(phone, WILL)
  await row(phone, WILL).tap()
  await phone.getByRole("textbox", { name: "消息" }).waitFor()
  await phone.goBack()
  await search(phone, "")
}

/** Opens the menu of a row and chooses from it, without a mouse or a finger. */
const choose = async (phone: Page, title: string, ...entries: ReadonlyArray<string>) => {
  await row(phone, title).focus()
  await phone.keyboard.press("ContextMenu")
  for (const name of entries) {
    const entry = phone.getByRole("menuitem", { name: new RegExp(`^${name}`) })
    await entry.waitFor()
    for (
      let step = 0;
      step < 12 && !(await entry.evaluate((view) => view === document.activeElement));
      step++
    ) {
      await phone.keyboard.press("Tab")
    }
    await phone.keyboard.press("Enter")
  }
}

/**
 * Waits until the computer has stored the new order, which the list shows earlier. Only then can the row be moved again.
 */
const saved = (phone: Page, title: string) =>
  expect
    .poll(async () => {
      await row(phone, title).focus()
      await phone.keyboard.press("ContextMenu")
      const canMove = await phone.getByRole("menuitem", { name: "下移", exact: true }).isEnabled()
      await phone.keyboard.press("Escape")
      return canMove
    })
    .toBe(true)

const putInOrderByKeys = async (phone: Page) => {
  await choose(phone, WILL, "置顶")
  await standsAbove(phone, WILL, HEARING)
  await standsAbove(phone, HANDBOOK, HEARING)
  await choose(phone, HEARING, "上移")
  await standsAbove(phone, HEARING, HANDBOOK)
  await saved(phone, HEARING)
  await phone.reload()
  await openConversations(phone)
  await row(phone, HEARING).waitFor()
  await standsAbove(phone, WILL, HEARING)
  await standsAbove(phone, HEARING, HANDBOOK)

  await choose(phone, HEARING, "下移")
  await standsAbove(phone, HANDBOOK, HEARING)
  await saved(phone, HEARING)
  await choose(phone, HEARING, "整理会话")
  await phone.getByRole("slider", { name: `调整${HEARING}顺序` }).press("ArrowUp")
  await press(phone, "完成")
  await standsAbove(phone, HEARING, HANDBOOK)
  await choose(phone, WILL, "取消置顶")
  await standsAbove(phone, LAST_PIN, WILL)

  await choose(phone, HEARING, "收起")
  await row(phone, HEARING).waitFor({ state: "detached" })
  await search(phone, HEARING)
  await choose(phone, HEARING, "取消收起")
  await phone.getByText("已收起（1）").waitFor({ state: "detached" })
  await choose(phone, HEARING, "暂停", "明天")
  await phone.getByText("已暂停（1）").waitFor()
  await choose(phone, HEARING, "唤醒会话")
  await phone.getByText("已暂停（1）").waitFor({ state: "detached" })
}

journey(
  "conversations are put aside, ordered and taken back by finger and by key",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await row(phone, HANDBOOK).waitFor()
    await putAsideBySwipes(phone)
    await putInOrderByKeys(phone)
  }
)

journey("a search asks each computer once, when nobody types any more", async ({ phone, sandbox }) => {
  const [office] = sandbox.computers
  await signInAndPair(phone, sandbox, office)
  await row(phone, HANDBOOK).waitFor()
  const searches = await consoleOf(sandbox).countFromNow("orchestration.searchThreads")
  // The machine may be so busy that it types more slowly than any person, so the page's clock is moved by hand.
  await phone.clock.install()
  await phone.clock.pauseAt(Date.now() + 1000)
  for (const letter of "举证责任在公司") {
    await phone.getByRole("textbox", { name: "搜索会话" }).pressSequentially(letter)
    await phone.clock.runFor(60)
  }
  await phone.clock.resume()
  // The title does not have these words, only the conversation does.
  await row(phone, HEARING).waitFor()
  expect(await searches()).toBe(1)
})

journeyOnBoth(
  "what a search has found is still there after a look at another app",
  async ({ leaveFor, phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { breakComputer } = consoleOf(sandbox)
    const found = phone.getByRole("button", { name: new RegExp(`^${HEARING}`) })
    await signInAndPair(phone, sandbox, office)
    await enter(phone, "搜索会话", "举证责任在公司")
    await found.waitFor()
    await breakComputer(office, { call: "/api/auth/websocket-ticket", as: "slow", delayMs: 10_000 })
    await leaveFor(15_000)
    await phone.getByText(/^正在更新/).waitFor()
    expect(await found.isVisible()).toBe(true)
    // Until the computer has searched, the list finds titles alone, which may not be all.
    await enter(phone, "搜索会话", HEARING)
    await reads(phone, "正在搜索会话消息…")
    expect(await found.isVisible()).toBe(true)
    await breakComputer(office)
  }
)

const DISPATCH = "orchestration.dispatchCommand"

journeyOnBoth(
  "what was done to a conversation outlasts a sudden end, and is done once",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const { breakComputer, toldLast } = consoleOf(sandbox)
    const listed = (title: string) => phone.getByRole("button", { name: new RegExp(`^${title}`) })
    const pinned = (title: string) => phone.getByRole("button", { name: new RegExp(`^${title}，已置顶`) })
    await signInAndPair(phone, sandbox, office)
    await pinned(NEW_PIN).click({ delay: 700 })
    await breakComputer(office!, { call: DISPATCH, as: "silence" })
    await phone.getByRole("menuitem", { name: "取消置顶" }).click()
    await pinned(NEW_PIN).waitFor({ state: "detached" })
    await listed(NEW_PIN).click()
    await press(phone, "会话设置")
    await press(phone, "重命名")
    await enter(phone, "名称", NEW_NAME)
    await press(phone, "保存")
    await reads(phone, NEW_NAME)
    const { commandId } = await toldLast(`${DISPATCH} thread.unpin`)

    await phone.goto(sandbox.app)
    await openConversations(phone)
    await listed(NEW_NAME).waitFor()
    expect(await pinned(NEW_NAME).count()).toBe(0)
    expect(await toldLast(`${DISPATCH} thread.meta.update`)).toBeUndefined()
    await breakComputer(office!)
    await phone.goto(sandbox.app)
    // The new name is sent only after the computer has carried out the change before it.
    await expect.poll(() => toldLast(`${DISPATCH} thread.meta.update`)).toMatchObject({ title: NEW_NAME })
    expect(await toldLast(`${DISPATCH} thread.unpin`)).toMatchObject({ commandId })
  }
)

journeyOnBoth(
  "of two changes that a computer refuses once it is back, each is told until it was read",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { breakComputer, countFromNow, setAwake } = consoleOf(sandbox)
    const chooseFromMenu = async (title: string, entry: string) => {
      await phone.getByRole("button", { name: new RegExp(`^${title}`) }).click({ delay: 700 })
      await phone.getByRole("menuitem", { name: entry }).click()
    }
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: new RegExp(`^${HANDBOOK}`) }).waitFor()
    await setAwake(office, false)
    await chooseFromMenu(HANDBOOK, "置顶")
    await chooseFromMenu(LAST_PIN, "收起")
    await breakComputer(office, { call: DISPATCH, as: "refuse", message: "电脑正在更新" })
    const settling = await countFromNow(`${DISPATCH} thread.settle`)
    await setAwake(office, true)
    await expect.poll(settling).toBe(1)
    // Both refusals have reached the phone by then.
    await phone.waitForTimeout(500)
    for (const title of ["无法置顶会话", "无法收起会话"]) {
      await reads(phone, title)
      // The second of two taps was not meant for the next alert.
      await phone.getByRole("button", { name: "知道了" }).dblclick()
    }
    await breakComputer(office)
  }
)
