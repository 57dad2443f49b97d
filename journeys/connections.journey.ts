import { journey, journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { signIn } from "./kit/signingIn.ts"
import { enter, press, reads } from "./kit/touch.ts"

journey("a computer that slept is back without a touch", async ({ phone, sandbox }) => {
  const office = sandbox.computers[0]!
  const { rename, setAwake } = consoleOf(sandbox)

  await signIn(phone, sandbox)
  await phone.goto(`${sandbox.app}?connections`)
  await phone.getByLabel("配对链接").fill(office.pairingLink!)
  await phone.getByRole("button", { name: "添加电脑" }).click()
  await phone.getByText(/^办公室电脑，版本 [\d.]+$/).waitFor()

  await setAwake(office, false)
  await phone.getByText("连接中断了，正在重新连接…").waitFor()
  await phone.getByText(/^办公室电脑，版本 .+（等待新的回答）$/).waitFor()

  // The phone tries, and nobody answers.
  await phone.getByText("正在连接：取得许可").waitFor()
  await rename(office, "会议室电脑")
  await setAwake(office, true)
  await phone.getByText(/^会议室电脑，版本 [\d.]+$/).waitFor()
})

journeyOnBoth(
  "whoever is told that a computer refuses the phone is led to where that is mended",
  async ({ phone, sandbox }) => {
    const home = sandbox.computers[1]!
    await signInAndPair(phone, sandbox, home)
    await phone.getByRole("button", { name: /^电梯停用能不能少交/ }).click()
    await phone.getByRole("textbox", { name: "消息" }).waitFor()
    for (const button of ["expire-tokens", "drop-sockets"]) await consoleOf(sandbox).pressAt(home, button)
    const row = phone.getByText(/^直连 · 未加密 · 连接失败：这台手机的连接凭据已失效/)
    await phone.getByRole("button", { name: /^无法连接到/ }).click()
    await row.waitFor()

    await press(phone, "返回上一级")
    await press(phone, "返回上一级")
    await phone.getByRole("button", { name: /^这台手机的连接凭据已失效/ }).click()
    await row.waitFor()
  }
)

journeyOnBoth(
  "a phone without a network keeps what is said, and goes on by itself",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await reads(phone, "借条写月息百分之一，能全部支持吗？")
    await phone.context().setOffline(true)
    await reads(phone, "当前处于离线状态")
    await enter(phone, "消息", "在法院门口想到的")
    await press(phone, "排队")
    await reads(phone, "待发送")
    await phone.context().setOffline(false)
    await reads(phone, "有具体要办的事，直接告诉我就可以。")
    await phone.getByText("待发送").waitFor({ state: "detached" })
  }
)
