import { expect } from "vitest"
import { journeyBeforeCode } from "./kit/camera.ts"
import { journeyOnBoth } from "./kit/journey.ts"
import {
  answerAtComputer,
  office,
  openConversations,
  pairAnother,
  signInAndPairOverRelay
} from "./kit/pairing.ts"
import { goHome, openComputers, openMe, openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { signIn, signInAlone } from "./kit/signingIn.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"

const journeyWithCamera = journeyBeforeCode(async (sandbox) => (await office(sandbox)).relay.link.text)

journeyWithCamera(
  "a computer elsewhere answers over the relay, until another phone takes it",
  async ({ phone, sandbox }) => {
    await signInAlone(phone, sandbox)
    await openComputers(phone)
    await phone.getByRole("textbox", { name: "主机" }).waitFor()
    await press(phone, "添加电脑")
    await phone.getByRole("button", { name: /^办公室电脑/ }).click()
    await reads(phone, "中继 · 已连接")

    await goHome(phone)
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await phone.getByRole("button", { name: "借条扫描件.png" }).waitFor()
    await phone.getByText("正在加载图片…").waitFor({ state: "detached" })
    await enter(phone, "消息", "请逐页核对")
    await press(phone, "发送")
    await decide(phone, "停止助手")
    await press(phone, "返回上一级")

    await openComputers(phone)
    await consoleOf(sandbox).letGo(sandbox.computers[0]!, "mobile_replaced")
    await reads(phone, "中继 · 这台电脑正在被另一部手机使用")
    await phone.getByRole("button", { name: /办公室电脑/ }).click()
    await phone.getByRole("button", { name: "切换到这部手机" }).first().click()
    await reads(phone, "中继 · 已连接")

    // Only the computers that are not connected yet are offered.
    await phone.getByRole("button", { name: "添加电脑" }).first().click()
    await phone.getByRole("button", { name: "连接：家里的旧电脑" }).waitFor()
    expect(await phone.getByRole("button", { name: /^连接：/ }).count()).toBe(1)
  }
)

const journeyWithoutRelay = journeyBeforeCode(async (sandbox) => {
  const [computer] = sandbox.computers
  await consoleOf(sandbox).switchOn(computer!, "no-relay-credential")
  await consoleOf(sandbox).newPairingLink(computer!)
  return (await office(sandbox)).relay.link.text
})

journeyWithoutRelay(
  "a computer that has no relay yet gets it without a touch",
  async ({ phone, sandbox }) => {
    const [computer] = sandbox.computers
    const { switchOn } = consoleOf(sandbox)
    await signInAlone(phone, sandbox)
    await openComputers(phone)
    await phone.getByRole("textbox", { name: "主机" }).waitFor()
    await press(phone, "添加电脑")
    await phone.getByText(/^电脑上的梧岚还没有登录/).waitFor()
    await press(phone, "知道了")
    await openTab(phone, "会话")
    await enter(phone, "消息", "诉讼时效是几年")
    await openComputers(phone)
    await phone.getByRole("button", { name: /办公室电脑/ }).click()
    await reads(phone, "直连 · 未加密 · 已连接")
    await switchOn(computer!)
    await reads(phone, "中继 · 已连接")
    // From now on, the computer gets all that is asked on the phone. A question that was begun for it is still in its field.
    await openTab(phone, "会话")
    await phone.getByRole("button", { name: "电脑：办公室电脑" }).waitFor()
    await phone.getByRole("textbox", { name: "消息" }).getByText("诉讼时效是几年").waitFor()

    // A computer that is paired by its address alone is not reached over the relay. The lawyer hears of that while she is still
    // beside it.
    await pairAnother(phone, sandbox, computer!)
    await reads(phone, "现在只能在同一网络里连上")
    await press(phone, "知道了")
    await reads(phone, "直连 · 未加密 · 已连接")
  }
)

const journeyBeforeRelayCode = journeyBeforeCode(async (sandbox) => (await office(sandbox)).relay.code.text)

journeyBeforeRelayCode(
  "a computer lets the phone in from anywhere, by its code or by the account",
  async ({ phone, sandbox }) => {
    await signIn(phone, sandbox)
    await press(phone, "扫描二维码")
    await phone.getByText("请在电脑上核对相同的安全码，再点允许").waitFor()
    // Whoever leaves in time is not let in.
    await press(phone, "取消")
    await expect.poll(async () => (await office(sandbox)).relay.request).toBeNull()

    // The list may still show the computer as busy with the cancelled request. It is renewed by itself every few seconds.
    await press(phone, "连接这台电脑：办公室电脑")
    await answerAtComputer(phone, sandbox, false)
    await reads(phone, "电脑上拒绝了这次连接。")
    await press(phone, "重试连接")
    await answerAtComputer(phone, sandbox, true)
    await reads(phone, "已连上 办公室电脑")
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
  }
)

journeyOnBoth(
  "a phone without a network claims nothing that only a computer knows",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await openMe(phone)
    await phone.getByRole("button", { name: /^对话同步/ }).waitFor()
    await phone.context().setOffline(true)
    await phone.getByRole("button", { name: /^办公室电脑，等待网络/ }).waitFor()
    await phone.getByRole("button", { name: /^对话同步/ }).click()
    await reads(phone, "当前处于离线状态，联网后自动同步")
    await press(phone, "知道了")
    await phone.getByRole("button", { name: /^已归档会话/ }).click()
    // In a browser, not even the screen is there yet.
    await phone.getByText(/^当前处于离线状态，连上网络后再试$|^这个页面第一次打开需要网络/).waitFor()
    expect(await phone.getByText("还没有已归档会话").count()).toBe(0)
    await phone.context().setOffline(false)
    await phone
      .getByRole("button", { name: /^取消归档：/ })
      .first()
      .waitFor()

    // The computer falls asleep before the last conversation is taken back. There is nothing left to wait for.
    await consoleOf(sandbox).setAwake(sandbox.computers[0]!, false)
    await phone
      .getByRole("button", { name: /^取消归档：/ })
      .first()
      .click()
    await reads(phone, "还没有已归档会话")

    // The phone does not wait in silence for archived conversations of which it has never heard.
    await phone.goto(`${sandbox.app}/settings/archive`)
    await reads(phone, "电脑暂未连接，请稍后再试")
  }
)
