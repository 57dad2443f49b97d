import { randomUUID } from "node:crypto"
import { expect } from "vitest"
import { Phone } from "../sandbox/computers/phone.testing.ts"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair, signInAndPairOverRelay } from "./kit/pairing.ts"
import { openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const LOAN = "打开案件 周砚秋诉贺临川民间借贷"

const openCases = (page: AnyPhone) => openTab(page, "案件")

const openPart = (page: AnyPhone, name: string) =>
  page.getByRole("tab", { name: new RegExp(`^${name}`) }).click()

journeyOnBoth(
  "a case is found by a party, worked on, and read again without its computer",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { breakComputer, countFromNow, setAwake } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, computer!)
    await openCases(phone)
    await press(phone, "打开案件 许青棠交通事故损害赔偿")
    await phone.getByRole("heading", { name: "许青棠" }).waitFor()
    await press(phone, "返回案件列表")

    // One of those whom she sued: no title names him, but the page on the case does.
    await press(phone, "搜索")
    await enter(phone, "搜索案件、当事人、排期事项", "罗启明")
    await expect.poll(() => phone.getByRole("button", { name: /^打开案件/ }).count()).toBe(1)
    await enter(phone, "搜索案件、当事人、排期事项", "贺临川")
    await press(phone, LOAN)

    const COMPLETE = "veskora.workbench.completeTask"
    const completions = await countFromNow(COMPLETE)
    const box = phone.getByRole("checkbox", { name: "标记完成：起草代理意见" })
    await breakComputer(computer!, { call: COMPLETE, as: "refuse", message: "电脑正在更新", times: 1 })
    // Another case was open until now, with a box to tick in the same place.
    await decide(phone, box)
    await reads(phone, "电脑正在更新")
    await press(phone, "好")
    await box.dblclick()
    await press(phone, "撤回：起草代理意见")
    await box.waitFor()
    expect(await completions()).toBe(3)

    await openPart(phone, "材料")
    await phone.getByRole("textbox", { name: /份材料里找$/ }).fill("借条")
    await phone.getByRole("button", { name: /^借条.txt/ }).click()
    await phone.getByText(/今借到周砚秋人民币叁拾万元整/).waitFor()
    await untilKept(phone)
    await phone.goBack()
    await phone.getByRole("button", { name: "已存手机 1" }).waitFor()

    await setAwake(computer!, false)
    await phone.goto(sandbox.app)
    await openCases(phone)
    await press(phone, LOAN)
    await phone.getByRole("heading", { name: "贺临川" }).waitFor()
    expect(await box.isDisabled()).toBe(true)
    await openPart(phone, "材料")
    await phone.getByRole("button", { name: /^转账记录.txt.*电脑开机后可看$/ }).waitFor()
    await phone.getByRole("button", { name: /^借条.txt/ }).click()
    await phone.getByText(/今借到周砚秋人民币叁拾万元整/).waitFor()
    await phone.goBack()
    await press(phone, "返回案件列表")
    await phone
      .getByText(/^办公室电脑 离线，看的是 \d\d:\d\d 同步的那份$/)
      .filter({ visible: true })
      .last()
      .waitFor()
    await setAwake(computer!, true)
  }
)

journeyOnBoth(
  "a case that was never opened is there when its computer sleeps",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "工作台")
    const all = phone.getByRole("button", { name: /^全部 \d+ 件$/ })
    const toDo = Number((await all.innerText()).match(/\d+/))
    // The dates may be on the screen before the list of cases is on the disk.
    await untilKept(phone)
    await consoleOf(sandbox).setAwake(computer!, false)
    // The phone looks for what was published when it starts.
    await phone.goto(sandbox.app)
    await openCases(phone)
    await press(phone, LOAN)
    await phone.getByRole("heading", { name: "贺临川" }).waitFor()

    // What is ticked here is done everywhere, long before the computer knows.
    const box = phone.getByRole("checkbox", { name: "标记完成：起草代理意见" })
    await box.click()
    await phone.getByRole("button", { name: "撤回：起草代理意见" }).waitFor()
    await phone.goto(sandbox.app)
    await openCases(phone)
    await press(phone, LOAN)
    await phone.getByRole("checkbox", { name: "标记完成：举证期限届满" }).waitFor()
    expect(await box.count()).toBe(0)

    await openPart(phone, "材料")
    await phone.getByRole("button", { name: /^起诉状.md/ }).waitFor()
    await press(phone, "返回案件列表")
    await phone.getByRole("tab", { name: "工作台" }).click()
    await phone.getByRole("button", { name: `全部 ${toDo - 1} 件` }).waitFor()
    await consoleOf(sandbox).setAwake(computer!, true)
  }
)

