import { randomUUID } from "node:crypto"
import type { Page } from "playwright-core"
import { expect } from "vitest"
import { Phone } from "../sandbox/computers/phone.testing.ts"
import type { SandboxReady } from "../sandbox/startSandbox.ts"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import {
  openConversations,
  pairAnother,
  phonesAt,
  signInAndPair,
  signInAndPairOverRelay
} from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { openCalculators, openTab, toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const beginIn = async (phone: AnyPhone, client: RegExp) => {
  await press(phone, "新会话")
  await phone.getByRole("button", { name: /^选择案件|^案件：/ }).click()
  await phone.getByRole("button", { name: client }).last().click()
  await phone.getByRole("button", { name: "不关联案件" }).waitFor()
}

const beginOutsideCases = async (phone: AnyPhone, sandbox: SandboxReady) => {
  await signInAndPair(phone, sandbox)
  await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
  await phone.goto(`${sandbox.app}/computer`)
  await press(phone, "新对话")
}

/** Asks something there, and opens the list of cases into which the conversation can be put. */
const askWhichCase = async (phone: AnyPhone) => {
  await enter(phone, "消息", "举证期限多长")
  await press(phone, "发送")
  await phone.getByText(/^关于「对话」/).waitFor()
  await press(phone, "会话设置")
  await press(phone, "加入案件")
}

const askAboutResult = async (phone: AnyPhone) => {
  await openCalculators(phone)
  await phone.getByRole("button", { name: /^诉讼费/ }).click()
  await enter(phone, "诉讼标的额", "300000")
  await press(phone, "查看明细")
  await press(phone, "问律助")
}

/** Pictures can be chosen that are read only when the journey wants it, as when a cloud drive hands them out. */
const readingSlowly = async (phone: Page) => {
  await phone.addInitScript(() => {
    const write = FileSystemWritableFileStream.prototype.write
    FileSystemWritableFileStream.prototype.write = async function (data) {
      if (data instanceof File)
        while (Reflect.get(globalThis, "slowFile") === data.name)
          await new Promise((resolve) => setTimeout(resolve, 50))
      return write.call(this, data)
    }
  })
  await phone.reload()
  const choose = async (name: string) => {
    await press(phone, "添加附件")
    const choosing = phone.waitForEvent("filechooser")
    await press(phone, "照片")
    await (await choosing).setFiles(photographOf(name))
  }
  return {
    choose,
    chooseSlowly: async (name: string) => {
      await phone.evaluate((slowFile) => void Object.assign(globalThis, { slowFile }), `${name}.png`)
      await choose(name)
    },
    finishReading: () => phone.evaluate(() => void Reflect.deleteProperty(globalThis, "slowFile")),
    attached: (name: string) =>
      phone.getByRole("button", { name: `移除 ${name}.png` }).filter({ visible: true })
  }
}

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

journeyOnBoth(
  "a task for a computer that is away is changed, and begins once when it is back",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { setAwake } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    await setAwake(office, false)
    await phone.getByText(/显示的是/).waitFor()

    await beginIn(phone, /林知夏/)
    await enter(phone, "消息", "准备仲裁开庭的提纲")
    await press(phone, "排队")
    await press(phone, "返回上一级")
    // What is half-written for one client stays out of another's case.
    await beginIn(phone, /周砚秋/)
    await enter(phone, "消息", "写给周砚秋")
    await press(phone, "返回上一级")
    await phone.goBack()
    await phone.getByRole("tab", { name: "案件" }).click()
    await press(phone, "打开案件 许青棠交通事故损害赔偿")
    await press(phone, "问本案")
    await phone.getByRole("button", { name: /^案件：许青棠/ }).waitFor()
    expect(await phone.getByText("写给周砚秋", { exact: true }).isVisible()).toBe(false)
    await phone.goBack()
    await phone.goBack()
    await openConversations(phone)

    await press(phone, "1 个待发送任务")
    await phone.getByRole("button", { name: "准备仲裁开庭的提纲", exact: true }).click()
    await phone.getByText("电脑离线，离开本页并连上后自动发出").first().waitFor()
    await enter(phone, "消息", "准备仲裁开庭的提纲，两页以内")
    await press(phone, "返回上一级")
    await phone.getByRole("button", { name: "准备仲裁开庭的提纲，两页以内", exact: true }).waitFor()
    await untilKept(phone)
    await phone.goto(sandbox.app)
    await openConversations(phone)
    await setAwake(office, true)
    await phone.getByRole("button", { name: /^准备仲裁开庭的提纲，两页以内，林知夏/ }).click()
    await phone.getByText(/^关于「林知夏/).waitFor()
    expect(await phone.getByText("准备仲裁开庭的提纲，两页以内", { exact: true }).count()).toBeGreaterThan(0)
    await press(phone, "返回上一级")
    await enter(phone, "搜索会话", "写给")
    await phone.getByRole("button", { name: "写给周砚秋", exact: true }).waitFor()
  }
)

