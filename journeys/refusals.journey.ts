import { expect } from "vitest"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { composingOn } from "./kit/composing.ts"
import { journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, pairByHand, signInAndPair } from "./kit/pairing.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { signIn } from "./kit/signingIn.ts"
import { decide, enter, press, reads, untilRead } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const command = (type: string) => `orchestration.dispatchCommand ${type}`
const SEND = command("thread.turn.start")
const DECIDE = command("thread.approval.respond")
const ANSWER = command("thread.user-input.respond")

const UPDATING = "电脑正在更新"

journeyOnBoth(
  "what a computer refuses is said, and done once when it is tried again",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { breakComputer, countFromNow, newPairingLink } = consoleOf(sandbox)
    const [messages, decisions, answers] = await Promise.all([SEND, DECIDE, ANSWER].map(countFromNow))
    const pressTwice = (name: string) => phone.getByRole("button", { name, exact: true }).dblclick()
    const say = async (text: string) => {
      await enter(phone, "消息", text)
      await press(phone, "发送")
    }

    await signIn(phone, sandbox)
    await press(phone, "手动输入地址")
    await pairByHand(phone, `${office.pairingLink}-mistyped`)
    await reads(phone, "配对码无效或已过期，请在电脑上重新生成")
    await pairByHand(phone, await newPairingLink(office))
    await openConversations(phone)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()

    await breakComputer(office, { call: SEND, as: "slow", delayMs: 300 })
    await enter(phone, "消息", "帮我建一个日程")
    await pressTwice("发送")
    await reads(phone, "允许梧岚创建日程吗？")
    expect(await messages!()).toBe(1)

    await breakComputer(office, { call: DECIDE, as: "refuse", message: UPDATING, delayMs: 300, times: 1 })
    await untilRead(phone)
    await pressTwice("批准")
    await reads(phone, UPDATING)
    await decide(phone, "批准")
    await reads(phone, "日程已经建好，提前一天会提醒您。")
    expect(await decisions!()).toBe(2)

    // From here on the computer does what it is told, and the connection ends before it says so.
    await breakComputer(office, { call: SEND, as: "drop-after", times: 1 })
    await say("把邮件归档")
    await reads(phone, "修改文件")
    expect(await phone.getByText("把邮件归档", { exact: true }).count()).toBe(1)
    await breakComputer(office, { call: DECIDE, as: "drop-after", times: 1 })
    await decide(phone, "批准")
    await reads(phone, "邮件已经归档。")
    await say("再建一个日程")
    await reads(phone, "允许梧岚创建日程吗？")
    expect(await phone.getByText("电脑没有接受这次操作").count()).toBe(0)
    await decide(phone, "拒绝")
    await reads(phone, "好的，日历没有改动。")

    await say("写一封律师函")
    await decide(phone, phone.getByRole("radio", { name: "协商" }))
    await decide(phone, "下一题")
    await phone.getByRole("checkbox", { name: "返还本金" }).click()
    await decide(phone, "下一题")
    await enter(phone, "自己回答", "七天")
    await breakComputer(office, { call: ANSWER, as: "refuse", message: UPDATING, times: 1 })
    await decide(phone, "提交答案")
    await reads(phone, "提交失败")
    await press(phone, "知道了")
    await breakComputer(office, { call: ANSWER, as: "drop-after", times: 1 })
    await decide(phone, "提交答案")
    await reads(phone, "没有收到电脑的确认")
    await press(phone, "知道了")
    await reads(phone, "明白了，按这些来写：协商、返还本金、七天。")
    await phone.getByRole("textbox", { name: "消息" }).waitFor()
    expect(await answers!()).toBe(2)
  }
)

