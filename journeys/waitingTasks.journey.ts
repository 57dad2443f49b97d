import { expect } from "vitest"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { openConversations, phonesAt, signInAndPair, signInAndPairOverRelay } from "./kit/pairing.ts"
import { beginIn } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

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
    // A task without a case does not go out.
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
  "a waiting task is not sent while its model is chosen, nor in the middle of a sentence when a link leads elsewhere or the window closes",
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
    phone.recreateActivity()
    await openConversations(phone)
    await phone.getByText(/还没改完，打开后发送/).waitFor()
    await phone.getByRole("button", { name: "准备仲裁开庭的提纲", exact: true }).click()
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

journeyOnAndroidAlone(
  "a waiting task that went out while a link showed something else has become its conversation when the lawyer comes back",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    const { countFromNow, setAwake } = consoleOf(sandbox)
    const begun = await countFromNow("orchestration.dispatchCommand thread.turn.start")
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    await setAwake(office, false)
    await phone.getByText(/显示的是/).waitFor()
    await beginIn(phone, /林知夏/)
    await enter(phone, "消息", "准备仲裁开庭的提纲")
    await press(phone, "排队")
    await reads(phone, "待发送")

    phone.followLink("?tab=cases")
    const other = phone.getByRole("button", { name: /^打开案件 沈采薇/ })
    await other.waitFor()
    await setAwake(office, true)
    await expect.poll(begun).toBe(1)
    // The phone hears of the new conversation, and forgets the task.
    await phone.waitForTimeout(3000)
    await phone.goBack()
    await phone.getByText(/^关于「林知夏/).waitFor()
  }
)

journeyOnAndroidAlone(
  "a question that a link begins over a waiting task is a new one in its own case, and a task that is deleted there leaves no page",
  async ({ phone, sandbox }) => {
    const office = sandbox.computers[0]!
    await signInAndPair(phone, sandbox, office)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    await consoleOf(sandbox).setAwake(office, false)
    await phone.getByText(/显示的是/).waitFor()
    await beginIn(phone, /林知夏/)
    await enter(phone, "消息", "我方底线是18万元")
    await press(phone, "排队")
    await reads(phone, "待发送")
    for (const projectId of ["离婚-沈采薇", "劳动争议-林知夏"]) {
      phone.followLink(`new/draft?${new URLSearchParams({ environmentId: office.environmentId, projectId })}`)
      await reads(phone, "新会话")
      await phone.getByText(new RegExp(`^${projectId.split("-")[1]}`)).waitFor()
      await phone.goBack()
      await reads(phone, "待发送")
      await phone.getByRole("textbox", { name: "消息" }).getByText("我方底线是18万元").waitFor()
    }
    await enter(phone, "消息", "我方底线是18万元，不要写")
    phone.followLink("conversations")
    await press(phone, "1 个待发送任务")
    await press(phone, "更多：我方底线是18万元")
    await phone.getByRole("menuitem", { name: "删除" }).click()
    await decide(phone, "删除")
    await phone.getByText("1 个待发送任务", { exact: true }).waitFor({ state: "detached" })
    await phone.goBack()
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    await phone.getByText("待发送", { exact: true }).waitFor({ state: "detached" })
  }
)
