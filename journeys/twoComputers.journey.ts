import { expect } from "vitest"
import { journeyIn } from "./kit/journey.ts"
import {
  openConversations,
  pairAnother,
  phonesAt,
  signInAndPair,
  signInAndPairOverRelay
} from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { openComputers, openTab } from "./kit/places.ts"
import { consoleOf, type SandboxComputer } from "./kit/sandboxConsole.ts"
import { enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

journeyIn("--computers", "4")(
  "what two computers have of the same case is kept apart",
  async ({ phone, sandbox }) => {
    const [office, , , travel] = sandbox.computers as [SandboxComputer, unknown, unknown, SandboxComputer]
    await signInAndPair(phone, sandbox)
    await pairAnother(phone, sandbox, travel)

    await openTab(phone, "工作台")
    await phone.getByRole("button", { name: /^全部 \d+ 件$/ }).click()
    const toDo = (title: string, { label }: SandboxComputer) =>
      phone.getByRole("checkbox", { name: `标记完成：${title}，${label}` })
    for (const computer of [office, travel]) {
      await toDo("举证期限届满", computer).waitFor()
      await toDo("核对证据目录", computer).waitFor()
    }

    // Each to-do is ticked at its own computer.
    await toDo("核对证据目录", travel).click()
    await phone.getByRole("button", { name: `撤回：核对证据目录，${travel.label}` }).waitFor()
    await untilKept(phone)
    await phone.goto(sandbox.app)
    await openTab(phone, "工作台")
    await phone.getByRole("button", { name: /^全部 \d+ 件$/ }).click()
    await toDo("核对证据目录", office).waitFor()
    await expect.poll(() => toDo("核对证据目录", travel).count()).toBe(0)

    // The computer is named in the list of cases, above each of its papers, and again before one is shared.
    await openTab(phone, "案件")
    await press(phone, `打开案件 周砚秋诉贺临川民间借贷，${travel.label}`)
    await phone.getByText(travel.label, { exact: true }).last().waitFor()
    await phone.getByRole("tab", { name: /^材料/ }).click()
    await phone.getByRole("button", { name: /^起诉状.md/ }).click()
    await phone.getByText(new RegExp(`^${travel.label} · .*文书`)).waitFor()
    await press(phone, "分享")
    await reads(phone, `分享的是${travel.label}那份`)
  }
)

journeyIn("--computers", "4")(
  "of two computers of one name, each is told from the other, and the one that sleeps keeps its dates and cases",
  async ({ phone, sandbox }) => {
    const [office, , , travel] = sandbox.computers as [SandboxComputer, unknown, unknown, SandboxComputer]
    const { rename, setAwake } = consoleOf(sandbox)
    for (const computer of [office, travel]) await rename(computer, "张律师的电脑")
    await signInAndPair(phone, sandbox, office)
    await openTab(phone, "工作台")
    await phone.getByRole("button", { name: /^全部 \d+ 件$/ }).waitFor()
    await setAwake(office, false)
    // The two have the same name, so this one is found by its address.
    await pairAnother(phone, sandbox, { ...travel, label: `${travel.origin}/` })
    await phone.getByText(/^“电脑1 · 张律师的电脑”现在没有连接/).waitFor()
    await press(phone, "保留")

    await openTab(phone, "案件")
    const ofCase = (computer: string) =>
      phone.getByRole("button", { name: `打开案件 周砚秋诉贺临川民间借贷，${computer}` })
    await phone.getByText(/· 电脑2 在线$/).waitFor()
    await ofCase("电脑1").waitFor()
    await ofCase("电脑2").waitFor()
    await openTab(phone, "工作台")
    await phone.getByText(/^电脑1 离线/).waitFor()
    await phone.getByRole("button", { name: /^全部 \d+ 件$/ }).click()
    for (const computer of ["电脑1", "电脑2"]) {
      await phone.getByRole("checkbox", { name: `标记完成：举证期限届满，${computer}` }).waitFor()
    }

    // Paired again, the computer is the last in the phone's list. It is still called "电脑1".
    await setAwake(office, true)
    await pairAnother(phone, sandbox, { ...office, label: "张律师的电脑" })
    await untilKept(phone)
    await phone.goto(sandbox.app)
    await openTab(phone, "案件")
    await phone.getByText(/ 在线$/).waitFor()
    await setAwake(office, false)
    await phone.getByText(/· 电脑2 在线$/).waitFor()

    // Search and archive lack the conversations of the computer that sleeps, and say so.
    await openConversations(phone)
    await enter(phone, "搜索会话", "利息")
    await phone
      .getByRole("button", { name: /^利息能主张到哪里/ })
      .first()
      .waitFor()
    await reads(phone, "没能搜索的电脑上可能还有，连上后再找。")
    await phone.goto(`${sandbox.app}/settings/archive`)
    await reads(phone, "电脑1 没有连上，那里的归档要连上后才能看到。")
  }
)

journeyIn("--computers", "4")(
  "a date that one computer may have made already is not made by the other as well",
  async ({ phone, sandbox }) => {
    const [office, , , travel] = sandbox.computers as [SandboxComputer, unknown, unknown, SandboxComputer]
    const { breakComputer, countFromNow, setAwake, toldLast } = consoleOf(sandbox)
    const CREATE = "veskora.workbench.createEvent"
    await setAwake(office, true)
    await signInAndPair(phone, sandbox)
    await pairAnother(phone, sandbox, travel)
    await openTab(phone, "工作台")
    const begin = async () => {
      await press(phone, "新建")
      await phone.getByRole("menuitem", { name: "加日程" }).click()
      await enter(phone, "日程标题", "与法官通电话")
    }
    await begin()

    // An event that one computer has refused is made by the other.
    await breakComputer(office, { call: CREATE, as: "refuse", message: "电脑正在更新", times: 1 })
    await press(phone, "加日程")
    await reads(phone, "电脑正在更新")
    await setAwake(office, false)
    // A moment later, the phone notices that the computer sleeps.
    await phone.waitForTimeout(3000)
    await press(phone, "加日程")
    await reads(phone, "日程加好了")
    await setAwake(office, true)
    await phone.getByText(/^办公室电脑 离线/).waitFor({ state: "detached" })

    // The office's computer makes the next one, and falls asleep before it has said so.
    await begin()
    const asked = await countFromNow(CREATE)
    await breakComputer(office, { call: CREATE, as: "drop-after", times: 1 })
    await press(phone, "加日程")
    await expect.poll(asked).toBe(1)
    await setAwake(office, false)
    await reads(phone, "电脑没有回答，可能已经办好了。过一会儿如果还没有办好，请再试一次。")
    const { commandId } = await toldLast(CREATE)
    await press(phone, "加日程")
    await reads(phone, "电脑暂未连接，请稍后再试")
    expect(await asked()).toBe(1)

    await setAwake(office, true)
    const isSent = async () => {
      if ((await asked()) === 1) await press(phone, "加日程")
      return asked()
    }
    await expect.poll(isSent).toBe(2)
    await reads(phone, "日程加好了")
    expect(await toldLast(CREATE)).toMatchObject({ commandId })
  }
)

journeyIn("--computers", "4")(
  "while a lawyer chooses a case, a computer that falls asleep moves no other client under her finger",
  async ({ phone, sandbox }) => {
    const [office, , , travel] = sandbox.computers as [SandboxComputer, unknown, unknown, SandboxComputer]
    const { setAwake } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    await pairAnother(phone, sandbox, travel)
    await openTab(phone, "工作台")
    await press(phone, "新建")
    await phone.getByRole("menuitem", { name: "加日程" }).click()
    await press(phone, "案子 不挂案子")
    const ofOffice = phone.getByRole("button", { name: /^周砚秋.*办公室/ })
    const ofTravel = phone.getByRole("button", { name: /^林知夏.*出差/ })
    await ofOffice.waitFor()
    await ofTravel.waitFor()
    const places = async () => [await ofOffice.boundingBox(), await ofTravel.boundingBox()]
    // The sheet slides in.
    await phone.waitForTimeout(1000)
    const before = await places()
    await setAwake(office, false)
    await phone.getByText(/^办公室电脑 · 离线/).waitFor()
    expect(await places()).toEqual(before)
    await setAwake(office, true)
  }
)

journeyIn("--computers", "4")(
  "a conversation goes into no other client's case because a computer falls asleep",
  async ({ phone, sandbox }) => {
    const [, , , travel] = sandbox.computers as [unknown, unknown, unknown, SandboxComputer]
    const { breakMailbox, letIn, setAwake } = consoleOf(sandbox)
    await signInAndPairOverRelay(phone, sandbox)
    await openComputers(phone)
    await press(phone, "添加电脑")
    await press(phone, "手动输入地址")
    await phone.getByRole("button", { name: /^连接.*出差的笔记本/ }).click()
    await reads(phone, "请在电脑上核对相同的安全码，再点允许")
    await letIn(travel, true)
    await expect.poll(() => phone.getByText("中继 · 已连接").count()).toBe(2)
    // The page on which the computer was added closes by itself a moment later.
    await phone.getByRole("button", { name: "添加电脑" }).waitFor()

    await phone.goto(`${sandbox.app}/quick`)
    await phone.getByRole("button", { name: "新对话" }).last().click()
    // No computer has the question yet.
    await breakMailbox({ call: "/v1/mailbox", as: "refuse", message: "稍后再试" })
    await enter(phone, "消息", "第577条怎么说")
    await press(phone, "发送")
    await phone.getByText(/继续履行、采取补救措施或者赔偿损失等违约责任/).waitFor()
    await press(phone, "会话设置")
    await press(phone, "加入案件")
    const ofTravel = phone.getByRole("button", { name: /^周砚秋.*出差/ })
    const ofOffice = phone.getByRole("button", { name: /^沈采薇/ })
    await ofTravel.waitFor()
    const before = await ofOffice.boundingBox()
    await setAwake(travel, false)
    await phone.getByText("出差的笔记本 · 离线").waitFor()
    expect(await ofOffice.boundingBox()).toEqual(before)
    await ofTravel.click()
    await reads(phone, "电脑暂未连接，请稍后再试")
    await breakMailbox()
    await setAwake(travel, true)
  }
)

journeyIn("--computers", "4")(
  "a conversation with which an old computer lets nothing be done leaves the others their menus",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await pairAnother(phone, sandbox, sandbox.computers[2]!)
    await phone.goto(`${sandbox.app}/conversations`)
    const hold = async (title: string) => {
      await enter(phone, "搜索会话", title)
      await phone.getByRole("button", { name: new RegExp(`^${title}`) }).click({ delay: 700 })
    }
    await hold("押金和装修损失")
    await hold("员工手册修订")
    await phone.getByRole("menuitem", { name: "置顶" }).waitFor()
  }
)

