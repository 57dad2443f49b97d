import { randomUUID } from "node:crypto"
import type { Page } from "playwright-core"
import { expect } from "vitest"
import { Phone } from "../sandbox/computers/phone.testing.ts"
import { journey, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, signInAndPair } from "./kit/pairing.ts"
import { beginIn, openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

/** Presses Tab until the element has the focus. */
const tabTo = async (phone: Page, role: "button" | "textbox", name: string | RegExp) => {
  const wanted = phone.getByRole(role, { name }).first()
  await wanted.waitFor()
  for (let step = 0; step < 80; step++) {
    if (await wanted.evaluate((view) => view === document.activeElement)) return
    await phone.keyboard.press("Tab")
  }
  throw new Error(`The keyboard does not reach ${name}.`)
}

journey(
  "a task is begun by keyboard alone, and one that the computer refuses can be mended",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { breakComputer } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    await breakComputer(office, {
      call: "orchestration.dispatchCommand thread.turn.start",
      as: "refuse",
      message: "磁盘已满，任务没有开始。",
      times: 1
    })
    await tabTo(phone, "button", "新会话")
    await phone.keyboard.press("Enter")
    const field = phone.getByRole("textbox", { name: "消息" }).and(phone.locator(":focus"))
    await field.waitFor()
    await phone.keyboard.type("列出")
    await tabTo(phone, "button", "选择案件")
    await phone.keyboard.press("Enter")
    await tabTo(phone, "button", /^方氏/)
    await phone.keyboard.press("Enter")
    // What was typed before choosing the case is still there, and typing goes on after it.
    await field.waitFor()
    await phone.keyboard.type("继承人")
    await tabTo(phone, "button", "发送")
    await phone.keyboard.press("Enter")
    await reads(phone, "磁盘已满，任务没有开始。")
    await tabTo(phone, "button", "编辑任务")
    await phone.keyboard.press("Enter")
    await reads(phone, "要处理什么问题？")
    await tabTo(phone, "textbox", "消息")
    await phone.keyboard.press("Control+Enter")
    await phone.getByText(/^关于「方氏/).waitFor()
    // The way back leads to the list, and not to the task that never began.
    await press(phone, "返回上一级")
    // The row may be far down the list, where the keyboard has led.
    await enter(phone, "搜索会话", "列出继承人")
    await phone.getByRole("button", { name: /^列出继承人/ }).waitFor()
    expect(await phone.getByRole("button", { name: /^列出继承人/ }).count()).toBe(1)
  }
)

journey("what was sent is seen before its conversation can be drawn", async ({ phone, sandbox }) => {
  await signInAndPair(phone, sandbox)
  const code = Promise.withResolvers<void>()
  await phone.route(/\/(?:Quick|Thread)[a-zA-Z]*RouteScreen/, async (route) => {
    await code.promise
    await route.continue()
  })
  await beginIn(phone, /周砚秋/)
  await enter(phone, "消息", "起草催告函")
  await press(phone, "发送")
  await phone.getByRole("heading", { name: "起草催告函" }).waitFor()
  const question = phone.getByText("起草催告函", { exact: true }).last()
  await question.waitFor()
  const before = await question.boundingBox()
  code.resolve()
  await phone.getByRole("article", { name: "我" }).waitFor()
  expect(await question.boundingBox()).toEqual(before)
})

journey(
  "a question that follows another one in the same case outlasts the app",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox, sandbox.computers[0])
    await beginIn(phone, /周砚秋/)
    await enter(phone, "消息", "起草催告函")
    await press(phone, "发送")
    await phone.getByRole("heading", { name: "起草催告函" }).waitFor()
    await press(phone, "返回上一级")
    await press(phone, "新会话")
    await phone.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()
    await enter(phone, "消息", "再列一份证据目录")
    await untilKept(phone)
    await phone.goto(sandbox.app)
    await openConversations(phone)
    await press(phone, "新会话")
    await phone.getByRole("textbox", { name: "消息" }).getByText("再列一份证据目录").waitFor()
  }
)

journeyOnBoth(
  "a question waits in its field, with the reason, until the agent at the computer is signed in",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { nameTenancy, switchOn } = consoleOf(sandbox)
    await switchOn(office, "agent-signed-out")
    // No model was chosen for a new case yet.
    await nameTenancy(office, "")
    await nameTenancy(office, "溪午书店退租")
    await signInAndPair(phone, sandbox)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 溪午书店/ }).click()
    await press(phone, "问本案")
    await enter(phone, "消息", "租约到期了吗")
    await phone.getByText("没有可用的模型，请先在电脑上登录助手").last().waitFor()
    await switchOn(office)
    await phone.getByRole("button", { name: /^选择模型/ }).click()
    await reads(phone, "暂无可用模型")
    await press(phone, "刷新模型")
    await reads(phone, "梧岚 专业版")
    await press(phone, "完成")
    await press(phone, "发送")
    await phone.getByText(/^关于「溪午书店/).waitFor()
  }
)

journeyOnBoth(
  "a question waits for its case on a computer that keeps nothing outside of cases",
  async ({ phone, sandbox }) => {
    const home = sandbox.computers[1]!
    const { newPairingLink, toldLast } = consoleOf(sandbox)
    const elsewhere = await (await Phone.pair(await newPairingLink(home))).connect()
    const deletion = { type: "project.delete", projectId: "veskora-workbench", force: true }
    // A journey that is made again finds it deleted.
    await elsewhere
      .call("orchestration.dispatchCommand", { ...deletion, commandId: randomUUID() })
      .catch(() => undefined)
    elsewhere.close()

    await signInAndPair(phone, sandbox, home)
    await openTab(phone, "会话")
    await press(phone, "不问这台电脑")
    await enter(phone, "消息", "表决权怎么算")
    await press(phone, "添加附件")
    await phone.getByRole("button", { name: /^电脑/ }).last().click()
    await phone.getByRole("radio", { name: "家里的旧电脑" }).click()
    await reads(phone, "先选择案件，再提问")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^松庭茶业/ }).click()
    await phone.getByRole("button", { name: /^案件：松庭茶业/ }).waitFor()
    await press(phone, "发送")
    await phone.getByText(/^关于「松庭茶业/).waitFor()
    expect(await toldLast("orchestration.dispatchCommand thread.turn.start")).toMatchObject({
      message: { text: "表决权怎么算" },
      bootstrap: { createThread: { projectId: "股权-松庭茶业" } }
    })
  }
)