journey(
  "a waiting task that is open after a new start goes out if its computer is back by then, but not in the middle of a sentence",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { setAwake, toldLast } = consoleOf(sandbox)
    const sentText = async () =>
      (await toldLast("orchestration.dispatchCommand thread.turn.start")).message.text
    const field = phone.getByRole("textbox", { name: "消息" })
    const queue = async (text: string) => {
      await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
      await setAwake(office, false)
      await phone.getByText(/显示的是/).waitFor()
      await beginIn(phone, /林知夏/)
      await enter(phone, "消息", text)
      await press(phone, "排队")
      await reads(phone, "待发送")
    }
    const wakeBeforeNewStart = async () => {
      await untilKept(phone)
      const address = phone.url()
      await phone.goto("about:blank")
      await setAwake(office, true)
      await phone.goto(address)
    }
    await signInAndPairOverRelay(phone, sandbox)
    await queue("准备仲裁开庭的提纲")
    await wakeBeforeNewStart()
    await phone.getByText(/^关于「林知夏/).waitFor()
    await phone.goto(sandbox.app)
    await openConversations(phone)

    await queue("列出证据")
    await enter(phone, "消息", "列出证据，不要写")
    await phone.getByText(/离开本页并连上后自动发出/).waitFor()
    await untilKept(phone)
    await phone.reload()
    await reads(phone, "待发送")
    // The start also saves what was changed in waiting tasks when the app ended.
    await phone.waitForTimeout(2000)
    await field.getByText("不要写").waitFor({ timeout: 5000 })
    await phone.getByRole("button", { name: /^选择模型/ }).click()
    await reads(phone, "会话设置")
    await untilKept(phone)
    await phone.reload()
    // A model that is chosen now is for this task again.
    await field.getByText("不要写").waitFor()
    await phone.getByRole("button", { name: /^选择模型/ }).click()
    await phone.getByText("梧岚 快速版", { exact: true }).click()
    await press(phone, "保存会话设置")
    await phone.getByRole("button", { name: /^选择模型.*梧岚 快速版/ }).waitFor()
    await wakeBeforeNewStart()
    await field.getByText("不要写").waitFor()
    while ((await phonesAt(sandbox, office)) === 0) await phone.waitForTimeout(100)
    // If the task were sent by itself, that would have happened by now.
    await phone.waitForTimeout(3000)
    expect(await sentText()).toBe("准备仲裁开庭的提纲")
    await enter(phone, "消息", "列出证据，不要写底线")
    await press(phone, "开始任务")
    await expect.poll(sentText).toBe("列出证据，不要写底线")
  }
)

journeyOnBoth(
  "a waiting task that was being changed when the app ended says so, and goes out once that is finished",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { breakComputer, countFromNow, setAwake, toldLast } = consoleOf(sandbox)
    const call = "orchestration.dispatchCommand thread.turn.start"
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    await setAwake(office, false)
    await phone.getByText(/显示的是/).waitFor()
    await beginIn(phone, /林知夏/)
    await enter(phone, "消息", "列出证据")
    await press(phone, "排队")
    await reads(phone, "待发送")
    await press(phone, "返回上一级")
    await press(phone, "1 个待发送任务")
    // The computer goes away before it answers.
    await breakComputer(office, { call, as: "silence" })
    await setAwake(office, true)
    await phone.getByText(/正在发送/).waitFor()
    await phone.waitForTimeout(1000)
    await setAwake(office, false)
    await breakComputer(office)
    await phone.getByText(/可能已送到/).waitFor()
    await phone.getByRole("button", { name: "列出证据", exact: true }).click()
    await enter(phone, "消息", "列出证据，不要写")
    await untilKept(phone)
    const sent = await countFromNow(call)
    await phone.goto(sandbox.app)
    await openConversations(phone)
    await setAwake(office, true)
    while ((await phonesAt(sandbox, office)) === 0) await phone.waitForTimeout(100)
    // If the task were sent by itself, that would have happened by now.
    await phone.waitForTimeout(3000)
    expect(await sent()).toBe(0)
    await press(phone, "1 个待发送任务")
    await phone.getByText(/还没改完，打开后发送/).waitFor()
    await phone.getByRole("button", { name: "列出证据", exact: true }).click()
    await phone.getByRole("textbox", { name: "消息" }).getByText("不要写").waitFor()
    await reads(phone, "离开本页后自动发出")
    // What she has deleted is not sent.
    await enter(phone, "消息", "")
    await phone.getByText("离开本页后自动发出", { exact: true }).waitFor({ state: "detached" })
    await press(phone, "返回上一级")
    await phone.getByText(/还没改完，打开后发送/).waitFor()
    await phone.waitForTimeout(1000)
    expect(await sent()).toBe(0)
    await phone.getByRole("button", { name: "列出证据", exact: true }).click()
    await enter(phone, "消息", "列出证据，不要写底线")
    await press(phone, "返回上一级")
    await expect.poll(sent).toBe(1)
    expect(await toldLast(call)).toMatchObject({ message: { text: "列出证据，不要写底线" } })
  }
)

journeyOnBoth(
  "a waiting task whose case is gone begins in the one that is chosen for it",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { nameTenancy, setAwake, toldLast } = consoleOf(sandbox)
    await nameTenancy(office, "溪午书店退租")
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    await beginIn(phone, /^溪午书店/)
    await setAwake(office, false)
    await enter(phone, "消息", "起草催告函")
    await press(phone, "排队")
    await press(phone, "返回上一级")
    await press(phone, "1 个待发送任务")
    await phone.getByRole("button", { name: "起草催告函", exact: true }).click()
    await phone.getByText("电脑离线，离开本页并连上后自动发出").first().waitFor()
    await setAwake(office, true)
    await nameTenancy(office, "")
    await phone.getByRole("button", { name: "选择案件", exact: true }).waitFor()
    // Without a case it does not go out.
    expect(await phone.getByText("离开本页后自动发出", { exact: true }).count()).toBe(0)
    await press(phone, "选择案件")
    await phone
      .getByRole("button", { name: /^周砚秋/ })
      .last()
      .dblclick()
    await reads(phone, "离开本页后自动发出")
    await press(phone, "返回上一级")
    await expect
      .poll(() => toldLast("orchestration.dispatchCommand thread.turn.start"))
      .toMatchObject({
        message: { text: "起草催告函" },
        bootstrap: { createThread: { projectId: "民间借贷-周砚秋" } }
      })
    await nameTenancy(office, "溪午书店退租")
  }
)