journeyOnBoth(
  "after a break, the page of a case is called a copy until its computer has answered",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { breakComputer, countFromNow, setAwake } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, computer)
    await openCases(phone)
    await press(phone, LOAN)
    await phone.getByText("时间线").waitFor()
    await setAwake(computer!, false)
    const copy = phone.getByText(/^显示的是本机保存的内容/)
    await copy.waitFor()
    const OVERVIEW = "veskora.case.overview"
    await breakComputer(computer!, { call: OVERVIEW, as: "slow", delayMs: 3000 })
    const answers = await countFromNow(OVERVIEW)
    await setAwake(computer!, true)
    await copy.waitFor({ state: "detached" })
    expect(await answers()).toBeGreaterThan(0)
    await breakComputer(computer!)
  }
)

journeyOnBoth(
  "an open case is called at once what its computer calls it now, and says at once that it was deleted there",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { nameTenancy } = consoleOf(sandbox)
    await nameTenancy(computer!, "溪午书店退租")
    await signInAndPair(phone, sandbox, computer!)
    await openCases(phone)
    await press(phone, "打开案件 溪午书店退租")
    await phone.getByRole("heading", { name: "溪午书店退租" }).waitFor()
    // The two new names come right after each other: the page may still be asking because of the first.
    await nameTenancy(computer!, "溪午书店续租")
    await nameTenancy(computer!, "溪午书店续租二")
    await phone.getByRole("heading", { name: "溪午书店续租二" }).waitFor()
    await nameTenancy(computer!, "")
    await phone.getByText("没有找到这个案件").waitFor()
  }
)

journeyOnBoth(
  "who reads of a new hearing on the page of its case finds it on the workbench too once the computer is away",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { countFromNow, newPairingLink, setAwake } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox)
    await openCases(phone)
    // The list asks for the dates, and does not ask again within a minute.
    await phone.waitForTimeout(1500)
    const askedForDates = await countFromNow("veskora.workbench.snapshot")
    await press(phone, LOAN)
    await phone.getByText("时间线").waitFor()
    await phone.waitForTimeout(1000)
    // The dates of all cases are long, and nothing is new here.
    expect(await askedForDates()).toBe(0)
    await press(phone, "返回案件列表")
    await phone.waitForTimeout(1500)

    const elsewhere = await Phone.pair(await newPairingLink(computer!))
    const socket = await elsewhere.connect()
    await socket.call("veskora.workbench.createEvent", {
      commandId: randomUUID(),
      title: "补充质证",
      kind: "hearing",
      projectId: "离婚-沈采薇",
      date: new Date().toLocaleDateString("sv-SE", { timeZone: "Asia/Shanghai" }),
      time: null,
      allDay: true,
      location: ""
    })
    socket.close()
    const askedAgain = await countFromNow("veskora.workbench.snapshot")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await phone.getByText("补充质证").first().waitFor()
    await expect.poll(askedAgain).toBe(1)
    await untilKept(phone)
    await setAwake(computer!, false)
    await phone.goto(sandbox.app)
    await openTab(phone, "工作台")
    await phone.getByText("补充质证").first().waitFor()
    await setAwake(computer!, true)
  }
)

journeyOnBoth(
  "nobody is shown one client's matters under another's name, or an empty page without a reason",
  async ({ phone, sandbox }) => {
    const [, home] = sandbox.computers
    const { setAwake, switchOn } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, home!)
    await switchOn(home!, "another-case")
    await openCases(phone)
    await press(phone, "近期排期")
    await phone.getByText("把电脑上的梧岚更新到最新版，案卷排期就会同步到这里").last().waitFor()
    await phone.getByRole("button", { name: /^全部/ }).click()
    await press(phone, "打开案件 松庭茶业股权转让")
    await reads(phone, "电脑端返回的案件不匹配，请重试")
    await switchOn(home!)
    await press(phone, "重试加载案件概况")
    await phone.getByRole("heading", { name: "秦照野" }).waitFor()
    await press(phone, "返回案件列表")

    await setAwake(home!, false)
    await press(phone, "打开案件 梧桐里业主与物业服务合同")
    await reads(phone, "电脑离线，连接后可同步案件")
    expect(await phone.getByRole("button", { name: "重试" }).count()).toBe(0)
    await setAwake(home!, true)
    await phone.getByRole("heading", { name: "静川物业服务有限公司" }).waitFor()
  }
)

