import type { Page } from "playwright-core"
import { expect } from "vitest"
import type { Found } from "./kit/anyPhone.ts"
import { journey, journeyOnBoth, journeyWithRealLists } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

/** Windows as small as they get: two phones with the keyboard open, a phone on its side, and a narrow one. */
const SIZES = [
  [320, 318],
  [360, 370],
  [740, 360],
  [344, 882]
] as const

const TEN_LINES = Array.from({ length: 10 }, (_, index) => `第 ${index + 1} 点，请逐一核对`).join("\n")

const attach = async (phone: Page) => {
  await press(phone, "添加附件")
  const choosing = phone.waitForEvent("filechooser")
  await press(phone, "文件")
  const file = { name: "传票.txt", mimeType: "text/plain", buffer: Buffer.from("十二月二十九日开庭") }
  await (await choosing).setFiles([file])
  await phone
    .getByRole("button", { name: /^移除 传票/ })
    .last()
    .waitFor()
}

/** Whether all of the element lies inside the window, and nothing covers its middle. */
const isInReach = (phone: Page, name: string | RegExp, role: "button" | "heading" | "textbox" = "button") =>
  phone
    .getByRole(role, { name })
    .filter({ visible: true })
    .last()
    .evaluate((view) => {
      const { bottom, left, right, top } = view.getBoundingClientRect()
      const touched = document.elementFromPoint((left + right) / 2, (top + bottom) / 2)
      const isInside = left >= 0 && top >= 0 && right <= innerWidth && bottom <= innerHeight
      return isInside && view.contains(touched)
    })

const staysInReach = async (phone: Page, ...names: ReadonlyArray<string | RegExp>) => {
  for (const [width, height] of SIZES) {
    await phone.setViewportSize({ width, height })
    for (const name of names) {
      await expect.poll(() => isInReach(phone, name), { message: `${name} at ${width}x${height}` }).toBe(true)
    }
  }
  await phone.setViewportSize({ width: 390, height: 844 })
}

journey("whatever is written, it can be sent from any window", async ({ phone, sandbox }) => {
  await phone.goto(`${sandbox.app}/?gallery`)
  await phone.getByRole("radio", { name: "22", exact: true }).click()
  await reads(phone, "已保存")
  await phone.goto(sandbox.app)
  await signInAndPair(phone, sandbox)

  // The field of a conversation.
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await enter(phone, "消息", TEN_LINES)
  await attach(phone)
  await staysInReach(phone, "发送")
  await phone.goBack()

  // The field of a new question with a case and a scene.
  await press(phone, "新会话")
  await press(phone, "选择案件")
  await phone
    .getByRole("button", { name: /^许青棠/ })
    .last()
    .click()
  await press(phone, "进入起草文书场景")
  await phone.getByRole("button", { name: /^填入买卖合同纠纷/ }).click()
  await attach(phone)
  await enter(phone, "消息", TEN_LINES)
  await staysInReach(phone, "发送", "案件：许青棠交通事故损害赔偿")
  const name = phone.getByText("许青棠交通事故损害赔偿", { exact: true }).last()
  await phone.setViewportSize({ width: 320, height: 318 })
  expect(await name.evaluate((text) => text.scrollWidth - text.clientWidth)).toBeLessThanOrEqual(0)
  await press(phone, "发送")
  await phone.getByText(/^附件我看过了（传票\.txt）/).waitFor()
})

/** Shrinks the visible part of the page, as a touch keyboard of this height does. */
const openKeyboard = (phone: Page, height: number) =>
  phone.evaluate((covered) => {
    Object.defineProperty(visualViewport, "height", { value: innerHeight - covered, configurable: true })
    visualViewport!.dispatchEvent(new Event("resize"))
  }, height)