journeyOnBoth(
  "a skill at the end of a message that comes back stays one, whatever is written behind it",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, {
      call: SEND,
      as: "refuse",
      message: UPDATING,
      times: 1
    })
    await enter(phone, "消息", "看第七条，用 $contract-review")
    await press(phone, "发送")
    await reads(phone, `没发出去：${UPDATING}`)
    const field = phone.getByRole("textbox", { name: "消息" })
    await expect.poll(() => field.innerText()).toMatch(/^看第七条，用\s+合同审查$/)
    await field.click()
    for (const letter of "的步骤") await phone.keyboard.type(letter)
    await press(phone, "发送")
    await reads(phone, "看第七条，用 合同审查 的步骤")

    // The app starts with the conversation, and shows the text before it knows the computer's skills.
    await enter(phone, "消息", "再用 $contract-review")
    await untilKept(phone)
    const { environmentId } = sandbox.computers[0]!
    await phone.goto(`${sandbox.app}/threads/${environmentId}/${encodeURIComponent("民间借贷-周砚秋-1")}`)
    await expect.poll(() => field.innerText()).toMatch(/^再用\s+合同审查$/)
    await field.click()
    for (const letter of "查一遍") await phone.keyboard.type(letter)
    await press(phone, "发送")
    await reads(phone, "再用 合同审查 查一遍")
  }
)

/**
 * Sends a message that comes back half a second later, and gives the field in which she writes on by then. `read`: how far she goes
 * back in it before she sends it.
 */
const sendInVain = async (phone: AnyPhone, sandbox: SandboxReady, read = "") => {
  const refusal = { call: SEND, as: "refuse", message: UPDATING, delayMs: 500, times: 1 } as const
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
  await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, refusal)
  await enter(phone, "消息", "请列出收款的三处")
  for (const _ of read) await phone.keyboard.press("ArrowLeft")
  await press(phone, "发送")
  const field = phone.getByRole("textbox", { name: "消息" })
  await field.click()
  return field
}

journeyOnBoth(
  "who writes on while a refused message comes back stays above it",
  async ({ phone, sandbox }) => {
    const field = await sendInVain(phone, sandbox)
    await phone.keyboard.type("另外")
    while (!(await field.innerText()).includes("三处")) await phone.waitForTimeout(5)
    for (const letter of "核对利息") {
      await phone.keyboard.type(letter)
      await phone.waitForTimeout(80)
    }
    await expect.poll(() => field.innerText()).toMatch(/^另外核对利息\s+请列出收款的三处$/)
  }
)

journeyOnAndroidAlone(
  "who has read a message once more from its beginning goes on behind it when it is refused",
  async ({ phone, sandbox }) => {
    const field = await sendInVain(phone, sandbox, "请列出收款的三处")
    await reads(phone, `没发出去：${UPDATING}`)
    await phone.waitForTimeout(200)
    await phone.keyboard.type("款项")
    await expect.poll(() => field.innerText()).toBe("请列出收款的三处款项")
  }
)

journeyOnAndroidAlone(
  "who moves the caret just when a refused message has come back writes on where she moved it",
  async ({ phone, sandbox }) => {
    const field = await sendInVain(phone, sandbox)
    await phone.keyboard.type("核利息")
    while (!(await field.innerText()).includes("三处")) await phone.waitForTimeout(1)
    for (const _ of "利息") await phone.keyboard.press("ArrowLeft")
    await phone.waitForTimeout(100)
    await phone.keyboard.type("对")
    await expect.poll(() => field.innerText()).toMatch(/^核对利息\s+请列出收款的三处$/)
  }
)

journeyOnBoth(
  "a refused message comes back behind the next one, of which a word is just being composed",
  async ({ phone, sandbox }) => {
    const field = await sendInVain(phone, sandbox)
    const { choose, spell } = await composingOn(phone)
    await spell("hai")
    await reads(phone, `没发出去：${UPDATING}`)
    await spell("you")
    await choose("还有")
    await phone.keyboard.type("利息")
    await expect.poll(() => field.innerText()).toMatch(/^还有利息\s+请列出收款的三处$/)
  }
)