journeyOnBoth(
  "in a large case all dates can be seen, and a paper is found that its computer has not listed, also once it sleeps",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    await signInAndPair(phone, sandbox, computer!)
    await openCases(phone)
    await press(phone, "打开案件 恒杉建设工程款纠纷")
    // Of the case's many dates, those around today are there at once.
    await phone.getByText("第 60 次工程量核对").waitFor()
    await phone.getByText(/^还有 \d+ 天$/).waitFor()
    expect(await phone.getByText("第 1 次工程量核对").count()).toBe(0)
    await press(phone, "显示更多（还有 11 件）")
    await phone.getByText("第 1 次工程量核对").waitFor()
    await openPart(phone, "材料")
    await phone.getByText("只列了一部分，其余的按名字找").waitFor()
    // The computer's list has only one file in ten.
    for (const day of ["0001", "1000", "2000"]) {
      await enter(phone, "找材料", day)
      await phone.getByRole("button", { name: new RegExp(`^监理日志 ${day}.txt`) }).waitFor()
    }
    await phone.getByRole("button", { name: /^监理日志 2000.txt/ }).click()
    await phone.getByText(/监理日志（第 2000 号）/).waitFor()
    await untilKept(phone)
    await phone.goBack()
    await enter(phone, "找材料", "遗嘱")
    await phone.getByText("没有找到匹配的材料").waitFor()

    await consoleOf(sandbox).setAwake(computer!, false)
    await phone.goto(sandbox.app)
    await openCases(phone)
    await press(phone, "打开案件 恒杉建设工程款纠纷")
    await openPart(phone, "材料")
    await phone.getByRole("button", { name: "已存手机 1" }).waitFor()
    await enter(phone, "找材料", "2000")
    await phone.getByRole("button", { name: /^监理日志 2000.txt/ }).waitFor()
    await enter(phone, "找材料", "1000")
    await phone.getByText(/^暂时没有找到/).waitFor()
    await consoleOf(sandbox).setAwake(computer!, true)
  }
)

journey(
  "who opens a search further down a page sees what she is about to type",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openCases(phone)
    await phone.getByRole("button", { name: LOAN }).waitFor()
    const openSearchAfter = async (distance: number, name: string) => {
      await phone.mouse.move(200, 500)
      await phone.mouse.wheel(0, distance)
      await phone.waitForTimeout(300)
      await press(phone, name)
      const isFieldSeen = () =>
        phone.evaluate(() => {
          const { height, x, y } = document.activeElement!.getBoundingClientRect()
          return document.elementFromPoint(x + 1, y + height / 2)?.tagName === "INPUT"
        })
      await expect.poll(isFieldSeen).toBe(true)
    }
    await openSearchAfter(90, "搜索")
    await press(phone, LOAN)
    await openPart(phone, "材料")
    await phone.getByRole("button", { name: /^起诉状.md/ }).waitFor()
    await openSearchAfter(320, "搜索材料")
    // Her papers alone need no keyboard.
    await openPart(phone, "概况")
    await openPart(phone, "材料")
    await phone.waitForTimeout(500)
    expect(await phone.evaluate(() => document.activeElement!.tagName)).not.toBe("INPUT")
  }
)

