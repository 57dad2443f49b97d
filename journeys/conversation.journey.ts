import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { askElsewhere } from "./kit/askElsewhere.ts"
import { journey, journeyOnBoth, journeyWithRealListsOnBoth } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { pastePicture } from "./kit/pastePicture.ts"
import { photographOf } from "./kit/photograph.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const openConversation = (page: AnyPhone) => page.getByRole("button", { name: /^利息能主张到哪里/ }).click()

const say = async (page: AnyPhone, text: string) => {
  await enter(page, "消息", text)
  await press(page, "发送")
}

journeyOnBoth(
  "a lawyer works with the agent, also when the computer goes away",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openConversation(phone)

    // The lawyer decides on the phone what the agent may do.
    await say(phone, "帮我建一个日程")
    await reads(phone, "允许梧岚创建日程吗？")
    await decide(phone, "批准")
    await reads(phone, "日程已经建好，提前一天会提醒您。")
    await say(phone, "再建一个日程")
    await decide(phone, "拒绝")
    await reads(phone, "好的，日历没有改动。")

    // Several questions, in a card that can be put aside.
    await say(phone, "写一封律师函")
    await decide(phone, phone.getByRole("radio", { name: "协商" }))
    await decide(phone, "下一题")
    await phone.getByRole("checkbox", { name: "返还本金" }).click()
    await phone.getByRole("checkbox", { name: "支付利息" }).click()
    await press(phone, "收起用户输入")
    await press(phone, "展开用户输入，共 3 个问题")
    await decide(phone, "下一题")
    await enter(phone, "自己回答", "七天")
    await pastePicture(phone, photographOf("收件地址"))
    await phone.getByRole("button", { name: "移除 图片.png" }).waitFor()
    await decide(phone, phone.getByRole("button", { name: "提交答案", disabled: false }))
    await reads(phone, "明白了，按这些来写：协商、返还本金、支付利息、七天。")

    // While the computer sleeps, nothing that was typed is lost, and a queued question is sent only once.
    const question = "离线时想到的问题"
    const office = sandbox.computers[0]!
    const { setAwake } = consoleOf(sandbox)
    await setAwake(office, false)
    await phone.getByText(/^显示的是本机保存的内容/).waitFor()
    await enter(phone, "消息", question)
    await press(phone, "排队")
    await enter(phone, "消息", "还没写完的话")
    await reads(phone, "待发送")
    await untilKept(phone)
    await phone.goto(sandbox.app)
    await openConversations(phone)
    await openConversation(phone)
    await reads(phone, "好的，日历没有改动。")
    await reads(phone, "待发送")
    await phone.getByRole("textbox", { name: "消息" }).getByText("还没写完的话").waitFor()
    await setAwake(office, true)
    await phone.getByText(/有具体要办的事，直接告诉我就可以。/).waitFor()
    expect(await phone.getByText(question, { exact: true }).count()).toBe(1)
  }
)

journey(
  "an answer grows without moving whoever reads it, until it is stopped",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openConversation(phone)
    await say(phone, "请逐页核对")
    const heading = phone.getByText("第 1 页", { exact: true })
    await heading.waitFor()
    const top = async () => (await heading.boundingBox())!.y
    const toEnd = phone.getByRole("button", { name: "滚动到底部" })
    await phone.mouse.move(195, 300)
    await phone.mouse.wheel(0, -20)
    await toEnd.waitFor()
    const read = await top()
    await reads(phone, "第 2 页")
    expect(await top()).toBe(read)
    // The button "滚动到底部" disappears under the finger. The conversation stays at its end, and lifting the finger presses
    // nothing else.
    const presses = await phone.evaluateHandle(() => {
      const pressed: Array<string> = []
      document.getElementById("root")!.addEventListener("click", () => pressed.push("click"))
      return pressed
    })
    const { height, width, x, y } = (await toEnd.boundingBox())!
    const finger = await phone.context().newCDPSession(phone)
    const touch = (type: "touchStart" | "touchEnd", ...touchPoints: Array<{ x: number; y: number }>) =>
      finger.send("Input.dispatchTouchEvent", { type, touchPoints })
    await touch("touchStart", { x: x + width / 2, y: y + height / 2 })
    await toEnd.waitFor({ state: "detached" })
    await touch("touchEnd")
    await expect.poll(top).toBeLessThan(read - 20)
    expect(await presses.jsonValue()).toEqual([])
    await press(phone, "停止助手")
    await phone.getByText(/^你在.+后停止了运行$/).waitFor()
    expect(await phone.getByText("第 500 页").count()).toBe(0)
  }
)

