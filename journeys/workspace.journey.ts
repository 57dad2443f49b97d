import { expect } from "vitest"
import { journey } from "./kit/journey.ts"
import { decide } from "./kit/touch.ts"

journey(
  "the keyboard finds its way through a drawer, side by side panes and a dialog",
  async ({ sandbox, tablet }) => {
    const button = (name: string) => tablet.getByRole("button", { name, exact: true })
    const isFocused = (name: string) =>
      expect.poll(() => button(name).evaluate((element) => element === document.activeElement)).toBe(true)
    const press = (key: string) => tablet.keyboard.press(key)

    await tablet.goto(`${sandbox.app}?gallery`)
    await tablet.getByRole("radio", { name: "工作区", exact: true }).click()

    // A field keeps most keys to itself, but not the one that leads out.
    await button("输入一行文字").click()
    await tablet.getByRole("textbox", { name: "证据名称" }).fill("银行流水")
    await press("Escape")
    await isFocused("输入一行文字")
    await decide(tablet, "输入一行文字")
    await tablet.getByRole("textbox", { name: "证据名称" }).fill("银行流水")
    await press("Enter")
    await tablet.getByText("银行流水", { exact: true }).waitFor()

    await button("侧栏").click()
    await button("打开侧栏").click()
    await isFocused("对话")
    await press("Escape")
    await isFocused("打开侧栏")
    await press("Escape")

    await button("并排的面板").click()
    await button("起草答辩状").click()
    await button("案卷文件").click()
    await tablet.getByText("劳动合同.pdf").waitFor()
    // There is no room for the files beside the list, until the window is wider.
    const coveredList = tablet.locator("[inert]").getByRole("button", { name: "起草答辩状" })
    await expect.poll(() => coveredList.count()).toBe(1)
    await tablet.setViewportSize({ width: 1280, height: 820 })
    await expect.poll(() => coveredList.count()).toBe(0)
    const divider = tablet.getByRole("slider", { name: "调整详情面板大小" })
    await divider.focus()
    await press("ArrowLeft")
    await expect.poll(() => divider.getAttribute("aria-valuenow")).toBe("284")
  }
)