journeyOnAndroidAlone(
  "a question that is begun above a waiting task of another client does not send that task into the other case",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { setAwake } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    await setAwake(office, false)
    await phone.getByText(/显示的是/).waitFor()
    await beginIn(phone, /林知夏/)
    await enter(phone, "消息", "我方底线是18万元")
    await press(phone, "排队")
    await phone.getByText("电脑离线，连上后自动发出").first().waitFor()

    phone.followLink("?tab=cases")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(phone, "问本案")
    await phone.getByRole("button", { name: /^案件：沈采薇/ }).waitFor()
    await enter(phone, "消息", "抚养费怎么算")
    await press(phone, "排队")
    await reads(phone, "待发送")
    for (const _ of ["the task", "the case", "the cases"]) await phone.goBack()
    await phone.getByRole("textbox", { name: "消息" }).getByText("我方底线是18万元").waitFor()
    await setAwake(office, true)
    await phone.getByText(/^关于「林知夏/).waitFor()
    await press(phone, "返回上一级")
    await phone.getByRole("button", { name: /^抚养费怎么算，沈采薇/ }).waitFor()
  }
)

journeyOnAndroidAlone(
  "a waiting task is not sent while its model is chosen, nor in the middle of a sentence when a link leads elsewhere",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { setAwake, toldLast } = consoleOf(sandbox)
    const told = () => toldLast("orchestration.dispatchCommand thread.turn.start")
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    await setAwake(office, false)
    await phone.getByText(/显示的是/).waitFor()
    await beginIn(phone, /林知夏/)
    await enter(phone, "消息", "准备仲裁开庭的提纲")
    await press(phone, "排队")
    await phone.getByText("电脑离线，连上后自动发出").first().waitFor()
    const before = await told()
    await phone.getByRole("button", { name: /^选择模型/ }).click()
    await reads(phone, "会话设置")
    await setAwake(office, true)
    while ((await phonesAt(sandbox, office)) === 0) await phone.waitForTimeout(100)
    // If the task were sent by itself, that would have happened by now.
    await phone.waitForTimeout(3000)
    await phone.getByText("梧岚 快速版", { exact: true }).click()
    await press(phone, "保存会话设置")

    await enter(phone, "消息", "准备仲裁开庭的提纲，不要写")
    phone.followLink("?tab=cases")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).waitFor()
    await phone.waitForTimeout(3000)
    expect(await told()).toEqual(before)
    await phone.goBack()
    await phone.getByRole("textbox", { name: "消息" }).getByText("不要写").waitFor()
    await enter(phone, "消息", "准备仲裁开庭的提纲，不要写底线")
    await press(phone, "开始任务")
    await phone.getByText(/^关于「林知夏/).waitFor()
    expect(await told()).toMatchObject({
      message: { text: "准备仲裁开庭的提纲，不要写底线" },
      bootstrap: { createThread: { projectId: "劳动争议-林知夏" } }
    })
  }
)

journeyOnAndroidAlone(
  "a waiting task that the lawyer only looks at goes out once she puts the phone away, or has chosen no photograph",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { setAwake } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    const chooseNoPhotograph = async () => {
      await press(phone, "添加附件")
      await phone.waitForTimeout(1000)
      const choosing = phone.waitForEvent("filechooser")
      await press(phone, "照片")
      await phone.waitForTimeout(1000)
      await (await choosing).setFiles([])
    }
    for (const lookAway of [() => phone.leaveFor(1000), chooseNoPhotograph]) {
      await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
      await setAwake(office, false)
      await phone.getByText(/显示的是/).waitFor()
      await beginIn(phone, /林知夏/)
      await enter(phone, "消息", "准备仲裁开庭的提纲")
      await press(phone, "排队")
      const away = phone.getByText("电脑离线，连上后自动发出").first()
      await away.waitFor()
      await phone.getByRole("textbox", { name: "消息" }).click()
      await setAwake(office, true)
      await away.waitFor({ state: "detached" })
      await lookAway()
      await phone.getByText(/^关于「林知夏/).waitFor()
      await press(phone, "返回上一级")
    }
  }
)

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

journeyOnBoth("what was asked outside of any case is filed in one", async ({ phone, sandbox }) => {
  await beginOutsideCases(phone, sandbox)
  await askWhichCase(phone)
  // The computer files it, and the phone does not get the answer.
  const call = "veskora.thread.addToProject"
  await consoleOf(sandbox).breakComputer(sandbox.computers[0]!, { call, as: "drop-after", times: 1 })
  await phone.getByRole("button", { name: /^周砚秋/ }).click()
  await phone.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()
})

journeyOnBoth(
  "while nobody knows whether a conversation is in its case, that is said, and it can be chosen again",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { breakComputer, countFromNow, setAwake } = consoleOf(sandbox)
    await beginOutsideCases(phone, sandbox)
    await askWhichCase(phone)
    const call = "veskora.thread.addToProject"
    const asked = await countFromNow(call)
    await breakComputer(office, { call, as: "drop-after", times: 1 })
    await phone.getByRole("button", { name: /^周砚秋/ }).click()
    while ((await asked()) === 0) await phone.waitForTimeout(20)
    await setAwake(office, false)
    await reads(phone, "没有收到电脑的确认")
    await press(phone, "知道了")
    await setAwake(office, true)
    while ((await phonesAt(sandbox, office)) === 0) await phone.waitForTimeout(100)
    await phone.getByRole("button", { name: /^周砚秋/ }).click()
    await phone.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()
  }
)

