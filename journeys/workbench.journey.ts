import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import { office, pairAnother, signInAndPair, signInAndPairOverRelay } from "./kit/pairing.ts"
import { openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { askForCode, KNOWN_PHONE } from "./kit/signingIn.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const openWorkbench = (phone: AnyPhone) => openTab(phone, "工作台")

const openTasks = async (phone: AnyPhone) => {
  await openWorkbench(phone)
  await phone.getByRole("button", { name: /^全部 \d+ 件$/ }).click()
}

const tick = (phone: AnyPhone, title: string) =>
  phone
    .getByRole("checkbox", { name: `标记完成：${title}` })
    .first()
    .click()

journeyOnBoth(
  "what is ticked reaches the computer, also while it sleeps and after a restart",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await openTasks(phone)
    const count = async () =>
      Number((await phone.getByRole("button", { name: /^全部 \d+$/ }).innerText()).match(/\d+/))
    const before = await count()

    // A tick that was a mistake is taken back where it was made.
    await tick(phone, "起草代理意见")
    await press(phone, "撤回：起草代理意见")
    await expect.poll(count).toBe(before)
    // Time for the computer to tell the phone about it.
    await phone.waitForTimeout(500)

    const [computer] = sandbox.computers
    await consoleOf(sandbox).setAwake(computer!, false)
    await tick(phone, "整理庭审笔录")
    await tick(phone, "申请调查令")
    // The ticks are kept at once.
    await phone.goto(sandbox.app)
    await openTasks(phone)
    await expect.poll(count).toBe(before - 2)

    // The sleeping computer is told by way of its mailbox, and does not forget the ticks when it wakes.
    const done = async () =>
      (await office(sandbox)).opened.map((text: string) => JSON.parse(text).payload.completed)
    await expect.poll(done).toEqual([true, true])
    await consoleOf(sandbox).setAwake(computer!, true)
    await press(phone, "返回上一级")
    await phone.getByRole("button", { name: `全部 ${before - 2} 件` }).waitFor()
  }
)

journeyOnBoth(
  "a tick that its computer has not answered outlives the app, and goes out again",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    await signInAndPair(phone, sandbox)
    await openTasks(phone)
    const count = async () =>
      Number((await phone.getByRole("button", { name: /^全部 \d+$/ }).innerText()).match(/\d+/))
    const before = await count()
    const silence = { call: "veskora.workbench.completeTask", as: "silence" } as const
    await consoleOf(sandbox).breakComputer(computer!, silence)
    await tick(phone, "复印装修票据")
    await phone.waitForTimeout(500)

    await phone.goto(sandbox.app)
    await openTasks(phone)
    const waiting = phone.getByText("1 处勾选等 办公室电脑 确认").last()
    await waiting.waitFor()
    expect(await count()).toBe(before - 1)
    await consoleOf(sandbox).breakComputer(computer!)
    await phone.goto(sandbox.app)
    await openTasks(phone)
    await waiting.waitFor({ state: "detached" })
    expect(await count()).toBe(before - 1)
  }
)

journey(
  "ticks that nobody heard of for two days wait for the lawyer's word, also while their computer sleeps",
  async ({ phone, sandbox }) => {
    const computer = sandbox.computers[0]!
    const { breakComputer, setAwake } = consoleOf(sandbox)
    await signInAndPairOverRelay(phone, sandbox)
    await openTasks(phone)
    await breakComputer(computer, { call: "veskora.workbench.completeTask", as: "silence" })
    for (const title of ["核对证据目录", "起草离婚协议"]) await tick(phone, title)
    await phone.waitForTimeout(500)
    await phone.goto("about:blank")
    await setAwake(computer, false)
    await phone.clock.install({ time: Date.now() + 2 * 86_400_000 })
    const opened = async () => (await office(sandbox)).opened.length
    const before = await opened()

    // If the app ends before she has answered, it asks again.
    for (const _ of ["first", "again"]) {
      await phone.goto(sandbox.app)
      await phone.getByText("这 2 处勾选现在还要办吗？").waitFor()
    }
    expect(await opened()).toBe(before)
    await press(phone, "现在都办")
    await expect.poll(opened).toBe(before + 2)
    await breakComputer(computer)
    await setAwake(computer, true)
  }
)

