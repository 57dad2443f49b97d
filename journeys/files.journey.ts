import type { Page } from "playwright-core"
import { expect } from "vitest"
import { journey } from "./journey.ts"
import { signInAndPair } from "./pairing.ts"
import { consoleOf, press, reads } from "./signingIn.ts"

const open = (phone: Page, name: string) => phone.getByRole("button", { name, exact: true }).last().click()

const scan = (phone: Page) => phone.getByRole("button", { name: "查看借条扫描件.png大图" })

const title = (phone: Page) => phone.getByRole("heading", { name: "民事起诉状" })

journey(
  "a pleading is read, searched, copied from, saved and asked about, and is there without its computer",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox, sandbox.computers[0]!.pairingLink!)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await press(phone, "会话设置")
    await press(phone, "案卷文件")
    await open(phone, "起诉状.md")
    await title(phone).waitFor()

    await phone.getByTestId("doc-bar-find").click()
    await phone.getByTestId("doc-find-input").fill("利息")
    await reads(phone, "1 / 2")
    await phone.keyboard.press("Enter")
    await reads(phone, "2 / 2")
    // The way back ends the search, and stays with the document.
    await phone.goBack({ timeout: 500 }).catch(() => null)
    await phone.context().grantPermissions(["clipboard-read", "clipboard-write"])
    await phone.getByTestId("doc-bar-pick").click()
    await phone.getByText("具状人：周砚秋").click()
    await reads(phone, "已复制这一段")
    expect(await phone.evaluate(() => navigator.clipboard.readText())).toBe("具状人：周砚秋")

    const download = phone.waitForEvent("download")
    await press(phone, "更多")
    await press(phone, "保存到手机")
    expect((await download).suggestedFilename()).toBe("起诉状.docx")

    await phone.goBack()
    const folder = phone.url()
    await open(phone, "证据")
    await open(phone, "借条扫描件.png")
    await scan(phone).waitFor()
    await phone.waitForTimeout(500)

    // The computer sleeps, and the app was closed in the meantime.
    for (const computer of sandbox.computers) await consoleOf(sandbox).setAwake(computer, false)
    await phone.reload()
    await scan(phone).waitFor({ timeout: 30_000 })
    await phone.goto(folder)
    await open(phone, "起诉状.md")
    await title(phone).waitFor()

    await phone.getByTestId("doc-bar-ask").click()
    await phone.getByText("关于《起诉状》，").waitFor()
  }
)