journeyOnBoth(
  "what an agent wrote before its conversation was filed in a case is still found, and no other paper of that name",
  async ({ phone, sandbox }) => {
    await beginOutsideCases(phone, sandbox)
    const draft = phone.getByRole("button", { name: /律师函（初稿）/ }).last()
    for (const [question, end] of [
      ["看看排版", phone.getByRole("link", { name: "书记员" }).last()],
      ["起草一份函件", draft]
    ] as const) {
      await enter(phone, "消息", question)
      await press(phone, "发送")
      await end.waitFor()
      await phone.getByRole("button", { name: "停止助手" }).waitFor({ state: "detached" })
    }
    await press(phone, "会话设置")
    await press(phone, "加入案件")
    await phone.getByRole("button", { name: /^周砚秋/ }).click()
    await phone.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()

    await draft.click()
    await reads(phone, "致：相对方")
    await press(phone, "返回上一级")
    // The case has one, too.
    await phone.getByRole("link", { name: "转账记录.txt" }).last().click()
    await reads(phone, "文件不存在或已被移动")

    await phone.goto(sandbox.app)
    await openConversations(phone)
    await phone.getByRole("button", { name: /^看看排版/ }).click()
    await phone.getByRole("button", { name: "借条，2022年12月8日" }).click()
    await phone.getByText(/veskora-workbench.证据.借条扫描件.png$/).waitFor()
  }
)

journey(
  "what an agent wrote in a case opens on a phone that did not hear of the conversation's move there until then",
  async ({ phone, sandbox, tablet }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    await phone.goto(`${sandbox.app}/computer`)
    await press(phone, "新对话")
    await enter(phone, "消息", "先看看材料")
    await press(phone, "发送")
    await phone.getByRole("button", { name: "停止助手" }).waitFor()
    await phone.getByRole("button", { name: "停止助手" }).waitFor({ state: "detached" })
    await untilKept(phone)
    await phone.goto("about:blank")

    await signInAndPair(tablet, sandbox)
    await tablet.getByRole("button", { name: /^先看看材料/ }).click()
    await press(tablet, "会话设置")
    await press(tablet, "加入案件")
    await tablet
      .getByRole("button", { name: /^周砚秋/ })
      .last()
      .click()
    await tablet.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()
    await enter(tablet, "消息", "起草一份函件")
    await press(tablet, "发送")
    await tablet
      .getByRole("button", { name: /律师函（初稿）/ })
      .last()
      .waitFor()
    await tablet.getByRole("button", { name: "停止助手" }).waitFor({ state: "detached" })

    await phone.goto(sandbox.app)
    await openConversations(phone)
    await phone.getByRole("button", { name: /^先看看材料/ }).click()
    await phone
      .getByRole("link", { name: /律师函（初稿）/ })
      .last()
      .click()
    await reads(phone, "致：相对方")
  }
)

journey("a case stays under the finger while an agent works in another one", async ({ phone, sandbox }) => {
  const [office] = sandbox.computers
  await signInAndPair(phone, sandbox, office)
  await phone.goto(`${sandbox.app}/threads/${office!.environmentId}/veskora-workbench-1`)
  await press(phone, "会话设置")
  await press(phone, "加入案件")
  const wanted = phone.getByRole("button", { name: /^周砚秋/ })
  await wanted.waitFor()
  const before = await wanted.boundingBox()

  const elsewhere = await Phone.pair(await consoleOf(sandbox).newPairingLink(office!))
  const socket = await elsewhere.connect()
  await socket.call("orchestration.dispatchCommand", {
    type: "thread.turn.start",
    commandId: randomUUID(),
    threadId: "著作权-南枝文创-1",
    message: { messageId: randomUUID(), role: "user", text: "继续", attachments: [] },
    runtimeMode: "full-access",
    interactionMode: "default",
    createdAt: new Date().toISOString()
  })
  socket.close()
  await phone.getByRole("button", { name: /^南枝文创.*刚刚/ }).waitFor()
  expect(await wanted.boundingBox()).toEqual(before)
})

journeyOnBoth(
  "a question keeps its text and its files, whether it is asked in a case or not",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    await press(phone, "新会话")
    await enter(phone, "消息", "这张借条有效吗")
    await press(phone, "添加附件")
    const choosing = phone.waitForEvent("filechooser")
    await press(phone, "文件")
    const text = { name: "传票.txt", mimeType: "text/plain", buffer: Buffer.from("十二月二十九日开庭") }
    await (await choosing).setFiles([photographOf("借条"), text])
    const onComputer = (name: string) => phone.getByRole("button", { name: new RegExp(`^移除.*${name}`) })
    await onComputer("借条").waitFor()

    const field = phone.getByRole("textbox", { name: "消息" })
    await press(phone, "选择案件")
    await phone
      .getByRole("button", { name: /^周砚秋/ })
      .last()
      .dblclick()
    await press(phone, "不关联案件")
    await phone
      .getByText(/^已识别 \d+ 字$/)
      .last()
      .waitFor()
    expect(await field.innerText()).toBe("这张借条有效吗")

    await press(phone, "选择案件")
    await phone
      .getByRole("button", { name: /^周砚秋/ })
      .last()
      .click()
    await onComputer("借条").waitFor()

    await untilKept(phone)
    await phone.goto(`${sandbox.app}/chat`)
    await onComputer("借条").waitFor()
    expect(await field.innerText()).toBe("这张借条有效吗")
    await press(phone, "发送")
    await phone.getByText(/^附件我看过了（传票\.txt.借条\.png）。内容与「周砚秋/).waitFor()
  }
)

