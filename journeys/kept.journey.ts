import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journeyOnBoth, journeyWithRealLists } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { openComputers, toMainTabs } from "./kit/places.ts"
import { enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const openSteward = async (phone: AnyPhone) => {
  await toMainTabs(phone)
  await phone.getByRole("button", { name: /^律助/ }).click()
}

const openConversation = async (phone: AnyPhone) => {
  await toMainTabs(phone)
  await openConversations(phone)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
}

/** Has the agent ask two questions, and answers the first. */
const answerHalf = async (phone: AnyPhone) => {
  await openConversation(phone)
  await enter(phone, "消息", "给我看所有卡片")
  await press(phone, "发送")
  await phone.getByRole("radio", { name: /^违法解除赔偿金/ }).click()
  await press(phone, "下一题")
  await phone.getByRole("checkbox", { name: "其他安排" }).click()
  await enter(phone, "你的安排", "年终奖")
}

const isHalfAnswered = async (phone: AnyPhone) => {
  await reads(phone, "第 2 / 2 题")
  expect(await phone.getByRole("textbox", { name: "你的安排" }).inputValue()).toBe("年终奖")
}

journeyWithRealLists(
  "what was chosen on a card is there when the reader comes back to it",
  async ({ drag, phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openSteward(phone)
    const scope = phone.getByRole("radio", { name: "仅这个案子" })
    expect(await scope.isChecked()).toBe(false)
    await scope.click()
    await drag(-6000)
    expect(await scope.count()).toBe(0)
    await drag(6000)
    expect(await scope.isChecked()).toBe(true)
  }
)

journeyOnBoth(
  "what was chosen and typed, and not sent yet, outlives the screen and the app",
  async ({ phone, sandbox }) => {
    const openEvent = async () => {
      await toMainTabs(phone)
      await press(phone, "新建")
      await phone.getByRole("menuitem", { name: "加日程" }).click()
    }
    const title = phone.getByRole("textbox", { name: "日程标题" })
    const lender = phone.getByRole("checkbox", { name: /^出借人/ })
    const answer = phone.getByRole("textbox", { name: "例如 2026-12-20" })
    const isThere = async () => {
      await openSteward(phone)
      await lender.waitFor()
      expect([await lender.isChecked(), await answer.inputValue()]).toEqual([false, "12 月 20 日"])
      await press(phone, "关闭律师助理")
      await openEvent()
      expect(await title.inputValue()).toBe("一审开庭审理")
      await openConversation(phone)
      await isHalfAnswered(phone)
    }
    await signInAndPair(phone, sandbox)
    await answerHalf(phone)
    await openSteward(phone)
    await lender.click()
    await answer.fill("12 月 20 日")
    await press(phone, "关闭律师助理")
    await openEvent()
    await title.fill("一审开庭审理")
    // The way back closes the calendar, and only then the form.
    await phone.getByRole("button", { name: /^日期/ }).click()
    await press(phone, "下个月")
    await phone.keyboard.press("Escape")
    await phone.getByRole("button", { name: "下个月" }).waitFor({ state: "detached" })
    await isThere()
    await untilKept(phone)
    await phone.goto(sandbox.app)
    await isThere()

    // What was sent is not offered again.
    await openEvent()
    await press(phone, "加日程")
    await reads(phone, "日程加好了")
    await openEvent()
    expect(await title.inputValue()).toBe("")
  }
)

journeyOnBoth(
  "what was chosen for a question is no unsent work once the conversation went on without it",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await answerHalf(phone)
    await enter(phone, "消息", "先说别的")
    await press(phone, "发送")
    await phone
      .getByText(/直接告诉我就可以/)
      .last()
      .waitFor()
    await openComputers(phone)
    await phone.getByRole("button", { name: /办公室电脑/ }).click()
    await press(phone, "移除电脑")
    await phone.getByText(/^将断开连接并从本机移除 办公室电脑。/).waitFor()
    expect(await phone.getByText(/没填完的内容/).count()).toBe(0)
  }
)
