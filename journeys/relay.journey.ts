import type { SandboxReady } from "../sandbox/startSandbox.ts"
import { journeyBeforeCode } from "./camera.ts"
import { enter, goHome, openComputers, press, reads, signIn } from "./signingIn.ts"

/** The office's computer, as the console shows it. */
const office = async ({ console }: SandboxReady) =>
  (await (await fetch(`${console}/state`)).json()).computers[0]

const journeyWithCamera = journeyBeforeCode(async (sandbox) => (await office(sandbox)).relay.link.text)

journeyWithCamera(
  "a computer elsewhere answers over the relay, until another phone takes it",
  async ({ phone, sandbox }) => {
    await signIn(phone, sandbox)
    await openComputers(phone)
    await phone.getByRole("button", { name: "添加电脑" }).first().click()
    await phone.getByRole("textbox", { name: "主机" }).waitFor()
    await press(phone, "添加电脑")
    await reads(phone, "中继 · 已连接")

    await goHome(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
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
