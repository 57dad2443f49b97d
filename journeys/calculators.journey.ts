import type { Page } from "playwright-core"
import { expect } from "vitest"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import { composingOn } from "./kit/composing.ts"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import { openCalculators } from "./kit/places.ts"
import { signInAlone } from "./kit/signingIn.ts"
import { press, reads } from "./kit/touch.ts"

const signInToCalculators = async (page: Page, sandbox: SandboxReady) => {
  await signInAlone(page, sandbox)
  await openCalculators(page)
}

/** Presses a row that opens a choice. A screen reader says its name and what is chosen now. */
const change = (page: Page, row: string, chosen: string) => press(page, `${row} ${chosen}`)

journey("a court fee follows every keystroke, also without a network", async ({ phone, sandbox }) => {
  await signInToCalculators(phone, sandbox)
  await phone.getByRole("button", { name: "诉讼费" }).click()
  const amount = phone.getByRole("textbox", { name: "诉讼标的额" })
  await reads(phone, "填写后实时出结果")

  // Full-width digits stay with the input method until it is done with them.
  await amount.click()
  const { choose, spell } = await composingOn(phone)
  await spell("１２")
  expect(await amount.inputValue()).toBe("１２")
  await reads(phone, "¥50.00")
  await choose("１２００００")
  expect(await amount.inputValue()).toBe("120000")
  await reads(phone, "¥2,700.00")

  // Characters that belong to no number are dropped, and the cursor stays where it was.
  await phone.keyboard.press("Home")
  await phone.keyboard.type("¥3")
  expect(await amount.inputValue()).toBe("3120000")
  await reads(phone, "¥31,760.00")

  // Nothing here needs a network, not even the way to the next screen.
  await phone.waitForFunction(() =>
    performance.getEntriesByType("resource").some(({ name }) => name.includes("CalculatorResult"))
  )
  await phone.context().setOffline(true)
  await press(phone, "查看明细")
  await phone.getByRole("button", { name: "复制结果" }).waitFor()
})

journeyOnBoth("a result is copied with its basis, and begun anew", async ({ copied, phone, sandbox }) => {
  await signInAlone(phone, sandbox)
  await openCalculators(phone)
  await phone.getByRole("button", { name: "诉讼费" }).click()
  const amount = phone.getByRole("textbox", { name: "诉讼标的额" })
  await amount.fill("3120000")
  await reads(phone, "¥31,760.00")
  // A busy phone tells of both keys at once.
  await Promise.all([phone.keyboard.type("1"), phone.keyboard.press("Backspace")])
  await press(phone, "查看明细")
  await press(phone, "复制结果")
  await reads(phone, "已复制")
  const copy = await copied()
  expect(copy.split("\n").slice(0, 2)).toEqual(["【诉讼费】财产案件/标的额3120000", "结果：¥31,760.00"])
  expect(copy).toContain("参数版本：")

  await phone.goBack()
  expect(await amount.inputValue()).toBe("3120000")
  await press(phone, "清空重填")
  await reads(phone, "填写后实时出结果")
})

journey("an amount means the same typed, composed or pasted", async ({ phone, sandbox }) => {
  await signInToCalculators(phone, sandbox)
  await phone.getByRole("button", { name: "诉讼费" }).click()
  const amount = phone.getByRole("textbox", { name: "诉讼标的额" })
  const { choose, spell } = await composingOn(phone)
  await amount.click()

  // The input method makes the unit "万" out of the letters "wan", which mean nothing by themselves.
  await phone.keyboard.type("5")
  await spell("wan")
  await reads(phone, "¥50.00")
  await choose("万")
  await reads(phone, "¥1,050.00")
  await phone.keyboard.type("2000")
  expect(await amount.inputValue()).toBe("5万2000")
  await reads(phone, "¥1,100.00")

  await phone.keyboard.press("Control+A")
  await phone.keyboard.insertText("标的额5万2000元")
  await reads(phone, "¥1,100.00")

  // The form keeps the amount as it was typed, so that typing goes on from there.
  await phone.goBack()
  await phone.getByRole("button", { name: "诉讼费" }).click()
  await amount.click()
  await phone.keyboard.press("End")
  for (let key = 0; key < "000元".length; key += 1) await phone.keyboard.press("Backspace")
  expect(await amount.inputValue()).toBe("5万2")
  await reads(phone, "¥1,100.00")
  await phone.keyboard.type("万")
  await reads(phone, "金额格式不正确")
})

journey("a choice made in a hurry changes nothing else", async ({ phone, sandbox }) => {
  await signInToCalculators(phone, sandbox)
  await phone.getByRole("button", { name: "劳动争议赔偿" }).click()
  const notice = phone.getByRole("switch", { name: "未提前 30 天通知" })
  const { x, y } = (await notice.boundingBox())!
  await change(phone, "解除方式", "违法解除")
  // The second tap falls on the switch, which lay below the choice.
  await phone.mouse.dblclick(x, y)
  await phone.getByRole("button", { name: "清空重填" }).waitFor()
  expect(await notice.isChecked()).toBe(false)
})

journey(
  "a small phone shows the whole amount, and what is typed into, however it is held",
  async ({ phone, sandbox }) => {
    await signInToCalculators(phone, sandbox)
    await phone.getByRole("button", { name: "诉讼费" }).click()
    const amount = phone.getByRole("textbox", { name: "诉讼标的额" })
    await phone.setViewportSize({ width: 280, height: 600 })
    await amount.fill("123,456,789.50")
    expect(await amount.evaluate((field) => field.scrollWidth - field.clientWidth)).toBe(0)

    await phone.setViewportSize({ width: 600, height: 280 })
    const footOfPage = await phone.evaluate(() => {
      // The part of the page that an open touch keyboard leaves visible.
      Object.defineProperty(visualViewport, "height", { value: innerHeight - 140 })
      visualViewport!.dispatchEvent(new Event("resize"))
      return visualViewport!.height
    })
    const isSeen = () =>
      amount.evaluate((field, lowest) => {
        const { bottom, left, top } = field.getBoundingClientRect()
        return bottom <= lowest && document.elementFromPoint(left + 1, (top + bottom) / 2) === field
      }, footOfPage)
    await expect.poll(isSeen).toBe(true)

    await phone.goBack()
    await phone.getByRole("button", { name: "日期与期限" }).click()
    await change(phone, "基准日", "选择日期")
    const { height, y } = (await phone.getByRole("button", { name: "确定" }).boundingBox())!
    expect(y + height).toBeLessThan(280)
  }
)

journey("a deadline beyond the known holidays says so beside its date", async ({ sandbox, tablet }) => {
  await signInToCalculators(tablet, sandbox)
  await tablet.clock.setFixedTime("2027-11-30T10:00:00+08:00")
  await tablet.getByRole("button", { name: "日期与期限" }).click()
  await change(tablet, "基准日", "选择日期")
  await press(tablet, "下个月")
  await press(tablet, "2027年12月23日")
  await press(tablet, "确定")
  await reads(tablet, "2028-01-07")
  await reads(tablet, "该年份法定节假日表未内置，仅按周末顺延，请核对")

  await change(tablet, "期限类型", "判决上诉期")
  await press(tablet, "答辩期（含管辖权异议）")
  await change(tablet, "计算方式", "常用期限届满日")
  await press(tablet, "日期天数")
  await reads(tablet, "填完结束日期后出结果")
})
