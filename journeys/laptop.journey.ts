import type { Page } from "playwright-core"
import { expect } from "vitest"
import { Devices } from "./kit/devices.ts"
import { journey } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { press, reads } from "./kit/touch.ts"

const onLaptop = journey.extend("devices", { scope: "file" }, ({}, { onCleanup }) => {
  const devices = new Devices({ isLaptop: true })
  onCleanup(() => devices.end())
  return devices
})

/**
 * Types letters with a Pinyin input method, and takes them as they are with Enter. The browser reports that key to the page
 * too.
 */
const composeAndTakeLetters = async (page: Page, letters: string) => {
  const keys = await page.context().newCDPSession(page)
  const enter = { key: "Enter", code: "Enter" }
  await keys.send("Input.imeSetComposition", {
    text: letters,
    selectionStart: 0,
    selectionEnd: letters.length
  })
  await keys.send("Input.dispatchKeyEvent", { type: "rawKeyDown", windowsVirtualKeyCode: 229, ...enter })
  await keys.send("Input.insertText", { text: letters })
  await keys.send("Input.dispatchKeyEvent", { type: "keyUp", windowsVirtualKeyCode: 13, ...enter })
  await keys.detach()
}

onLaptop(
  "Enter sends from every message field, but not while a word is composed",
  async ({ sandbox, tablet }) => {
    const { keyboard } = tablet
    await signInAndPair(tablet, sandbox)
    const field = tablet.getByRole("textbox", { name: "消息" }).last()
    const said = (text: string) =>
      tablet.getByRole("article", { name: "我" }).getByText(text, { exact: true })

    // In Safari, the Escape that takes letters back is reported once they are gone.
    const search = tablet.getByRole("textbox", { name: "搜索会话" })
    await search.fill("利息")
    const keys = await tablet.context().newCDPSession(tablet)
    const escape = { key: "Escape", code: "Escape", windowsVirtualKeyCode: 229 }
    await keys.send("Input.dispatchKeyEvent", { type: "rawKeyDown", ...escape })
    await keys.send("Input.dispatchKeyEvent", { type: "keyUp", ...escape })
    await tablet.waitForTimeout(100)
    expect(await search.inputValue()).toBe("利息")
    await search.fill("")

    // A task in a case, and then its conversation.
    await press(tablet, "选择案件")
    await tablet
      .getByRole("button", { name: /^周砚秋/ })
      .last()
      .click()
    await press(tablet, "不关联案件")
    await field.click()
    await composeAndTakeLetters(tablet, "yuedu")
    await expect.poll(() => field.innerText()).toBe("yuedu")
    await keyboard.press("Shift+Enter")
    await keyboard.type("第二行")
    expect(await tablet.getByRole("button", { name: "发送" }).getAttribute("title")).toMatch(/^Enter 发送/)
    await keyboard.press("Enter")
    await said("yuedu\n第二行").waitFor()

    await tablet.goto(`${sandbox.app}/steward`)
    const toSteward = tablet.getByRole("textbox", { name: "跟律师助理说…" })
    await toSteward.click()
    await composeAndTakeLetters(tablet, "kaiting")
    await expect.poll(() => toSteward.innerText()).toBe("kaiting")
    await keyboard.press("Enter")
    await expect.poll(() => toSteward.innerText()).not.toContain("kaiting")
    await reads(tablet, "kaiting")
  }
)

onLaptop(
  "part of a paragraph says the same where it is pasted, and is found there by its number",
  async ({ sandbox, tablet }) => {
    await tablet.context().grantPermissions(["clipboard-read", "clipboard-write"])
    const copied = async () => {
      await tablet.keyboard.press("Control+c")
      return tablet.evaluate(async () => {
        const [item] = await navigator.clipboard.read()
        return Promise.all(item!.types.map(async (type) => (await item!.getType(type)).text()))
      })
    }
    await signInAndPair(tablet, sandbox)
    await tablet.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    const paragraphs = [
      "乙方~~不~~承担[利息](https://www.court.gov.cn/lixi)",
      "~~本条~~ ~~作废~~",
      String.raw`\~\~备注\~\~与~~旧~~新款`,
      "```\n无\n```"
    ]
    await tablet.getByRole("textbox", { name: "消息" }).last().fill(paragraphs.join("\n\n"))
    await press(tablet, "发送")
    // Only builds with an icon service have the icon of the site there.
    await tablet
      .getByRole("link", { name: "利息" })
      .last()
      .evaluate((link) => link.prepend(new Image()))
    const copiedFrom = async (shown: string) => {
      await tablet.getByText(shown, { exact: true }).last().selectText()
      return copied()
    }
    expect(await copiedFrom("乙方不承担利息")).toEqual(["乙方承担利息", "乙方<s>不</s>承担利息"])
    expect(await copiedFrom("本条 作废")).toEqual(["本条 作废", "<s>本条</s> <s>作废</s>"])
    expect(await copiedFrom("作废")).toEqual(["作废", "<s>作废</s>"])
    expect(await copiedFrom("~~备注~~与旧新款")).toEqual(["~~备注~~与新款", "~~备注~~与<s>旧</s>新款"])
    // Three clicks select up to the next line that can be selected, which is in the code, below its label.
    await tablet.getByText("~~备注~~与旧新款").last().click({ clickCount: 3 })
    expect((await copied())[0]).toBe("~~备注~~与新款")

    await tablet.goto(`${sandbox.app}/cases`)
    await tablet
      .getByRole("button", { name: /栎岸餐饮/ })
      .first()
      .click()
    await tablet.getByText(/仲裁委员会 · /).selectText()
    expect(await copied()).toEqual([expect.stringMatching(/云青劳人仲案〔\d{4}〕318号/)])
  }
)
