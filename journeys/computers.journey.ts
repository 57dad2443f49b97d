import { expect } from "vitest"
import { journeyBeforeCode } from "./kit/camera.ts"
import { journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, pairAnother, pairByHand, phonesAt, signInAndPair } from "./kit/pairing.ts"
import { goHome, openCalculators, openComputers, openTab } from "./kit/places.ts"
import { consoleOf, type SandboxComputer } from "./kit/sandboxConsole.ts"
import { signInAlone } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"

journeyBeforeCode(async () => "veskora://pair?v=2")(
  "back from the scanner leads to the form, and a code that another camera has read to the scanner",
  async ({ phone, sandbox }) => {
    await signInAlone(phone, sandbox)
    await phone.goto(`${sandbox.app}/connections/new`)
    await enter(phone, "主机", "192.168.1.8")
    await press(phone, "扫描二维码")
    await press(phone, "知道了")
    const host = phone.getByRole("textbox", { name: "主机" })
    while (!(await host.isVisible())) {
      await phone.keyboard.press("Escape")
      // A window that closes takes a moment, and a second key would lead further back.
      await phone.waitForTimeout(300)
    }
    expect(await host.inputValue()).toBe("192.168.1.8")

    await phone.goto(`${sandbox.app}/pair?v=2&did=D7`)
    await phone.getByRole("heading", { name: "扫描二维码" }).waitFor()
  }
)

const journeyWithCamera = journeyBeforeCode(async ({ computers }) => computers[0]!.pairingLink!)

journeyWithCamera("a computer is added by its QR code, renamed and replaced", async ({ phone, sandbox }) => {
  const [office, successor] = sandbox.computers as [SandboxComputer, SandboxComputer]
  const { newPairingLink, rename, setAwake } = consoleOf(sandbox)
  await signInAlone(phone, sandbox)
  await openComputers(phone)
  // The code only fills the form: the user sees which computer it is.
  await phone.getByRole("textbox", { name: "主机" }).waitFor()
  // The code serves once, however often she taps.
  await phone.getByRole("button", { name: "添加电脑" }).last().dblclick()
  await phone.getByRole("button", { name: /^办公室电脑/ }).click()
  await reads(phone, "直连 · 未加密 · 已连接")

  const row = (name: string) => phone.getByRole("button", { name: new RegExp(name) })
  await row("办公室电脑").click()
  await enter(phone, "名称", "书房")
  // One digit too few: the address that works stays.
  await enter(phone, "URL", office.origin.slice(0, -1))
  await press(phone, "保存")
  await phone.getByText(/^新地址连不上电脑/).waitFor()
  await press(phone, "知道了")
  await row("办公室电脑").getByText("直连 · 未加密 · 已连接").waitFor()
  // The address is entered without a scheme, as in the field's example.
  await enter(phone, "URL", new URL(office.origin).host)
  await press(phone, "保存")
  await row("书房").waitFor()
  await reads(phone, `${office.origin}/`)
  await reads(phone, "直连 · 未加密 · 已连接")

  // The user's name stays until the computer itself gets another.
  await phone.goto(sandbox.app)
  await openComputers(phone)
  await reads(phone, "直连 · 未加密 · 已连接")
  await row("书房").waitFor()
  await rename(office, "接待室电脑")
  await row("接待室电脑").waitFor()
  await phone.goto("about:blank")
  await rename(office, "会议室电脑")
  await phone.goto(sandbox.app)
  await openComputers(phone)
  await row("会议室电脑").waitFor()

  // A new computer has the same name. The old one, which sleeps, can be removed together with its cases.
  await goHome(phone)
  await openTab(phone, "工作台")
  await press(phone, "新建")
  await phone.getByRole("menuitem", { name: "加日程" }).click()
  await enter(phone, "日程标题", "与法官通电话")
  await press(phone, "加日程")
  await reads(phone, "日程加好了")
  const oldConversation = phone.getByRole("button", { name: /^利息能主张到哪里/ })
  await openConversations(phone)
  await oldConversation.waitFor()
  await setAwake(office, false)
  await oldConversation.click()
  await enter(phone, "消息", "开庭前再核对一遍")
  await press(phone, "排队")
  await enter(phone, "消息", "质证意见写到一半")
  await goHome(phone)
  await rename(successor, "会议室电脑")
  await openComputers(phone)
  await phone.getByRole("button", { name: "添加电脑" }).first().click()
  await pairByHand(phone, await newPairingLink(successor))
  await phone.getByText("手机上还有一台同名的电脑").waitFor()
  await phone.getByText(/“与法官通电话”、还没发出的消息、没写完的草稿、.*会一起删除/).waitFor()
  await press(phone, "移除")
  await goHome(phone)
  await openConversations(phone)
  await oldConversation.waitFor({ state: "detached" })
  await phone.getByRole("button", { name: /^电梯停用能不能少交/ }).waitFor()

  await openComputers(phone)
  await row("会议室电脑").click()
  await phone.getByRole("button", { name: "移除电脑" }).dblclick()
  await phone.getByRole("alertdialog").getByRole("button", { name: "移除" }).click()
  expect(await phone.getByRole("alertdialog").count()).toBe(0)
  await phone.getByText("尚未连接电脑。").waitFor()
})