journey("a tablet that is folded goes on where it was in the case", async ({ sandbox, tablet }) => {
  const [computer] = sandbox.computers
  await signInAndPair(tablet, sandbox, computer)
  await openCases(tablet)
  await press(tablet, LOAN)
  await openPart(tablet, "材料")
  await press(tablet, "搜索")
  await enter(tablet, "搜索案件、当事人、排期事项", "借贷")
  const paper = tablet.getByRole("button", { name: /^起诉状.md/ })
  await paper.waitFor()

  await tablet.setViewportSize({ width: 590, height: 820 })
  await tablet.getByRole("button", { name: "返回案件列表" }).waitFor()
  await paper.waitFor()
  // What she looks for among the papers is still in the field, and only that is listed.
  const search = tablet.getByRole("textbox", { name: /^在 \d+ 份材料里找$/ })
  await search.fill("借条")
  await paper.waitFor({ state: "detached" })
  await tablet.setViewportSize({ width: 1180, height: 820 })
  await tablet.getByRole("button", { name: "返回案件列表" }).waitFor({ state: "detached" })
  await tablet.getByRole("button", { name: /^借条/ }).first().waitFor()
  expect(await search.inputValue()).toBe("借条")
  expect(await paper.count()).toBe(0)
  await tablet.setViewportSize({ width: 590, height: 820 })
  await tablet.getByRole("button", { name: "返回案件列表" }).waitFor()
  expect(await search.inputValue()).toBe("借条")
  await openPart(tablet, "会话")
  await tablet.setViewportSize({ width: 1180, height: 820 })
  await tablet.getByRole("button", { name: "返回案件列表" }).waitFor({ state: "detached" })
  await press(tablet, "就这个案子新问一句")
  await press(tablet, "返回上一级")
  await expect.poll(() => tablet.getByRole("button", { name: /^打开案件/ }).count()).toBe(1)

  await tablet.reload()
  await tablet.getByRole("button", { name: "打开案件 许青棠交通事故损害赔偿" }).waitFor()
  await tablet.getByRole("button", { name: LOAN }).and(tablet.locator("[aria-current]")).waitFor()
  await tablet.getByRole("tab", { name: /^会话/ }).and(tablet.locator("[aria-selected=true]")).waitFor()
  await openPart(tablet, "材料")
  await tablet.setViewportSize({ width: 590, height: 820 })
  await tablet.getByRole("button", { name: "返回案件列表" }).waitFor()
  await tablet.reload()
  await paper.waitFor()
})

journey(
  "what is begun beside a case that was chosen on a tablet is for that case",
  async ({ sandbox, tablet }) => {
    await signInAndPair(tablet, sandbox)
    await openCases(tablet)
    await tablet.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(tablet, "新建")
    await tablet.getByText(/^存到 沈采薇/).waitFor()
    await tablet.keyboard.press("Escape")
    // The tablet is turned, and turned back.
    await tablet.setViewportSize({ width: 590, height: 820 })
    const back = tablet.getByRole("button", { name: "返回案件列表" })
    await back.waitFor()
    await tablet.setViewportSize({ width: 1180, height: 820 })
    await back.waitFor({ state: "detached" })
    await press(tablet, "新建")
    await tablet.getByText(/^存到 沈采薇/).waitFor()
    await tablet.getByRole("menuitem", { name: "拍材料" }).click()
    await tablet.getByRole("button", { name: /^沈采薇与顾行舟离婚纠纷.*存进案件产出/ }).waitFor()

    // The same holds beside a case that was opened on the folded tablet, in whatever tab that was.
    await press(tablet, "返回上一级")
    await tablet.setViewportSize({ width: 590, height: 820 })
    await back.click()
    await back.waitFor({ state: "detached" })
    await openTab(tablet, "工作台")
    // Nobody finds the row sooner.
    await tablet.waitForTimeout(500)
    await tablet.getByRole("button", { name: /^核对证据目录，/ }).click()
    await back.waitFor()
    await tablet.setViewportSize({ width: 1180, height: 820 })
    await back.waitFor({ state: "detached" })
    await press(tablet, "新建")
    await tablet.getByText(/^存到 林知夏/).waitFor()
  }
)

journey(
  "a case that is deleted while it stands beside the list gives way to no other client's case",
  async ({ sandbox, tablet }) => {
    const [computer] = sandbox.computers
    await signInAndPair(tablet, sandbox, computer)
    const { nameTenancy } = consoleOf(sandbox)
    await nameTenancy(computer!, "溪午书店退租")
    await openCases(tablet)
    await press(tablet, "打开案件 溪午书店退租")
    const page = tablet.getByRole("tab", { name: "概况" })
    await page.waitFor()
    await nameTenancy(computer!, "")

    const gone = tablet.getByText("没有找到这个案件")
    await gone.waitFor()
    expect(await page.count()).toBe(0)
    await press(tablet, "新建")
    await tablet.getByRole("menuitem", { name: "拍材料" }).waitFor()
    expect(await tablet.getByText(/^存到/).count()).toBe(0)
    await tablet.keyboard.press("Escape")

    // The case is still gone after the tablet is folded, and opened again.
    await tablet.setViewportSize({ width: 590, height: 820 })
    const back = tablet.getByRole("button", { name: "返回上一级" })
    await back.waitFor()
    await gone.waitFor()
    await tablet.setViewportSize({ width: 1180, height: 820 })
    await back.waitFor({ state: "detached" })
    await gone.waitFor()
    await press(tablet, LOAN)
    await page.waitFor()
  }
)