journey(
  "in Firefox, where the app itself holds what is read, an answer does not move it either",
  async ({ phone, sandbox }) => {
    await phone.addInitScript(() => Object.defineProperty(navigator, "userAgent", { value: "Firefox/153.0" }))
    await phone.reload()
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^第二笔转账没有备注/ }).click()
    await say(phone, "请逐页核对")
    const heading = phone.getByText("第 1 页", { exact: true })
    await heading.waitFor()
    await phone.mouse.move(195, 300)
    await phone.mouse.wheel(0, -20)
    await phone.getByRole("button", { name: "滚动到底部" }).waitFor()
    // The list rolls on for a moment.
    await phone.waitForTimeout(500)
    /** As it is drawn. Just before, what has grown has moved it; the app then puts it back, and this observer comes after the app's. */
    const top = () =>
      heading.evaluate(
        (element) =>
          new Promise<number>((resolve) => {
            const observer = new ResizeObserver(() => {
              observer.disconnect()
              resolve(Math.round(element.getBoundingClientRect().y))
            })
            observer.observe(element)
          })
      )
    const read = await top()
    await reads(phone, "第 2 页")
    expect(await top()).toBe(read)
    await press(phone, "停止助手")

    // Nor does the field move it, which grows, or is there again when she comes back.
    await enter(phone, "消息", "\n".repeat(4))
    await phone.waitForTimeout(500)
    expect(await top()).toBe(read)
    await press(phone, "返回上一级")
    await phone.getByRole("button", { name: /^第二笔转账没有备注/ }).click()
    await heading.waitFor()
    await phone.waitForTimeout(500)
    expect(await top()).toBe(read)
  }
)

journeyWithRealListsOnBoth(
  "the last words of a conversation stay above the field, however much is typed there",
  async ({ drag, phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^二审代理意见/ }).click()
    const words = phone.getByText(/先报 320,000 元。$/)
    const field = phone.getByRole("textbox", { name: "消息" })
    await words.waitFor()
    const gap = async () => {
      const { height, y } = (await words.boundingBox())!
      return (await field.boundingBox())!.y - y - height
    }
    await expect.poll(gap).toBeGreaterThan(0)
    const before = (await words.boundingBox())!.y
    await enter(phone, "消息", "第一点\n第二点\n第三点\n第四点\n第五点")
    await expect.poll(async () => (await words.boundingBox())!.y).toBeLessThan(before - 40)
    await expect.poll(gap).toBeGreaterThan(0)
    // Nobody drags in the same moment.
    await phone.waitForTimeout(500)
    // Scrolled up, the last words pass behind the field.
    await drag(-300)
    await expect.poll(gap).toBeLessThan(0)
    await press(phone, "滚动到底部")
    await expect.poll(gap).toBeGreaterThan(0)
  }
)

journey("who comes back to a conversation reads on where she was", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^二审代理意见/ }).click()
  await phone.setViewportSize({ width: 600, height: 500 })
  const read = phone.getByText("检测报告证明三组样品不合格")
  await read.waitFor()
  await phone.mouse.move(195, 200)
  // The list rolls on for a moment after each turn of the wheel.
  for (const distance of [-200, 60]) {
    await phone.mouse.wheel(0, distance)
    await phone.waitForTimeout(500)
  }
  const place = async () => Math.round((await read.boundingBox())!.y)
  const movesBy = async (meanwhile: () => Promise<unknown>) => {
    const before = await place()
    await phone.getByRole("button", { name: /^案件：/ }).click()
    await phone.waitForURL(/\/cases\//)
    await meanwhile()
    await phone.waitForTimeout(500)
    await phone.goBack()
    await phone.getByRole("textbox", { name: "消息" }).waitFor()
    await phone.waitForTimeout(500)
    return Math.abs((await place()) - before)
  }
  expect(await movesBy(async () => {})).toBe(0)
  // In a narrower window, lines break elsewhere, also those above the line that she reads.
  expect(await movesBy(() => phone.setViewportSize({ width: 390, height: 500 }))).toBeLessThan(60)
  const answer = phone.getByText("第 2 页", { exact: true })
  expect(
    await movesBy(async () => {
      await askElsewhere(sandbox, "买卖合同-澄屿云仓-2", "请逐页核对")
      await answer.waitFor({ state: "attached" })
    })
  ).toBe(0)
  expect(await movesBy(() => phone.setViewportSize({ width: 844, height: 390 }))).toBeLessThan(60)
})