journeyOnBoth(
  "a computer that is paired again keeps its name, and the next question its case",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers as [SandboxComputer]
    await signInAndPair(phone, sandbox, office)
    await openComputers(phone)
    await phone.getByRole("button", { name: /办公室电脑/ }).click()
    await enter(phone, "名称", "书房")
    await press(phone, "保存")
    await phone.getByRole("button", { name: /书房/ }).waitFor()
    await openTab(phone, "会话")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    const chosen = phone.getByRole("button", { name: /^案件：溪午书店/ })
    await chosen.waitFor()
    await enter(phone, "消息", "租金从哪天起算")

    await pairAnother(phone, sandbox, { ...office, label: "书房" })
    await reads(phone, "直连 · 未加密 · 已连接")
    expect(await phone.getByRole("button", { name: /办公室电脑/ }).count()).toBe(0)
    await openTab(phone, "会话")
    await chosen.waitFor()
    await expect.poll(() => phone.getByRole("textbox", { name: "消息" }).innerText()).toBe("租金从哪天起算")
  }
)

journeyOnBoth(
  "what the lawyer reads stays open when a computer that she has added in the settings answers late",
  async ({ phone, sandbox }) => {
    const home = sandbox.computers[1]!
    const { breakComputer, newPairingLink } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox)
    await openComputers(phone)
    await press(phone, "添加电脑")
    // On a device with a camera, the page that scans a code comes first.
    const byHand = phone.getByRole("button", { name: "手动输入地址" })
    await byHand
      .or(phone.getByRole("textbox", { name: "主机" }))
      .first()
      .waitFor()
    if (await byHand.isVisible()) await byHand.click()
    await breakComputer(home, { call: "/oauth/token", as: "slow", delayMs: 8000, times: 1 })
    await pairByHand(phone, await newPairingLink(home))
    const tabs = phone.getByRole("tab", { name: "工具" })
    while (!(await tabs.isVisible())) {
      await phone.goBack()
      await phone.waitForTimeout(400)
    }
    await openCalculators(phone)
    const calculators = phone.getByRole("heading", { name: "计算器" })
    await calculators.waitFor()
    while ((await phonesAt(sandbox, home)) === 0) await phone.waitForTimeout(100)
    await phone.waitForTimeout(1500)
    await calculators.waitFor({ timeout: 1000 })
  }
)

journeyOnAndroidAlone(
  "the form for another computer closes once the lawyer is back from where a link has led her meanwhile",
  async ({ phone, sandbox }) => {
    const home = sandbox.computers[1]!
    const { breakComputer, newPairingLink } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox)
    await openComputers(phone)
    await press(phone, "添加电脑")
    await press(phone, "手动输入地址")
    await breakComputer(home, { call: "/oauth/token", as: "slow", delayMs: 3000, times: 1 })
    await pairByHand(phone, await newPairingLink(home))
    phone.followLink("tools/calculator")
    await phone.getByRole("heading", { name: "计算器" }).waitFor()
    while ((await phonesAt(sandbox, home)) === 0) await phone.waitForTimeout(100)
    await phone.goBack()
    // The form has closed by itself: its code would be refused a second time.
    await phone.getByRole("heading", { name: "电脑", exact: true }).waitFor()
    await phone.getByText(/家里的旧电脑$/).waitFor()
  }
)