journeyOnBoth(
  "a question that was begun in a case stays with it while another client's is looked up, and after a new start",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await toMainTabs(phone)
    await phone.getByRole("tab", { name: "会话" }).click()
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    const isAbout = (client: string) =>
      phone.getByRole("button", { name: new RegExp(`^案件：${client}`) }).waitFor()
    await isAbout("溪午书店")

    await phone.getByRole("tab", { name: "案件" }).click()
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await phone.getByRole("tab", { name: /^材料/ }).click()
    await phone.getByRole("button", { name: /^谈话记录/ }).click()
    await press(phone, "问这份")
    await isAbout("沈采薇")
    // The screen offers the case that was worked on last.
    await phone
      .getByRole("button", { name: /^打开案件 (?!沈采薇)/ })
      .last()
      .click()
    await press(phone, "问本案")
    await isAbout("(?!沈采薇)")
    await phone.goBack()
    await phone.getByRole("button", { name: "问本案" }).waitFor()
    await phone.goBack()
    await isAbout("沈采薇")
    const field = phone.getByRole("textbox", { name: "消息" }).last()
    await expect.poll(() => field.innerText()).toContain("关于《谈话记录》，")

    const { environmentId } = sandbox.computers[0]!
    const about = new URLSearchParams({ environmentId, projectId: "离婚-沈采薇" })
    await phone.goto(`${sandbox.app}/chat?${about}`)
    await isAbout("沈采薇")
    await press(phone, "不关联案件")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^林知夏/ }).click()
    await isAbout("林知夏")
  }
)

journeyOnBoth(
  "what is half-written about a client is in the field again when the client's case is chosen for the next question",
  async ({ phone, sandbox }) => {
    const field = phone.getByRole("textbox", { name: "消息" }).last()
    const isAbout = (client: string) =>
      phone.getByRole("button", { name: new RegExp(`^案件：${client}`) }).waitFor()
    const write = async (client: string, text: string) => {
      await openTab(phone, "案件")
      await phone.getByRole("button", { name: new RegExp(`^打开案件 ${client}`) }).click()
      await press(phone, "问本案")
      await isAbout(client)
      await enter(phone, "消息", text)
      await phone.goBack()
      await phone.getByRole("button", { name: "问本案" }).waitFor()
      await phone.goBack()
      await openTab(phone, "会话")
    }
    const choose = async (client: string) => {
      await phone.getByRole("button", { name: /^选择案件|^案件：/ }).click()
      await phone
        .getByRole("button", { name: new RegExp(`^${client}`) })
        .last()
        .click()
      await isAbout(client)
    }
    await signInAndPair(phone, sandbox)
    await write("沈采薇", "抚养费怎么算")
    await choose("溪午书店")
    // A model that is chosen before anything is written is no question yet.
    await phone.getByRole("button", { name: /^选择模型/ }).click()
    await phone.getByText("梧岚 快速版", { exact: true }).click()
    await press(phone, "保存会话设置")
    await choose("沈采薇")
    await field.getByText("抚养费怎么算").waitFor()

    // A question that comes from the phone stays by itself, and takes nothing along to the next client.
    await press(phone, "不关联案件")
    await write("沈采薇", "我方底线是18万元")
    await choose("沈采薇")
    await choose("林知夏")
    await field.getByText("抚养费怎么算").waitFor()
    expect(await field.innerText()).toBe("抚养费怎么算")
    await choose("沈采薇")
    expect(await field.innerText()).toBe("抚养费怎么算")
  }
)

journeyOnAndroidAlone(
  "what is chosen above a question about a case, where a notification has led, is not chosen for that question",
  async ({ phone, sandbox }) => {
    const isAbout = (client: string) =>
      phone.getByRole("button", { name: new RegExp(`^案件：${client}`) }).waitFor()
    await signInAndPair(phone, sandbox)
    await openTab(phone, "会话")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await isAbout("溪午书店")
    await phone.getByRole("tab", { name: "案件" }).click()
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(phone, "问本案")
    await isAbout("沈采薇")
    await enter(phone, "消息", "抚养费怎么算")

    phone.followLink("?tab=cases")
    await phone.getByRole("tab", { name: "会话" }).click()
    await isAbout("溪午书店")
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).click()
    await phone.getByRole("button", { name: /^林知夏/ }).click()
    await isAbout("林知夏")
    await phone.goBack()
    await phone.goBack()
    await isAbout("沈采薇")
    await phone.getByRole("textbox", { name: "消息" }).getByText("抚养费怎么算").waitFor()
  }
)

journey(
  "what is written beside the list after its draft was deleted there is still in the field after a new start",
  async ({ sandbox, tablet }) => {
    await signInAndPair(tablet, sandbox)
    const field = tablet.getByRole("textbox", { name: "消息" })
    await tablet.getByRole("button", { name: "选择案件" }).click()
    await tablet
      .getByRole("button", { name: /^沈采薇/ })
      .last()
      .click()
    await tablet.getByRole("button", { name: /^案件：沈采薇/ }).waitFor()
    await field.fill("抚养费怎么算")
    await enter(tablet, "搜索会话", "抚养费怎么算")
    await press(tablet, "更多：抚养费怎么算")
    await tablet.getByRole("menuitem", { name: "放弃" }).click()
    await press(tablet, "放弃")
    await expect.poll(() => field.innerText()).not.toContain("抚养费")
    await field.fill("探望时间怎么定")
    await untilKept(tablet)
    await tablet.reload()
    await field.getByText("探望时间怎么定").waitFor()
  }
)

