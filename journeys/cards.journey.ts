import { expect } from "vitest"
import { Phone } from "../sandbox/computers/phone.testing.ts"
import { journeyOnBoth } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"

const DAY = 86_400_000

journeyOnBoth(
  "what an agent writes on cards is acted on, also when the computer's answer is lost",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await enter(phone, "消息", "给我看所有卡片")
    await press(phone, "发送")
    await phone.getByRole("radio", { name: /^违法解除赔偿金/ }).waitFor()

    // Where the words can mean two days, none is chosen, and nothing goes into the calendar until one is.
    await phone.getByRole("button", { name: /履行判决/ }).click()
    await press(phone, "加入日程")
    await reads(phone, "还没选日期")
    const add = phone.getByRole("button", { name: "加入日程", exact: true })
    expect(await add.isDisabled()).toBe(true)
    await phone
      .getByRole("button", { name: /月20日 周.$/ })
      .first()
      .click()
    // A day that the computer did not take stays chosen for the next try.
    await consoleOf(sandbox).breakComputer(office, {
      call: "veskora.block.action",
      as: "refuse",
      message: "电脑正在更新",
      times: 1
    })
    await add.click()
    await add.waitFor({ state: "detached" })
    await phone.getByRole("button", { name: /履行判决/ }).click()
    await press(phone, "加入日程")
    await phone.getByText(/月20日 周.$/).waitFor()
    await press(phone, "取消")

    // The date in the text is chosen already. The connection drops before the computer's answer: the card is marked all the
    // same, as soon as the phone knows that it was done.
    await consoleOf(sandbox).breakComputer(office, {
      call: "veskora.block.action",
      as: "drop-after",
      times: 1
    })
    await phone.getByRole("button", { name: /提交证据/ }).click()
    await press(phone, "加入日程")
    const tomorrow = new Date(Date.now() + DAY).toLocaleDateString("zh-CN", {
      dateStyle: "long",
      timeZone: "Asia/Shanghai"
    })
    await phone.getByText(new RegExp(`^${tomorrow} 周.$`)).waitFor()
    await press(phone, "加入日程")
    await phone.getByText(/^(?:电脑没有连上，稍后再试$|✓ 已加入日程)/).waitFor()
    await phone.getByText(/^✓ 已加入日程/).waitFor()

    // The quotation differs from the official text, which can be read.
    await phone.getByRole("button", { name: /第四条/ }).click()
    await press(phone, "核验法条")
    await press(phone, "查看官方原文")
    await phone.getByText(/规章制度和重大事项决定公示/).waitFor()

    const answer = async () => {
      await phone.getByRole("radio", { name: "其他安排" }).click()
      await enter(phone, "你的安排", "先保全、再调解、最后起诉")
      await decide(phone, "下一题")
      await phone.getByRole("checkbox", { name: "加班费" }).click()
      await phone.getByRole("checkbox", { name: "季度奖金" }).click()
      await decide(phone, "提交答案")
    }
    // An answer that the computer refuses has reached nobody, so the question is open again.
    await consoleOf(sandbox).breakComputer(office, {
      call: "orchestration.dispatchCommand thread.turn.start",
      as: "refuse",
      message: "电脑正在更新",
      times: 1
    })
    await answer()
    await reads(phone, "没发出去：电脑正在更新")
    expect(await phone.getByText("决定已记录").count()).toBe(0)
    await enter(phone, "消息", "")

    // The lawyer's answer is sent as the next message. After a restart, the card still shows it.
    await answer()
    await reads(phone, "请求：先保全、再调解、最后起诉\n一并主张：加班费、季度奖金")
    await reads(phone, "决定已记录")
    // A page that is left within milliseconds has not written down what was sent.
    await phone
      .getByText(/直接告诉我就可以/)
      .last()
      .waitFor()
    await phone.goto(sandbox.app)
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await reads(phone, "决定已记录")
    await reads(phone, "先保全、再调解、最后起诉")
    await reads(phone, "加班费、季度奖金")
    expect(await phone.getByRole("button", { name: "提交答案" }).count()).toBe(0)

    // Nobody enters a date a second time because the computer sleeps.
    await consoleOf(sandbox).setAwake(office, false)
    await phone.goto(sandbox.app)
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await phone.getByText(/^✓ 已加入日程/).waitFor()
    await consoleOf(sandbox).setAwake(office, true)
  }
)

journeyOnBoth(
  "a step that was put into the calendar elsewhere does not look open in a conversation that stayed open",
  async ({ leaveFor, phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { newPairingLink, toldLast } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: /^第二笔转账没有备注/ }).click()
    await enter(phone, "消息", "给我看所有卡片")
    await press(phone, "发送")
    await phone.getByRole("button", { name: /提交证据/ }).click()
    await press(phone, "加入日程")
    await phone.getByText(/^\d+年\d+月\d+日 周.$/).waitFor()
    await press(phone, "加入日程")
    const marks = phone.getByText(/^✓ 已加入日程/)
    await marks.waitFor()

    const step = await toldLast("veskora.block.action")
    const elsewhere = await (await Phone.pair(await newPairingLink(office))).connect()
    await elsewhere.call("veskora.block.action", { ...step, itemIndex: 3 })
    elsewhere.close()
    await leaveFor(1000)
    await expect.poll(() => marks.count()).toBe(2)
  }
)

journeyOnBoth(
  "a conversation is put into a case only from its own page, however late the computer asks for that",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    await signInAndPair(phone, sandbox, office)
    // This conversation is in no case.
    await phone.goto(`${sandbox.app}/threads/${office.environmentId}/veskora-workbench-1`)
    await enter(phone, "消息", "列一张卡片")
    await press(phone, "发送")
    const add = phone.getByRole("button", { name: "建任务", exact: true }).last()
    await add.waitFor()
    await consoleOf(sandbox).breakComputer(office, {
      call: "veskora.block.action",
      as: "slow",
      delayMs: 4000,
      times: 1
    })
    await add.click()
    const refused = reads(phone, "没能建任务：那条会话还不在案件里")
    await press(phone, "返回上一级")
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await refused
    // On this screen, the button would put the other conversation into this client's case.
    expect(await phone.getByRole("button", { name: "加入案件", exact: true }).count()).toBe(0)
  }
)
