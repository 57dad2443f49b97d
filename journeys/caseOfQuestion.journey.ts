import { expect } from "vitest"
import type { AnyPhone } from "./kit/anyPhone.ts"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { pairAnother, signInAndPair, signInAndPairOverRelay } from "./kit/pairing.ts"
import { askAboutResult, openComputers, openTab, toMainTabs } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"
import { Phone } from "./phone/phone.ts"

/** The keyboard opens a moment after this question, and what the screen offers has no room above it. Browsers have none. */
const closeKeyboardOver = async (phone: AnyPhone, question: string) => {
  if (!(phone instanceof Phone)) return
  const { keyboard } = phone.screen
  const typedInto = () => {
    const field = keyboard.field()
    return field && keyboard.textIn(field)
  }
  await expect.poll(typedInto).toContain(question)
  keyboard.putAway()
}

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
    await closeKeyboardOver(phone, "关于《谈话记录》，")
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

    // In the tab, the lawyer chooses the case of the half-written question, finds the question there, and sends it.
    phone.followLink("?tab=chats")
    await phone.getByRole("button", { name: /^案件：林知夏/ }).click()
    await phone.getByRole("button", { name: /^沈采薇/ }).click()
    await phone.getByRole("textbox", { name: "消息" }).getByText("抚养费怎么算").waitFor()
    await press(phone, "发送")
    await phone.getByText(/^关于「沈采薇/).waitFor()
    await phone.goBack()
    await phone.getByRole("button", { name: /^案件：沈采薇/ }).click()
    await phone
      .getByRole("button", { name: /^林知夏/ })
      .last()
      .click()
    await isAbout("林知夏")
    await phone.goBack()
    await isAbout("沈采薇")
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
  "what is written where a notification has led stays there when a case is then chosen for the empty question below",
  async ({ phone, sandbox }) => {
    const { environmentId } = sandbox.computers[0]!
    const isAbout = (client: string) =>
      phone.getByRole("button", { name: new RegExp(`^案件：${client}`) }).waitFor()
    await signInAndPair(phone, sandbox)
    // The question below is about the book shop, too.
    for (const projectId of ["离婚-沈采薇", "房屋租赁-溪午书店"]) {
      const client = projectId.split("-")[1]!
      const askThere = async () => {
        phone.followLink(`cases/${environmentId}/${encodeURIComponent(projectId)}`)
        await press(phone, "问本案")
        await isAbout(client)
      }
      phone.followLink("?tab=chats")
      await phone.getByRole("tab", { name: "会话" }).waitFor()
      await phone.getByRole("button", { name: /^选择案件|^案件：/ }).click()
      await phone.getByRole("button", { name: /^溪午书店/ }).click()
      await phone.getByRole("button", { name: /^案件：溪午书店/ }).click()
      await reads(phone, "选择案件")

      await askThere()
      await enter(phone, "消息", "我方底线是18万元")
      await phone.goBack()
      await phone.getByRole("button", { name: "问本案" }).waitFor()
      await phone.goBack()
      await phone.getByRole("button", { name: /^林知夏/ }).click()
      await isAbout("林知夏")

      await askThere()
      await phone.getByRole("textbox", { name: "消息" }).getByText("我方底线是18万元").waitFor()
    }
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

journeyOnAndroidAlone(
  "what is written about one client is not asked in the case of another that the phone hears of meanwhile",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const { nameTenancy, toldLast } = consoleOf(sandbox)
    const of = (projectId: string) =>
      new URLSearchParams({ environmentId: office!.environmentId, projectId }).toString()
    await signInAndPair(phone, sandbox)
    await phone
      .getByText(/^溪午书店/)
      .first()
      .waitFor()
    await nameTenancy(office!, "")
    await phone
      .getByText(/^溪午书店/)
      .first()
      .waitFor({ state: "detached" })
    phone.followLink(`new/draft?${of("房屋租赁-溪午书店")}`)
    await reads(phone, "没有找到这个案件")
    phone.followLink(`chat?${of("离婚-沈采薇")}`)
    await enter(phone, "消息", "我方底线是18万元")
    await nameTenancy(office!, "溪午书店退租")
    await phone.waitForTimeout(2000)
    await press(phone, "发送")
    await phone.getByText(/^关于「沈采薇/).waitFor()
    expect(await toldLast("orchestration.dispatchCommand thread.turn.start")).toMatchObject({
      message: { text: "我方底线是18万元" },
      bootstrap: { createThread: { projectId: "离婚-沈采薇" } }
    })
    await phone.goBack()
    await reads(phone, "溪午书店退租")
  }
)

journeyOnAndroidAlone(
  "a link to the question that is open does not interrupt the lawyer who writes it",
  async ({ phone, sandbox }) => {
    const { environmentId } = sandbox.computers[0]!
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    for (const page of ["chat", "new/draft"]) {
      const link = `${page}?${new URLSearchParams({ environmentId, projectId: "离婚-沈采薇" })}`
      phone.followLink(link)
      await enter(phone, "消息", "我方底线是")
      phone.followLink(link)
      await phone.waitForTimeout(500)
      await phone.keyboard.type("18万元")
      await phone.getByRole("textbox", { name: "消息" }).getByText("我方底线是18万元").waitFor()
    }
  }
)

journeyOnAndroidAlone(
  "a link to the case that a question has left begins another question there",
  async ({ phone, sandbox }) => {
    const { environmentId } = sandbox.computers[0]!
    const projectId = "离婚-沈采薇"
    const field = phone.getByRole("textbox", { name: "消息" })
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).waitFor()
    const link = `new/draft?${new URLSearchParams({ environmentId, projectId })}`
    phone.followLink(link)
    await enter(phone, "消息", "我方底线是18万元")
    phone.followLink(`cases/${environmentId}/${encodeURIComponent(projectId)}`)
    await press(phone, "问本案")
    await phone.getByRole("button", { name: /^案件：沈采薇/ }).click()
    await phone
      .getByRole("button", { name: /^周砚秋/ })
      .last()
      .click()
    await phone.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()
    await phone.goBack()
    await phone.getByRole("button", { name: "问本案" }).waitFor()
    await phone.goBack()
    await field.getByText("我方底线是18万元").waitFor()
    phone.followLink(link)
    await phone.getByText(/^沈采薇/).waitFor()
    expect(await field.innerText()).toBe("")
  }
)

journeyOnAndroidAlone(
  "nothing can be written to a computer that was removed while a link covered its question",
  async ({ phone, sandbox }) => {
    const [office, other] = sandbox.computers
    const { environmentId } = office!
    await signInAndPair(phone, sandbox, office)
    await pairAnother(phone, sandbox, other!)
    phone.followLink(`new/draft?${new URLSearchParams({ environmentId, projectId: "离婚-沈采薇" })}`)
    await enter(phone, "消息", "抚养费怎么算")
    phone.followLink("?tab=cases")
    await phone.getByRole("button", { name: /^打开案件 沈采薇/ }).waitFor()
    await openComputers(phone)
    await phone.getByRole("button", { name: /办公室电脑/ }).click()
    await press(phone, "移除电脑")
    await decide(phone, "移除")
    await phone.getByRole("button", { name: /办公室电脑/ }).waitFor({ state: "detached" })
    await toMainTabs(phone)
    await phone.goBack()
    await reads(phone, "没有找到这个案件")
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
