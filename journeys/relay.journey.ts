import type { Page } from "playwright-core"
import { expect } from "vitest"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import { journeyBeforeCode } from "./camera.ts"
import { enter, goHome, openComputers, press, reads, signIn, signInAlone } from "./signingIn.ts"

/** The office's computer, as the console shows it. */
const office = async ({ console }: SandboxReady) =>
  (await (await fetch(`${console}/state`)).json()).computers[0]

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
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    const scan = phone.getByRole("button", { name: "借条扫描件.png" }).locator("img")
    await expect.poll(() => scan.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
    await enter(phone, "消息", "请详细分析")
    await press(phone, "发送")
    await press(phone, "停止助手")
    await press(phone, "返回上一级")

    await openComputers(phone)
    const { environmentId } = await office(sandbox)
    await fetch(`${sandbox.console}/computers/${environmentId}/relay/end`, {
      method: "POST",
      body: JSON.stringify({ notice: "mobile_replaced" })
    })
    await reads(phone, "中继 · 这台电脑正在被另一部手机使用")
    await phone.getByRole("button", { name: /办公室电脑/ }).click()
    await phone.getByRole("button", { name: "切换到这部手机" }).first().click()
    await reads(phone, "中继 · 已连接")
  }
)

const journeyBeforeRelayCode = journeyBeforeCode(async (sandbox) => (await office(sandbox)).relay.code.text)

/** Answers as the user does at the computer, once it shows the same digits as the phone. */
const answerAtComputer = async (phone: Page, sandbox: SandboxReady, allow: boolean) => {
  await phone.getByText("请在电脑上核对相同的安全码，再点允许").waitFor()
  const { environmentId, relay } = await office(sandbox)
  await reads(phone, `${relay.request.digits.slice(0, 3)} · ${relay.request.digits.slice(3)}`)
  await fetch(`${sandbox.console}/computers/${environmentId}/relay/request`, {
    method: "POST",
    body: JSON.stringify({ allow })
  })
}

journeyBeforeRelayCode(
  "a computer lets the phone in from anywhere, by its code or by the account",
  async ({ phone, sandbox }) => {
    await signIn(phone, sandbox)
    await press(phone, "扫描二维码")
    await phone.getByText("请在电脑上核对相同的安全码，再点允许").waitFor()
    // Whoever leaves in time is not let in.
    await press(phone, "取消")
    await expect.poll(async () => (await office(sandbox)).relay.request).toBeNull()

    await press(phone, "刷新电脑状态")
    await press(phone, "连接这台电脑：办公室电脑")
    await answerAtComputer(phone, sandbox, false)
    await reads(phone, "电脑上拒绝了这次连接。")
    await press(phone, "重试连接")
    await answerAtComputer(phone, sandbox, true)
    await reads(phone, "已连上 办公室电脑")
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
  }
)
