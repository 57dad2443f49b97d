import type { Page } from "playwright-core"
import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { askElsewhere } from "./kit/askElsewhere.ts"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { openTab, toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const say = async (phone: AnyPhone, text: string) => {
  await enter(phone, "消息", text)
  await press(phone, "发送")
}

const conversation = (phone: AnyPhone) => phone.getByRole("button", { name: /^利息能主张到哪里/ })

journeyOnBoth("what she chose is what her computer is told", async ({ phone, sandbox }) => {
  const { toldLast } = consoleOf(sandbox)
  await signInAndPair(phone, sandbox)
  await conversation(phone).click()

  // Another model answers from the next question on.
  await enter(phone, "消息", "继续")
  await phone.getByRole("button", { name: /^选择模型，当前/ }).click()
  await press(phone, "更多模型")
  await phone.getByRole("radio", { name: /快速版/ }).click()
  await phone.getByRole("button", { name: /^选择模型，当前.*快速版/ }).waitFor()
  await press(phone, "发送")
  await phone
    .getByText(/直接告诉我就可以/)
    .last()
    .waitFor()
  const { modelSelection } = await toldLast("orchestration.dispatchCommand thread.turn.start")
  expect(modelSelection.model).toBe("wulan-fast")

  // The same question, for the other model.
  const chooseModel = async (model: RegExp) => {
    await press(phone, "更多模型")
    await phone.getByRole("radio", { name: model }).click()
  }
  await phone.getByRole("button", { name: /^选择模型，当前/ }).click()
  await chooseModel(/专业版/)
  await phone.getByRole("button", { name: /^选择模型，当前.*专业版/ }).waitFor()
  await press(phone, "重试回答")
  await expect.poll(() => toldLast("veskora.thread.retry")).toBeDefined()
  const changed = await toldLast("orchestration.dispatchCommand thread.meta.update")
  expect(changed.modelSelection.model).toBe("wulan-pro")

  // A request can also be refused in the list of conversations.
  await say(phone, "建一个日程")
  await reads(phone, "允许梧岚创建日程吗？")
  await press(phone, "返回上一级")
  await decide(phone, "更多审批选项")
  await phone.getByRole("menuitem", { name: "拒绝" }).click()
  await expect
    .poll(async () => (await toldLast("orchestration.dispatchCommand thread.approval.respond"))?.decision)
    .toBe("decline")
  await conversation(phone).click()
  await reads(phone, "好的，日历没有改动。")

  // After a new start of the app, the answers that she has given so far are still there.
  // The question comes while she looks for a photograph, and takes nothing out of her hands.
  await press(phone, "添加附件")
  const photographs = phone.getByRole("button", { name: "照片", exact: true })
  await photographs.waitFor()
  await askElsewhere(sandbox, "民间借贷-周砚秋-1", "写一封律师函")
  await phone.getByText("律师函用什么语气？").waitFor()
  expect(await photographs.isVisible()).toBe(true)
  await phone.keyboard.press("Escape")
  await phone.getByRole("radio", { name: "严正" }).waitFor()
  // The field is out of sight now, but not what is chosen for it.
  await press(phone, "会话设置")
  await phone.getByRole("button", { name: /^模型/ }).click()
  await chooseModel(/快速版/)
  await decide(phone, phone.getByRole("radio", { name: "严正" }))
  await decide(phone, "下一题")
  await phone.getByRole("checkbox", { name: "返还本金" }).click()
  await untilKept(phone)
  await phone.goto(sandbox.app)
  await openConversations(phone)
  await conversation(phone).click()
  await reads(phone, "第 2 / 3 题")
  await decide(phone, "下一题")
  await enter(phone, "自己回答", "七天")
  await decide(phone, "提交答案")
  await reads(phone, "明白了，按这些来写：严正、返还本金、七天。")

  await say(phone, "给我看所有卡片")
  await phone.getByRole("radio", { name: /^违法解除赔偿金/ }).waitFor()
  await phone.getByRole("button", { name: /提交证据/ }).click()
  await press(phone, "加入日程")
  await press(phone, "下个月")
  await phone.getByRole("button", { name: /月15日 周.$/ }).click()
  await press(phone, "加入日程")
  await phone.getByText(/^✓ 已加入日程，提前 1 天提醒/).waitFor()
  expect((await toldLast("veskora.block.action")).input.date).toMatch(/-15$/)

  // The steward thinks of one case, and the lawyer of another.
  await toMainTabs(phone)
  await phone.getByRole("button", { name: /^律助/ }).click()
  const cases = phone.getByRole("radiogroup", { name: "归属案子" })
  await cases
    .getByRole("radio", { name: /^澄屿云仓/ })
    .last()
    .click()
  await phone.getByRole("button", { name: "归进去", exact: true }).last().click()
  await phone.getByText("已办：归入「澄屿云仓诉万榆建材买卖合同」").first().waitFor()
  await decide(phone, phone.getByRole("button", { name: "稍后", exact: true }).first())
  await press(phone, "明早 8:00")
  await expect
    .poll(async () => (await toldLast("veskora.assistant.decide")).patch?.snoozeUntil)
    .toMatch(/T08:00/)
})

journeyOnBoth(
  "a model that she leaves and takes again thinks as hard as she has chosen",
  async ({ phone, sandbox }) => {
    const told = () => consoleOf(sandbox).toldLast("orchestration.dispatchCommand thread.turn.start")
    const chooseModel = async (name: string) => {
      await phone.getByRole("button", { name: /^选择模型，当前/ }).click()
      await press(phone, "更多模型")
      await phone.getByRole("radio", { name: new RegExp(name) }).click()
      await phone.getByRole("button", { name: `选择模型，当前梧岚 ${name}` }).waitFor()
    }
    await signInAndPair(phone, sandbox)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(phone, "问本案")
    await enter(phone, "消息", "抚养费怎么算")
    await phone.getByRole("button", { name: /^选择模型/ }).click()
    await phone.getByRole("button", { name: /^思考强度/ }).click()
    await phone.getByText("想透些", { exact: true }).last().click()
    await press(phone, "完成")
    await press(phone, "发送")
    await phone.getByText(/^关于「沈采薇/).waitFor()
    await chooseModel("快速版")
    await chooseModel("专业版")
    await say(phone, "探望呢")
    await expect.poll(async () => (await told()).message.text).toBe("探望呢")
    expect((await told()).modelSelection.options).toContainEqual({ id: "effort", value: "high" })
  }
)

/** The texts with these words whose end is cut off. */
const cutOffOf = async (phone: Page, words: RegExp) => {
  const texts = await phone.evaluate(() =>
    [...document.querySelectorAll<HTMLElement>("*")]
      .filter((each) => {
        const { textOverflow, webkitLineClamp } = getComputedStyle(each)
        return (
          each.checkVisibility() &&
          ((webkitLineClamp !== "none" && each.scrollHeight > each.clientHeight + 2) ||
            (textOverflow === "ellipsis" && each.scrollWidth > each.clientWidth))
        )
      })
      .map((each) => each.textContent ?? "")
  )
  return texts.filter((text) => words.test(text))
}

journey(
  "what the agent asks leave for can be read whole where it can be allowed",
  async ({ phone, sandbox }) => {
    // The last one stands before the name of the case.
    const cutOff = () => cutOffOf(phone, /日历|扫描件|等你处理/)
    await phone.setViewportSize({ width: 320, height: 640 })
    await signInAndPair(phone, sandbox)
    await conversation(phone).click()
    await say(phone, "建一个日程")
    await reads(phone, "允许梧岚创建日程吗？")
    await press(phone, "返回上一级")
    await phone.getByRole("button", { name: "批准", exact: true }).waitFor()
    expect(await cutOff()).toEqual([])
    await decide(phone, "批准")
    await conversation(phone).click()
    await reads(phone, "日程已经建好，提前一天会提醒您。")

    await say(phone, "看所有审批")
    await phone.getByRole("button", { name: /展开详情$/ }).waitFor()
    await decide(phone, "拒绝")
    await phone
      .getByText(/并删除$/)
      .last()
      .waitFor()
    expect(await cutOff()).toEqual([])
  }
)

journey(
  "above the message field, a bank's cases are told apart by the debtor at the end of their names",
  async ({ phone, sandbox }) => {
    const title = "云澜市商业银行股份有限公司青梧支行诉程砚冬金融借款合同纠纷"
    await signInAndPair(phone, sandbox)
    await consoleOf(sandbox).nameTenancy(sandbox.computers[0]!, title)
    await openTab(phone, "案件")
    await press(phone, `打开案件 ${title}`)
    await press(phone, "问本案")
    await phone.getByRole("button", { name: `案件：${title}` }).waitFor()
    expect(await cutOffOf(phone, /^云澜市/)).toEqual([])
    await say(phone, "还欠多少")
    await phone.getByText(/直接告诉我就可以/).waitFor()
    await phone
      .getByRole("button", { name: `案件：${title}` })
      .last()
      .waitFor()
    expect(await cutOffOf(phone, /^云澜市/)).toEqual([])
  }
)