journey(
  "what waits for a lawyer's word is asked of her alone, and not of whoever finds her signed out",
  async ({ phone, sandbox }) => {
    const computer = sandbox.computers[0]!
    const { breakComputer, expireAccountTokens, setAwake, smsCode } = consoleOf(sandbox)
    await signInAndPairOverRelay(phone, sandbox)
    await openTasks(phone)
    await breakComputer(computer, { call: "veskora.workbench.completeTask", as: "silence" })
    for (const title of ["给当事人回电话", "修改外包合同"]) await tick(phone, title)
    await phone.waitForTimeout(500)
    await phone.goto("about:blank")
    await setAwake(computer, false)
    await phone.clock.install({ time: Date.now() + 2 * 86_400_000 })

    // Only once the question stands there does the phone learn that her session has expired: it connects anew.
    const question = phone.getByText("这 2 处勾选现在还要办吗？")
    await phone.goto(sandbox.app)
    await question.waitFor()
    await expireAccountTokens()
    await phone.context().setOffline(true)
    await phone.context().setOffline(false)
    await reads(phone, "登录已过期，请重新登录。")
    await question.waitFor({ state: "detached" })
    await askForCode(phone, KNOWN_PHONE)
    await enter(phone, "验证码", await smsCode(KNOWN_PHONE))
    await press(phone, "登录")
    await question.waitFor()
    await press(phone, "现在都办")
    await breakComputer(computer)
    await setAwake(computer, true)
  }
)

journeyOnBoth(
  "what was entered for a sleeping computer stands there at every start, also before its news come",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { breakMailbox, countFromNow, setAwake } = consoleOf(sandbox)
    await signInAndPairOverRelay(phone, sandbox)
    await openTasks(phone)
    await setAwake(computer!, false)
    await breakMailbox({ call: "/v1/mobile-sync/records", as: "html" })
    const before = (await office(sandbox)).opened.length
    // If the journey is tried again, the to-do needs another title.
    const title = `寄送第 ${before + 1} 份原件`
    await press(phone, "新建")
    await phone.getByRole("menuitem", { name: "加待办" }).click()
    await press(phone, "存到 选一个案子")
    await phone.getByRole("button", { name: /^林知夏/ }).click()
    await enter(phone, "要做什么", title)
    await press(phone, "加待办")
    await expect.poll(async () => (await office(sandbox)).opened.length).toBe(before + 1)

    // At the first start, the phone hears that the computer has the to-do, and no longer keeps it waiting. The second start
    // must show it all the same.
    for (const _ of ["first", "second"]) {
      const looked = await countFromNow("GET /v1/mobile-sync/records")
      await phone.goto(sandbox.app)
      await expect.poll(looked).toBeGreaterThan(0)
      await untilKept(phone)
      await openTasks(phone)
      await phone.getByText(title).last().waitFor()
    }
    await breakMailbox()
    await setAwake(computer!, true)
  }
)

journeyOnBoth("the calendar leads to any day of the year", async ({ phone, sandbox }) => {
  await signInAndPairOverRelay(phone, sandbox)
  await openWorkbench(phone)
  await press(phone, "展开整月")
  for (let month = 0; month < 3; month++) await press(phone, "下个月")
  await phone
    .getByRole("button", { name: "周一 15日" })
    .or(phone.getByRole("button", { name: / 15日$/ }))
    .click()
  await reads(phone, "这天没有安排")
  await press(phone, "回今天")
  await press(phone, "收起为一周")
  await phone.getByRole("heading", { name: "要你处理" }).waitFor()
})