journeyIn("--computers", "4")(
  "two taps on the computer that gets a contract choose no other one",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await pairAnother(phone, sandbox, sandbox.computers[3]!)
    await openTab(phone, "工具")
    await phone.getByRole("button", { name: /^合同快审/ }).click()
    await phone.getByRole("button", { name: /^审一份合同/ }).click()
    const chosen = phone.getByRole("button", { name: /^交给 办公室电脑 审/ })
    await chosen.dblclick()
    await phone.getByRole("button", { name: "出差的笔记本", exact: true }).waitFor()
    await chosen.waitFor()
  }
)

journeyIn("--computers", "4")(
  "photographs and contracts for a case wait for its computer while that is being connected, and go to no other one",
  async ({ phone, sandbox }) => {
    const [office, , , travel] = sandbox.computers as [SandboxComputer, unknown, unknown, SandboxComputer]
    const { breakComputer } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox)
    await pairAnother(phone, sandbox, travel)
    const openCase = async () => {
      await openTab(phone, "案件")
      await phone.getByRole("button", { name: /^打开案件 溪午书店/ }).click()
      await phone.getByRole("button", { name: "拍材料" }).waitFor()
    }
    await openCase()
    await untilKept(phone)
    // She opens the app again, and the other computer is connected first.
    await breakComputer(office, { as: "slow", delayMs: 8000 })
    await phone.goto(sandbox.app)
    await openCase()
    while ((await phonesAt(sandbox, travel)) === 0) await phone.waitForTimeout(100)
    await phone.waitForTimeout(500)
    await press(phone, "新建")
    await phone.getByRole("menuitem", { name: "导微信文件" }).click()
    await phone.getByRole("button", { name: /^审一份合同/ }).click()
    await reads(phone, `交给 ${office.label} 审 · 正在连接`)
    await phone.keyboard.press("Escape")
    await phone.goBack()
    await press(phone, "拍材料")
    await press(phone, "添加素材")
    await reads(phone, `交给 ${office.label} 生成 · 正在连接`)
    const dialog = phone.waitForEvent("filechooser")
    await press(phone, "从相册选")
    await (await dialog).setFiles([photographOf("租约")])
    await breakComputer(office)
    await reads(phone, "预览和生成用同一套排版")
    await phone.getByRole("button", { name: /^溪午书店.*存进案件产出/ }).waitFor()
  }
)
