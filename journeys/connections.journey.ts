import { expect } from "vitest"
import { journey, journeyOnBoth } from "./journey.ts"
import { signInAndPair, signInAndPairOverRelay } from "./pairing.ts"
import { enter, openMe, press, reads, signIn } from "./signingIn.ts"

journey("a computer that slept is back without a touch", async ({ phone, sandbox }) => {
  const [office] = sandbox.computers
  const tell = (what: string, body: object) =>
    fetch(`${sandbox.console}/computers/${office!.environmentId}/${what}`, {
      method: "POST",
      body: JSON.stringify(body)
    })

  await signIn(phone, sandbox)
  await phone.goto(`${sandbox.app}?connections`)
  await phone.getByLabel("配对链接").fill(office!.pairingLink!)
  await phone.getByRole("button", { name: "添加电脑" }).click()
  await phone.getByText(/^办公室电脑，版本 [\d.]+$/).waitFor()

  await tell("awake", { awake: false })
  await phone.getByText("连接中断了，正在重新连接…").waitFor()
  await phone.getByText(/^办公室电脑，版本 .+（等待新的回答）$/).waitFor()

  // The phone tries, and nobody answers.
  await phone.getByText("正在连接：取得许可").waitFor()
  await tell("label", { label: "会议室电脑" })
  await tell("awake", { awake: true })
  await phone.getByText(/^会议室电脑，版本 [\d.]+$/).waitFor()
})

journeyOnBoth(
  "whoever is told that a computer refuses the phone is led to where that is mended",
  async ({ phone, sandbox }) => {
    const home = sandbox.computers[1]!
    await signInAndPair(phone, sandbox, home)
    await phone.getByRole("button", { name: /^电梯停用能不能少交/ }).click()
    await phone.getByRole("textbox", { name: "消息" }).waitFor()
    for (const event of ["expire-tokens", "drop-sockets"]) {
      await fetch(`${sandbox.console}/computers/${home.environmentId}/${event}`, { method: "POST" })
    }
    const row = phone.getByText(/^直连 · 连接失败：这台手机的连接凭据已失效/)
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

journeyOnBoth(
  "a phone without a network claims nothing that only a computer knows",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await openMe(phone)
    await phone.getByRole("button", { name: /^对话同步/ }).waitFor()
    await phone.context().setOffline(true)
    await phone.getByRole("button", { name: /^办公室电脑，当前处于离线状态/ }).waitFor()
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
  }
)
