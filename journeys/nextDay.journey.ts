import { expect } from "vitest"
import { journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { openTab } from "./kit/places.ts"
import { enter, press } from "./kit/touch.ts"

const HOUR = 3_600_000
const DAY = 24 * HOUR

journeyOnBoth("what stood open overnight goes by the new day", async ({ leaveFor, phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await enter(phone, "消息", "给我看所有卡片")
  await press(phone, "发送")

  // A step without a deadline is proposed for today.
  const openCalendar = async () => {
    await phone
      .getByRole("button", { name: /准备起诉状和证据目录/ })
      .last()
      .click()
    await press(phone, "加入日程")
  }
  const proposed = () =>
    phone
      .getByText(/^\d+年\d+月\d+日 周.$/)
      .first()
      .innerText()
  await openCalendar()
  const yesterday = await proposed()
  await leaveFor(DAY)
  await expect.poll(proposed).not.toBe(yesterday)
  const today = await proposed()
  await press(phone, "取消")
  await openCalendar()
  expect(await proposed()).toBe(today)
  await press(phone, "取消")
  // What an answer of yesterday says is due tomorrow is due today.
  await phone
    .getByRole("button", { name: /提交证据/ })
    .last()
    .click()
  await press(phone, "加入日程")
  expect(await proposed()).toBe(today)
  await press(phone, "取消")

  await openTab(phone, "工作台")
  await press(phone, "新建")
  await phone.getByRole("menuitem", { name: "加日程" }).click()
  // After a hearing, the hour that was proposed before it is past.
  const time = phone.getByRole("button", { name: /^时间/ })
  const morning = await time.innerText()
  await leaveFor(5 * HOUR)
  await expect.poll(() => time.innerText()).not.toBe(morning)
  const date = phone.getByRole("button", { name: /^日期/ })
  const before = await date.innerText()
  await leaveFor(DAY)
  await expect.poll(() => date.innerText()).not.toBe(before)

  // Choosing only a time does not fix the date: it still moves on with the day.
  await time.click()
  await press(phone, "15点")
  const chosen = await date.innerText()
  // What was chosen after midnight still counts in the night after. So the form is left for more than a day.
  await leaveFor(DAY + 5 * HOUR)
  await expect.poll(() => date.innerText()).not.toBe(chosen)
  const shown = await date.innerText()
  await enter(phone, "日程标题", "会见")
  expect(await date.innerText()).toBe(shown)
})