journeyOnAndroidAlone(
  "what is being chosen for a question when a notification leads to another client is still chosen for that question",
  async ({ phone, sandbox }) => {
    const { toldLast } = consoleOf(sandbox)
    const isAbout = (client: string) =>
      phone.getByRole("button", { name: new RegExp(`^案件：${client}`) }).waitFor()
    const askAbout = async (client: string, text: string) => {
      await phone
        .getByRole("button", { name: new RegExp(`^打开案件 ${client}`) })
        .last()
        .click()
      await press(phone, "问本案")
      await isAbout(client)
      await enter(phone, "消息", text)
    }
    const askAboveAndReturn = async (client: string, text: string) => {
      phone.followLink("?tab=cases")
      await askAbout(client, text)
      await phone.goBack()
      await phone.getByRole("button", { name: "问本案" }).waitFor()
      await phone.goBack()
      await phone.getByRole("tab", { name: "案件" }).waitFor()
      await phone.goBack()
    }
    await signInAndPair(phone, sandbox)
    await openTab(phone, "案件")
    await askAbout("沈采薇", "抚养费怎么算")
    await phone.getByRole("button", { name: /^选择模型/ }).click()
    await phone.getByText("梧岚 快速版", { exact: true }).click()
    await askAboveAndReturn("林知夏", "我方底线是18万元")
    await phone.getByRole("button", { name: "保存会话设置", exact: true }).dblclick()
    await phone.getByRole("button", { name: /^选择模型.*梧岚 快速版/ }).waitFor()

    await phone.getByRole("button", { name: /^案件：沈采薇/ }).click()
    await reads(phone, "选择案件")
    await askAboveAndReturn("许青棠", "误工费怎么算")
    await phone
      .getByRole("button", { name: /^周砚秋/ })
      .last()
      .click()
    await isAbout("周砚秋")
    await press(phone, "发送")
    await phone.getByText(/^关于「周砚秋/).waitFor()
    expect(await toldLast("orchestration.dispatchCommand thread.turn.start")).toMatchObject({
      message: { text: "抚养费怎么算" },
      modelSelection: { model: "wulan-fast" },
      bootstrap: { createThread: { projectId: "民间借贷-周砚秋" } }
    })
  }
)

journeyOnAndroidAlone(
  "a question that is begun on the page of a computer takes along nothing that is half-written about another client",
  async ({ phone, sandbox }) => {
    const field = phone.getByRole("textbox", { name: "消息" }).last()
    const askAbout = async (client: string, text: string) => {
      await openTab(phone, "案件")
      await phone.getByRole("button", { name: new RegExp(`^打开案件 ${client}`) }).click()
      await press(phone, "问本案")
      await phone.getByRole("button", { name: new RegExp(`^案件：${client}`) }).waitFor()
      await enter(phone, "消息", text)
      await phone.goBack()
      await phone.getByRole("button", { name: "问本案" }).waitFor()
      await phone.goBack()
    }
    const beginAtComputer = async (client: string) => {
      phone.followLink("computer?tab=cases")
      await phone.getByRole("button", { name: "新对话", exact: true }).dblclick()
      await phone
        .getByRole("button", { name: new RegExp(`^${client}`) })
        .last()
        .click()
      await phone.getByRole("button", { name: new RegExp(`^案件：${client}`) }).waitFor()
      await phone.waitForTimeout(1000)
      return field.innerText()
    }
    await signInAndPair(phone, sandbox)
    await askAbout("林知夏", "仲裁时效")
    await askAbout("沈采薇", "我方底线是18万元")
    expect(await beginAtComputer("林知夏")).toBe("仲裁时效")
    await phone.goBack()
    await phone.getByRole("button", { name: "新对话", exact: true }).waitFor()

    const openPhonesField = async () => {
      await openTab(phone, "会话")
      await phone.getByRole("button", { name: /^选择案件|^案件：/ }).click()
      await phone.getByText("不需要电脑", { exact: true }).click()
    }
    await openPhonesField()
    await enter(phone, "消息", "沈律师的客户最多付20万元")
    expect(await beginAtComputer("许青棠")).toBe("")
    await phone.goBack()
    await openPhonesField()
    await field.getByText("最多付20万元").waitFor()
  }
)

journeyOnBoth(
  "a question keeps its case where the lawyer chooses the computer that gets it anyway",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await pairAnother(phone, sandbox, sandbox.computers[1]!)
    const chooseComputer = async () => {
      await press(phone, "添加附件")
      await phone.getByRole("button", { name: /^电脑/ }).last().click()
    }
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(phone, "问本案")
    const ofCase = phone.getByRole("button", { name: /^案件：沈采薇/ })
    await ofCase.waitFor()
    await chooseComputer()
    // The second press still meets the list, which is on its way out.
    await phone.getByRole("radio", { name: "办公室电脑", checked: true }).dblclick()
    await ofCase.waitFor()
    // The phone itself answers now.
    await press(phone, "不关联案件")
    await chooseComputer()
    await phone.getByRole("radio", { name: "办公室电脑", checked: false }).click()
    await phone.getByRole("button", { name: "电脑：办公室电脑" }).waitFor()
  }
)

journeyOnAndroidAlone(
  "what a question is to be about still stands in its field after a notification has led elsewhere",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "会话")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await phone.getByRole("tab", { name: "案件" }).click()
    await phone.getByRole("button", { name: /^打开案件 周砚秋/ }).click()
    await phone.getByRole("tab", { name: /^材料/ }).click()
    await phone.getByRole("button", { name: /^起诉状/ }).click()
    await press(phone, "问这份")
    const about = phone.getByRole("textbox", { name: "消息" }).getByText("关于《起诉状》，")
    await about.waitFor()
    phone.followLink("?tab=cases")
    await phone.getByRole("tab", { name: "会话" }).click()
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
    await phone.goBack()
    await phone.goBack()
    await phone.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()
    await about.waitFor()
  }
)

