import { journey } from "./journey.ts"
import { signIn } from "./signingIn.ts"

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