journey(
  "what is written on a phone on its side can be read above the keyboard",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    /** Whether nothing covers the first letters, neither the buttons nor the keyboard. */
    const isReadable = () =>
      phone.getByRole("textbox", { name: "消息" }).evaluate((text) => {
        const { bottom, left, top } = text.getBoundingClientRect()
        const isSeen = (y: number) =>
          y < visualViewport!.height && text.contains(document.elementFromPoint(left + 20, y))
        return isSeen(top + 5) && isSeen(bottom - 5)
      })
    const isReadableOnItsSide = async () => {
      await attach(phone)
      await enter(phone, "消息", "再核对一遍利息")
      for (const [width, height] of [
        [844, 390],
        [740, 360]
      ] as const) {
        await phone.setViewportSize({ width, height })
        await openKeyboard(phone, 200)
        await expect.poll(isReadable, { message: `${width}x${height}` }).toBe(true)
      }
    }
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await isReadableOnItsSide()

    await phone.goto(sandbox.app)
    await openTab(phone, "案件")
    await press(phone, "打开案件 许青棠交通事故损害赔偿")
    await press(phone, "问本案")
    await isReadableOnItsSide()
    expect(await isInReach(phone, "案件：许青棠交通事故损害赔偿")).toBe(true)
    expect(await isInReach(phone, "发送")).toBe(true)

    await phone.goto(sandbox.app)
    await phone.getByRole("button", { name: /^律助/ }).click()
    const field = phone.getByRole("textbox", { name: "跟律师助理说…" })
    await field.fill("\n".repeat(4))
    await openKeyboard(phone, 200)
    /** The steward's header floats over its conversation. */
    const isBelowHeader = () =>
      field.evaluate((text) => {
        const header = [...document.querySelectorAll("[role=tab]")].find((tab) => tab.textContent === "对话")
        return text.getBoundingClientRect().top >= (header?.getBoundingClientRect().bottom ?? 0)
      })
    await expect.poll(isBelowHeader).toBe(true)
  }
)

journeyWithRealLists(
  "what the agent asks can be read while it is answered on a phone on its side",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await enter(phone, "消息", "写一封律师函")
    await press(phone, "发送")
    await phone.getByRole("radio", { name: "严正" }).waitFor()
    phone.screen.keyboard.putAway()
    phone.changeDisplay({ width: 800, height: 360 })
    await enter(phone, "自己回答", "客气一点")
    const bottomOf = async (part: Found) => {
      const { height, y } = (await part.boundingBox())!
      return y + height
    }
    const keyboardTop = 140
    await expect.poll(() => bottomOf(phone.getByText("律师函用什么语气？"))).toBeLessThan(keyboardTop)
    await expect
      .poll(() => bottomOf(phone.getByRole("textbox", { name: "自己回答" })))
      .toBeLessThan(keyboardTop)
  }
)