journey("a screen that is open at midnight shows the new day by itself", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.clock.install({ time: "2026-12-31T23:57:00+08:00" })
  await phone.reload()
  await openWorkbench(phone)
  await phone.getByText(/^12月31日/).waitFor()
  await phone.clock.runFor(180_000)
  await phone.getByText(/^1月1日/).waitFor()
})

journeyOnBoth(
  "a computer that does not tell of its dates is named, and no day is called free",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const refuse = { call: "veskora.workbench.snapshot", as: "refuse", message: "日程暂时读不出来" } as const
    await consoleOf(sandbox).breakComputer(computer!, refuse)
    await signInAndPair(phone, sandbox)
    await openWorkbench(phone)
    await phone.getByText(/^办公室电脑 没有给出日程/).waitFor()
    expect(await phone.getByText(/没有安排|没有待办|连上电脑后/).count()).toBe(0)

    await consoleOf(sandbox).breakComputer(computer!)
    await phone.goto(sandbox.app)
    await openTasks(phone)
    await phone.getByText(/没有给出日程/).waitFor({ state: "detached" })

    // The to-dos that were known before are shown with their age.
    await consoleOf(sandbox).breakComputer(computer!, refuse)
    await phone.goto(sandbox.app)
    await openTasks(phone)
    await phone
      .getByText(/^办公室电脑 没有给出日程，看的是 \d\d:\d\d 同步的那份$/)
      .last()
      .waitFor()
  }
)

journeyOnBoth(
  "a case that was chosen for a date nobody wrote down is not that of the next one",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    const begin = async () => {
      await press(phone, "新建")
      await phone.getByRole("menuitem", { name: "加日程" }).click()
    }
    const chooseOther = async () => {
      await begin()
      await phone.getByRole("button", { name: /^案子.*沈采薇/ }).click()
      await decide(phone, phone.getByRole("button", { name: /^溪午书店/ }))
      await phone.getByRole("button", { name: /^案子.*溪午书店/ }).waitFor()
    }
    await chooseOther()
    await phone.goBack()
    // What else was entered stays together with its case.
    await chooseOther()
    await enter(phone, "地点", "第三审判庭")
    await phone.goBack()
    await begin()
    await phone.getByRole("button", { name: /^案子.*溪午书店/ }).waitFor()
  }
)

journeyOnBoth(
  "a date that is begun on the page of a new case is filed there, though the phone does not know its name yet",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { nameTenancy, setAwake } = consoleOf(sandbox)
    await nameTenancy(computer!, "")
    await signInAndPairOverRelay(phone, sandbox)
    await untilKept(phone)
    await setAwake(computer!, false)
    await nameTenancy(computer!, "溪午书店退租")
    await phone.goto(
      `${sandbox.app}/cases/${computer!.environmentId}/${encodeURIComponent("房屋租赁-溪午书店")}`
    )
    await press(phone, "新建")
    await phone.getByRole("menuitem", { name: "加日程" }).click()
    await enter(phone, "日程标题", "交接钥匙")
    await press(phone, "加日程")
    await reads(phone, "日程已保存，电脑上线后自动同步")
    const made = async () => (await office(sandbox)).opened.map((text: string) => JSON.parse(text).payload)
    const keys = { title: "交接钥匙", projectId: "房屋租赁-溪午书店" }
    await expect.poll(made).toContainEqual(expect.objectContaining(keys))
    await setAwake(computer!, true)
  }
)

journey(
  "beside a newer computer, the workbench and the assistant's page of today say whose deadlines and to-dos they lack",
  async ({ phone, sandbox }) => {
    const home = sandbox.computers[1]!
    await signInAndPair(phone, sandbox)
    await pairAnother(phone, sandbox, home)
    await openWorkbench(phone)
    const lack = phone.getByText(`${home.label} 的日程和待办不在这里，先在电脑上更新梧岚`)
    await lack.waitFor()
    await phone.getByRole("button", { name: /^律助/ }).click()
    await phone.getByRole("tab", { name: "今天", exact: true }).click()
    // The workbench is still there, below this page.
    await lack.nth(1).waitFor()
  }
)
