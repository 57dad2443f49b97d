import { mkdtempSync, rmSync, writeFileSync } from "node:fs"
import { tmpdir } from "node:os"
import * as path from "node:path"
import { chromium } from "playwright-core"
import { encode } from "uqr"
import { inject } from "vitest"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import { journey } from "./journey.ts"
import { pairByHand } from "./pairing.ts"
import { askForCode, consoleOf, enter, KNOWN_PHONE, press, reads } from "./signingIn.ts"

type SandboxComputer = SandboxReady["computers"][number]

/** What a camera sees that is held before a QR code: one picture in YUV, which Chromium repeats. */
const filmOf = (text: string) => {
  const [width, height] = [640, 480]
  const { data: rows, size } = encode(text, { border: 4 })
  const dot = Math.floor(height / size)
  const picture = Buffer.alloc(width * height * 1.5, 128).fill(235, 0, width * height)
  for (let line = 0; line < size * dot; line++) {
    for (const [x, isDark] of rows[Math.floor(line / dot)]!.entries()) {
      const start = line * width + x * dot
      if (isDark) picture.fill(16, start, start + dot)
    }
  }
  const header = `YUV4MPEG2 W${width} H${height} F10:1 Ip A1:1 C420jpeg\nFRAME\n`
  return Buffer.concat([Buffer.from(header), picture])
}

const journeyWithCamera = journey.extend("browser", { scope: "file" }, async ({ sandbox }, { onCleanup }) => {
  const folder = mkdtempSync(path.join(tmpdir(), "veskora-film-"))
  const film = path.join(folder, "code.y4m")
  writeFileSync(film, filmOf(sandbox.computers[0]!.pairingLink!))
  const browser = await chromium.launch({
    executablePath: inject("chromium"),
    args: [
      "--no-sandbox",
      "--use-fake-ui-for-media-stream",
      "--use-fake-device-for-media-stream",
      `--use-file-for-fake-video-capture=${film}`
    ]
  })
  onCleanup(async () => {
    await browser.close()
    rmSync(folder, { recursive: true })
  })
  return browser
})

journeyWithCamera("a computer is added by its QR code, renamed and replaced", async ({ phone, sandbox }) => {
  const [office, successor] = sandbox.computers as [SandboxComputer, SandboxComputer]
  const tell = ({ environmentId }: SandboxComputer, what: string, body: object) =>
    fetch(`${sandbox.console}/computers/${environmentId}/${what}`, {
      method: "POST",
      body: JSON.stringify(body)
    })
  await askForCode(phone, KNOWN_PHONE)
  await enter(phone, "验证码", await consoleOf(sandbox).smsCode(KNOWN_PHONE))
  await press(phone, "登录")
  await press(phone, "电脑")
  await phone.getByRole("button", { name: "添加电脑" }).first().click()
  // The code only fills the form: the user sees which computer it is.
  await phone.getByRole("textbox", { name: "主机" }).waitFor()
  await press(phone, "添加电脑")
  await reads(phone, "直连 · 已连接")

  const row = (name: string) => phone.getByRole("button", { name: new RegExp(name) })
  await row("办公室电脑").click()
  await enter(phone, "名称", "书房")
  // One digit too few: the address that works stays.
  await enter(phone, "URL", office.origin.slice(0, -1))
  await press(phone, "保存")
  await phone.getByText(/^这个地址上没有电脑回应/).waitFor()
  await press(phone, "知道了")
  await row("办公室电脑").getByText("直连 · 已连接").waitFor()
  // As the field's example has it, without a scheme.
  await enter(phone, "URL", new URL(office.origin).host)
  await press(phone, "保存")
  await row("书房").waitFor()
  await reads(phone, `${office.origin}/`)
  await reads(phone, "直连 · 已连接")

  // The user's name stays until the computer itself gets another.
  await phone.reload()
  await reads(phone, "直连 · 已连接")
  await row("书房").waitFor()
  await tell(office, "label", { label: "会议室电脑" })
  await row("会议室电脑").waitFor()

  // A new computer of that name: the old one, which sleeps, may go with its cases.
  await press(phone, "返回上一级")
  const oldConversation = phone.getByRole("button", { name: /^利息能主张到哪里/ })
  await oldConversation.waitFor()
  await tell(office, "awake", { awake: false })
  await tell(successor, "label", { label: "会议室电脑" })
  await press(phone, "电脑")
  await phone.getByRole("button", { name: "添加电脑" }).first().click()
  await pairByHand(phone, successor.pairingLink!)
  await press(phone, "返回上一级")
  await phone.getByText("发现一台同名的旧电脑").waitFor()
  await phone.getByText("未连接 · 会议室电脑").first().waitFor()
  await press(phone, "移除")
  await oldConversation.waitFor({ state: "detached" })
  await phone.getByRole("button", { name: /^电梯停用能不能少交/ }).waitFor()

  await press(phone, "电脑")
  await row("会议室电脑").click()
  await press(phone, "移除电脑")
  await phone.getByRole("alertdialog").getByRole("button", { name: "移除" }).click()
  await phone.getByText("尚未连接电脑。").waitFor()
})