journey(
  "a small phone hides neither what can be answered nor what is to be approved",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await phone.setViewportSize({ width: 320, height: 568 })
    await enter(phone, "消息", "写一封律师函")
    await press(phone, "发送")
    await decide(phone, phone.getByRole("radio", { name: "严正" }))
    await decide(phone, "下一题")
    await phone.getByRole("checkbox", { name: "承担律师费" }).waitFor()
    expect(await isInReach(phone, "自己回答", "textbox")).toBe(true)
    await decide(phone, "不回答并关闭")

    await enter(phone, "消息", "建一个日程")
    await press(phone, "发送")
    const approve = phone.getByRole("button", { name: "批准", exact: true })
    await approve.waitFor()
    await openKeyboard(phone, 250)
    await phone.context().setOffline(true)
    // A request that there is no room to read cannot be approved.
    await phone.getByRole("button", { name: "需要你批准：允许梧岚创建日程吗？" }).waitFor()
    expect(await approve.isVisible()).toBe(false)
    await phone.waitForTimeout(1000)
    expect(await isInReach(phone, "利息能主张到哪里", "heading")).toBe(true)
    await openKeyboard(phone, 0)
    await phone.context().setOffline(false)
    await decide(phone, approve)

    // Two helpers of the agent ask at once. A small phone has room for only one of them.
    await reads(phone, "日程已经建好，提前一天会提醒您。")
    await enter(phone, "消息", "两件事")
    await press(phone, "发送")
    const tone = phone.getByRole("radio", { name: "严正" })
    await tone.waitFor()
    expect(await approve.isVisible()).toBe(false)
    await phone.setViewportSize({ width: 390, height: 844 })
    await openKeyboard(phone, 0)
    await approve.waitFor()
    await phone.setViewportSize({ width: 320, height: 568 })
    await openKeyboard(phone, 0)
    await press(phone, "需要你批准：执行操作")
    await approve.waitFor()
    const isReadToItsEnd = await phone.getByText(/最后删除「原件扫描」里的全部文件$/).evaluate((text) => {
      const { bottom, left } = text.getBoundingClientRect()
      return text.contains(document.elementFromPoint(left + 4, bottom - 4))
    })
    expect(isReadToItsEnd).toBe(true)
    await decide(phone, approve)
    await approve.waitFor({ state: "detached" })
    await press(phone, "展开用户输入，共 3 个问题")
    await tone.waitFor()
    await decide(phone, "不回答并关闭")

    // The end of a request may lie below the edge, and say that it deletes something.
    await reads(phone, "两件事都办好了。")
    await enter(phone, "消息", "看所有审批")
    await press(phone, "发送")
    await decide(phone, "拒绝")
    await phone.setViewportSize({ width: 320, height: 500 })
    await phone.getByText(/并删除$/).waitFor()
    await reads(phone, "内容较长，请滑动看完")
    await phone.setViewportSize({ width: 390, height: 844 })
    await phone.getByText("内容较长，请滑动看完").waitFor({ state: "detached" })
  }
)

journeyOnBoth(
  "a task for a computer that sleeps is seen as it waits, and becomes a conversation when that wakes",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { setAwake } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    // The phone also has to know that the computer takes photographs.
    await untilKept(phone)
    await setAwake(office, false)
    await phone.getByText(/显示的是/).waitFor()
    await phone.goto(sandbox.app)
    await phone.getByRole("tab", { name: "会话" }).click()
    await press(phone, "进入起草文书场景")
    await phone.getByRole("button", { name: "退出起草文书" }).waitFor()
    await phone.getByRole("tab", { name: "案件" }).click()
    await press(phone, "打开案件 许青棠交通事故损害赔偿")
    await press(phone, "问本案")
    await phone.getByRole("button", { name: /^案件：许青棠/ }).waitFor()
    // The scene was chosen for the question in the tab, not for this one about a case.
    expect(await phone.getByRole("button", { name: "退出起草文书" }).isVisible()).toBe(false)
    await enter(phone, "消息", "误工费怎么算")
    await press(phone, "排队")
    await phone.getByText("电脑离线，连上后自动发出").first().waitFor()
    await press(phone, "返回上一级")

    // The waiting question is listed among the conversations of its case.
    await phone.getByRole("tab", { name: /^会话/ }).first().click()
    await phone.getByRole("button", { name: "误工费怎么算", exact: true }).waitFor()
    await press(phone, "就这个案子新问一句")
    await enter(phone, "消息", "营养费怎么算")
    await press(phone, "排队")
    const away = phone.getByText("电脑离线，连上后自动发出").first()
    await away.waitFor()
    // She looks for a photograph while the computer wakes, and then chooses none.
    await press(phone, "添加附件")
    const library = phone.waitForEvent("filechooser")
    await press(phone, "照片")
    const choosing = await library
    await setAwake(office, true)
    await away.waitFor({ state: "detached" })
    await choosing.setFiles([])
    await phone.getByText(/^关于「许青棠/).waitFor()
    await press(phone, "返回上一级")
    for (const question of ["误工费怎么算", "营养费怎么算"]) {
      await phone.getByRole("button", { name: new RegExp(`^${question}，`) }).waitFor()
      expect(await phone.getByRole("button", { name: question, exact: true }).count()).toBe(0)
    }
  }
)
