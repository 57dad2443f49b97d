import type { Page } from "playwright-core"
import { expect } from "vitest"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { lateFilesOf } from "./kit/lateFiles.ts"
import { signInAndPair, signInAndPairOverRelay } from "./kit/pairing.ts"
import { photographOf } from "./kit/photograph.ts"
import { askAboutResult, openTab } from "./kit/places.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { decide, enter, press, reads } from "./kit/touch.ts"
import { untilKept } from "./kit/untilKept.ts"

const readingSlowly = async (phone: Page) => {
  const { handOut, hold } = await lateFilesOf(phone)
  const choose = async (name: string) => {
    await press(phone, "添加附件")
    const choosing = phone.waitForEvent("filechooser")
    await press(phone, "照片")
    await (await choosing).setFiles(photographOf(name))
  }
  return {
    choose,
    chooseSlowly: async (name: string) => {
      await hold()
      await choose(name)
    },
    finishReading: handOut,
    attached: (name: string) =>
      phone.getByRole("button", { name: `移除 ${name}.png` }).filter({ visible: true })
  }
}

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
    await phone.getByText("发送时识别").last().waitFor()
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
  "a client's paper leaves the phone only with her question, also if that is taken out of the case",
  async ({ phone, sandbox }) => {
    const readings = await consoleOf(sandbox).countFromNow("POST /v1/ocr/recognize")
    await signInAndPair(phone, sandbox)
    await openTab(phone, "会话")
    await press(phone, "选择案件")
    await phone.getByRole("button", { name: /^周砚秋/ }).click()
    await phone.getByRole("button", { name: /^案件：周砚秋/ }).waitFor()
    await press(phone, "添加附件")
    const choosing = phone.waitForEvent("filechooser")
    await press(phone, "照片")
    await (await choosing).setFiles(photographOf("借条"))
    await phone.getByRole("button", { name: "移除 借条.png" }).waitFor()
    await press(phone, "不关联案件")
    await reads(phone, "发送时识别")
    await phone.waitForTimeout(1000)
    expect(await readings()).toBe(0)

    await enter(phone, "消息", "诉讼时效多久")
    await press(phone, "发送")
    await phone.getByText(/^关于「诉讼时效多久/).waitFor()
    expect(await readings()).toBe(1)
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
    await decide(phone, "不关联案件")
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
  "a draft that is asked or taken out of its case above its own page leaves no page without a field",
  async ({ phone, sandbox }) => {
    const about = `${sandbox.computers[0]!.environmentId}/${encodeURIComponent("离婚-沈采薇")}`
    const field = phone.getByRole("textbox", { name: "消息" })
    const askInCase = async () => {
      phone.followLink(`cases/${about}`)
      await press(phone, "问本案")
      await phone.getByRole("button", { name: /^案件：沈采薇/ }).waitFor()
    }
    const backToList = async () => {
      await phone.goBack()
      await phone.getByRole("button", { name: "问本案" }).waitFor()
      await phone.goBack()
    }
    await signInAndPair(phone, sandbox)
    await askInCase()
    await enter(phone, "消息", "抚养费怎么算")
    await backToList()
    const draft = phone.getByRole("button", { name: "抚养费怎么算", exact: true })
    await draft.click()
    await askInCase()
    await press(phone, "发送")
    await phone.getByText(/^关于「沈采薇/).waitFor()
    await backToList()
    await reads(phone, "沈采薇与顾行舟离婚纠纷")
    await enter(phone, "消息", "探望时间怎么定")
    await askInCase()
    await press(phone, "不关联案件")
    await phone.getByRole("button", { name: "选择案件" }).waitFor()
    await backToList()
    await phone.getByRole("textbox", { name: "搜索会话" }).waitFor()
    expect(await field.count()).toBe(0)
  }
)