journeyOnBoth(
  "the case of the next question stays while the result of a calculator is asked about",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "会话")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
    await askAboutResult(phone)
    // The figures belong to no case. What she chooses for them is for them alone.
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^沈采薇/ }).click()
    await phone.getByRole("button", { name: /^案件：沈采薇/ }).waitFor()
    await press(phone, "不关联案件")
    await phone.getByRole("button", { name: "选择案件" }).waitFor()
    await press(phone, "发送")
    await phone.getByRole("button", { name: "会话设置" }).waitFor()
    await openTab(phone, "会话")
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
  }
)

journey(
  "a question that is begun by two quick presses leaves the next one with its client",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "会话")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
    await phone.getByRole("tab", { name: "案件" }).click()
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await phone.getByRole("tab", { name: /^材料/ }).click()
    await phone.getByRole("button", { name: /^谈话记录/ }).click()
    // The second press still meets the page that is just being covered.
    await phone.getByRole("button", { name: "问这份", exact: true }).evaluate(async (button: HTMLElement) => {
      button.click()
      await new Promise((resolve) => setTimeout(resolve, 200))
      button.click()
    })
    await phone.getByRole("button", { name: /^案件：沈采薇/ }).waitFor()
    await phone.goBack()
    await phone.getByRole("button", { name: "问这份", exact: true }).waitFor()
    await phone.goBack()
    await phone.getByRole("button", { name: /^谈话记录/ }).waitFor()
    await phone.goBack()
    await phone.getByRole("tab", { name: "会话" }).click()
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
    const field = phone.getByRole("textbox", { name: "消息" })
    expect(await field.innerText()).not.toContain("谈话记录")
  }
)

journey(
  "a picture that is still being read goes with the question for which it was chosen",
  async ({ phone, sandbox }) => {
    const { attached, chooseSlowly, finishReading } = await readingSlowly(phone)
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "会话")
    await enter(phone, "消息", "租约到期了吗")
    await chooseSlowly("书店的租约")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
    // Without its picture, the question does not go out.
    expect(await phone.getByRole("button", { name: "正在读取图片" }).last().isDisabled()).toBe(true)
    await finishReading()
    await attached("书店的租约").waitFor()
    await press(phone, "不关联案件")
    await attached("书店的租约").waitFor()

    // Another question begins in the same field.
    await chooseSlowly("书店的收据")
    await askAboutResult(phone)
    await phone
      .getByText(/「诉讼费」/)
      .last()
      .waitFor()
    await finishReading()
    await phone.getByRole("button", { name: "发送", exact: true }).waitFor()
    expect(await attached("书店的收据").count()).toBe(0)
    await openTab(phone, "会话")
    await attached("书店的收据").waitFor()
    await attached("书店的租约").waitFor()
    expect(await phone.getByRole("textbox", { name: "消息" }).innerText()).toBe("租约到期了吗")
  }
)

journey(
  "a picture that is still being read does not come into another client's question, and takes none of that one's along",
  async ({ phone, sandbox }) => {
    const { attached, choose, chooseSlowly, finishReading } = await readingSlowly(phone)
    const askIn = async (client: string) => {
      await phone.getByRole("tab", { name: "案件" }).click()
      await phone.getByRole("button", { name: new RegExp(`^打开案件 ${client}`) }).click()
      await press(phone, "问本案")
      await phone.getByRole("button", { name: new RegExp(`^案件：${client}`) }).waitFor()
    }
    const backToPhone = async () => {
      await phone.goBack()
      await phone.getByRole("button", { name: "问本案" }).waitFor()
      await phone.goBack()
      await phone.getByRole("tab", { name: "会话" }).click()
    }
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "会话")
    await chooseSlowly("书店的租约")
    await askIn("沈采薇")
    await enter(phone, "消息", "抚养费怎么算")
    await press(phone, "不关联案件")
    await finishReading()
    await phone.getByRole("button", { name: "发送", exact: true }).last().waitFor()
    expect(await attached("书店的租约").count()).toBe(0)
    await backToPhone()
    await attached("书店的租约").waitFor()

    await askIn("沈采薇")
    await enter(phone, "消息", "流水说明什么")
    await chooseSlowly("沈采薇的流水")
    await press(phone, "不关联案件")
    await backToPhone()
    await askIn("溪午书店")
    await choose("书店的收据")
    await attached("书店的收据").waitFor()
    await finishReading()
    await backToPhone()
    await attached("沈采薇的流水").waitFor()
    expect(await attached("书店的收据").count()).toBe(0)
  }
)

journey(
  "whoever asks the phone about a result finds her case chosen after it, with what is half-written there",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "会话")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await enter(phone, "消息", "租约到期了吗")
    await askAboutResult(phone)
    await phone.getByRole("button", { name: "选择案件" }).waitFor()
    await untilKept(phone)
    await phone.reload()
    await phone.getByRole("button", { name: "选择案件" }).waitFor()
    await openTab(phone, "会话")
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
    await phone.getByRole("textbox", { name: "消息" }).getByText("租约到期了吗").waitFor()
  }
)

journey(
  "a question that was taken out of a case is there after a new start, and about no client",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await toMainTabs(phone)
    await phone.getByRole("tab", { name: "案件" }).click()
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(phone, "问本案")
    await phone.getByRole("button", { name: /^案件：沈采薇/ }).waitFor()
    await enter(phone, "消息", "诉讼时效是几年")
    await press(phone, "不关联案件")
    await phone.getByRole("button", { name: "选择案件" }).waitFor()
    await untilKept(phone)
    await phone.reload()
    await phone.getByRole("textbox", { name: "消息" }).getByText("诉讼时效是几年").waitFor()
    await phone.getByRole("button", { name: "选择案件" }).waitFor()
  }
)

journey(
  "a question is there when the page is loaded again while its case is being chosen, and goes to the one that is chosen then",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await openTab(phone, "案件")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(phone, "问本案")
    await enter(phone, "消息", "诉讼时效是几年")
    await phone.getByRole("button", { name: /^案件：沈采薇/ }).click()
    await phone.getByRole("button", { name: /^溪午书店/ }).waitFor()
    await untilKept(phone)
    await phone.reload()
    await phone.getByRole("button", { name: /^案件：沈采薇/ }).click()
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
    await phone.getByRole("textbox", { name: "消息" }).getByText("诉讼时效是几年").waitFor()
    await press(phone, "返回上一级")
    await phone.getByRole("button", { name: "问本案" }).waitFor()
    await phone.goto(sandbox.app)
    await openTab(phone, "会话")
    await phone.getByRole("button", { name: "选择案件" }).waitFor()
  }
)

journey(
  "a question about a case that the phone has not heard of yet is not asked outside of it, and is not lost if there is none",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { setAwake } = consoleOf(sandbox)
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    await untilKept(phone)
    await setAwake(office, false)
    await phone.getByText(/显示的是/).waitFor()
    const about = new URLSearchParams({ environmentId: office.environmentId, projectId: "新收的案件" })
    await phone.goto(`${sandbox.app}/chat?${about}`)
    await enter(phone, "消息", "列出证据目录")
    await reads(phone, "连上电脑后，才能在这里提问")
    await setAwake(office, true)
    await phone.getByRole("button", { name: "电脑：办公室电脑" }).waitFor()
    await phone.getByRole("textbox", { name: "消息" }).getByText("列出证据目录").waitFor()
  }
)

journeyOnBoth(
  "a question that is taken out of its case does not go out with what is half-written about another client",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "会话")
    const field = phone.getByRole("textbox", { name: "消息" })
    const note = phone.getByRole("button", { name: "移除 借条.png" })
    await enter(phone, "消息", "这张借条有效吗")
    await press(phone, "添加附件")
    const choosing = phone.waitForEvent("filechooser")
    await press(phone, "照片")
    await (await choosing).setFiles(photographOf("借条"))
    await note.waitFor()

    await phone.getByRole("tab", { name: "案件" }).click()
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(phone, "问本案")
    await phone.getByRole("button", { name: /^案件：沈采薇/ }).waitFor()
    await enter(phone, "消息", "抚养费怎么算")
    await press(phone, "不关联案件")
    await phone.getByRole("button", { name: "选择案件" }).last().waitFor()
    await expect.poll(() => field.last().innerText()).toBe("抚养费怎么算")
    await press(phone, "发送")
    await phone.getByText(/^关于「抚养费怎么算」/).waitFor()

    await phone.goto(sandbox.app)
    await openTab(phone, "会话")
    await note.waitFor()
    expect(await field.innerText()).toBe("这张借条有效吗")
  }
)

journeyOnBoth(
  "whoever leaves a question without a case unsent is told that it stands below what was half-written",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "会话")
    await enter(phone, "消息", "这张借条有效吗")
    await phone.getByRole("tab", { name: "案件" }).click()
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).click()
    await press(phone, "问本案")
    await phone.getByRole("button", { name: /^案件：沈采薇/ }).waitFor()
    await enter(phone, "消息", "抚养费怎么算")
    await press(phone, "不关联案件")
    await phone.getByRole("button", { name: "选择案件" }).last().waitFor()
    await phone.goBack()
    await reads(phone, "没发出的问题接在原来没写完的内容后面")
    await phone.getByRole("button", { name: "问本案" }).waitFor()
    await phone.goBack()
    await phone.getByRole("tab", { name: "会话" }).click()
    const field = phone.getByRole("textbox", { name: "消息" }).last()
    await expect.poll(() => field.innerText()).toMatch(/^这张借条有效吗\s+抚养费怎么算$/)
  }
)

journeyOnBoth(
  "what was half-written for the phone is there again once the question that was taken out of a case is deleted",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    await openTab(phone, "会话")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
    await askAboutResult(phone)
    await phone.getByRole("button", { name: "选择案件" }).waitFor()
    await enter(phone, "消息", "诉讼费谁来出")
    await openTab(phone, "会话")
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
    await enter(phone, "消息", "租约到期了吗")
    await press(phone, "不关联案件")
    await phone.getByRole("button", { name: "选择案件" }).waitFor()
    await enter(phone, "消息", "")
    await phone.getByRole("tab", { name: "案件" }).click()
    await phone.getByRole("tab", { name: "会话" }).click()
    const field = phone.getByRole("textbox", { name: "消息" })
    await expect.poll(() => field.innerText()).toBe("诉讼费谁来出")
  }
)

journeyOnBoth(
  "a question for a case that was deleted at the computer does not seem to be about one",
  async ({ phone, sandbox }) => {
    await signInAndPairOverRelay(phone, sandbox)
    const { environmentId } = sandbox.computers[0]!
    const deleted = new URLSearchParams({ environmentId, projectId: "已结案-陈砚" })
    await phone.goto(`${sandbox.app}/chat?${deleted}`)
    await phone.getByRole("button", { name: /^电脑：办公室电脑/ }).waitFor()
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^溪午书店/ }).click()
    await phone.getByRole("button", { name: /^案件：溪午书店/ }).waitFor()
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
