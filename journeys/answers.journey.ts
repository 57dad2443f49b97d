import { randomUUID } from "node:crypto"
import { expect } from "vitest"
import { Phone } from "../sandbox/computers/phone.testing.ts"
import { journey, journeyOnAndroidAlone, journeyOnBoth } from "./kit/journey.ts"
import { signInAndPair } from "./kit/pairing.ts"
import { consoleOf } from "./kit/sandboxConsole.ts"
import { downloaded, enter, press } from "./kit/touch.ts"

journeyOnBoth(
  "an answer shows what it rests on, leaves the app as a document, and can be asked for again",
  async ({ copied, phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await enter(phone, "消息", "写一份文稿")
    await press(phone, "发送")

    // What the agent has made can be taken along at once.
    await phone.getByRole("button", { name: /^打开律师函/ }).click()
    await phone.getByText("本所受委托函告如下").waitFor()
    const letter = await downloaded(phone, "分享")
    expect(letter.name).toBe("律师函（初稿）.docx")
    expect(letter.bytes.toString("latin1", 0, 2)).toBe("PK")
    await press(phone, "返回上一级")

    await enter(phone, "消息", "依据是什么")
    await press(phone, "发送")
    await phone.getByRole("link", { name: "①" }).click()
    await phone
      .getByRole("dialog")
      .getByText(/^当事人一方不履行合同义务/)
      .waitFor()
    await press(phone, "复制引文")
    await expect.poll(copied).toMatch(/^当事人一方/)
    await phone.keyboard.press("Escape")

    for (const [choice, ending, beginning] of [
      ["导出 Word", "docx", "PK"],
      ["导出 PDF", "pdf", "%PDF"]
    ] as const) {
      await phone.getByRole("button", { name: "分享消息" }).last().click()
      const { bytes, name } = await downloaded(phone, choice)
      expect(name).toBe(`利息能主张到哪里.${ending}`)
      expect(bytes.toString("latin1").slice(0, beginning.length)).toBe(beginning)
    }

    const answers = phone.getByRole("link", { name: "①" })
    await press(phone, "重试回答")
    await expect.poll(() => answers.count()).toBe(2)

    await press(phone, "会话设置")
    const conversation = (await downloaded(phone, "分享")).bytes.toString()
    expect(conversation).toMatch(
      /^我：借条写月息[^]*\n\n我：写一份文稿\n\n梧岚：初稿已经保存到案件文件夹，见律师函（初稿）\.md/
    )
  }
)

journey(
  "beside the list, a document that comes late is not offered once the lawyer has turned to another tab",
  async ({ sandbox, tablet }) => {
    const [office] = sandbox.computers
    const { breakComputer } = consoleOf(sandbox)
    await signInAndPair(tablet, sandbox)
    await tablet.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    const given: Array<string> = []
    tablet.on("download", (file) => given.push(file.suggestedFilename()))
    const share = () => tablet.getByRole("button", { name: "分享消息" }).last().click()
    await breakComputer(office!, { call: "veskora.documents.exportChunk", as: "slow", delayMs: 2000 })
    await share()
    await press(tablet, "导出 Word")
    await tablet.getByText("正在生成 Word…").last().waitFor()
    await tablet.getByRole("tab", { name: "案件", exact: true }).click()
    await tablet.waitForTimeout(4000)
    expect(given).toEqual([])
    await breakComputer(office!)
    await tablet.getByRole("tab", { name: "会话", exact: true }).click()
    await share()
    expect((await downloaded(tablet, "导出 Word")).name).toBe("利息能主张到哪里.docx")
  }
)

journeyOnAndroidAlone(
  "a conversation is not offered over another client's case, to which a link leads just after the press",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await press(phone, "会话设置")
    await press(phone, "分享")
    phone.followLink(
      `cases/${sandbox.computers[0]!.environmentId}/${encodeURIComponent("房屋租赁-溪午书店")}`
    )
    await phone.getByRole("heading", { name: /^溪午书店/ }).waitFor()
    await phone.waitForTimeout(1000)
    expect(phone.given).toEqual([])
  }
)

journeyOnAndroidAlone(
  "the settings of a conversation, and its half-typed name, are there again after a link has led to another client's case",
  async ({ phone, sandbox }) => {
    await signInAndPair(phone, sandbox)
    await phone.getByRole("button", { name: /^利息能主张到哪里/ }).click()
    await press(phone, "会话设置")
    await phone.getByRole("button", { name: "重命名" }).waitFor()
    const thereAndBack = async () => {
      phone.followLink(
        `cases/${sandbox.computers[0]!.environmentId}/${encodeURIComponent("房屋租赁-溪午书店")}`
      )
      await phone.getByRole("heading", { name: /^溪午书店/ }).waitFor()
      await phone.goBack()
    }
    await thereAndBack()
    await press(phone, "重命名")
    await enter(phone, "名称", "利息和")
    await thereAndBack()
    expect(await phone.getByRole("textbox", { name: "名称" }).inputValue()).toBe("利息和")
  }
)

journeyOnBoth(
  "a half-typed name of a conversation stays if its agent finds one for it just then",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const threadId = "民间借贷-周砚秋-2"
    await signInAndPair(phone, sandbox)
    await phone.goto(`${sandbox.app}/threads/${office!.environmentId}/${encodeURIComponent(threadId)}`)
    await press(phone, "会话设置")
    await press(phone, "重命名")
    await enter(phone, "名称", "第二笔转")
    const elsewhere = await (await Phone.pair(await consoleOf(sandbox).newPairingLink(office!))).connect()
    const named = { type: "thread.meta.update", commandId: randomUUID(), threadId, title: "是借款还是货款" }
    await elsewhere.call("orchestration.dispatchCommand", named)
    elsewhere.close()
    await phone.getByText(named.title, { exact: true }).first().waitFor()
    // If the field took that name, it would show it by now.
    await phone.waitForTimeout(300)
    expect(await phone.getByRole("textbox", { name: "名称" }).inputValue()).toBe("第二笔转")
  }
)

journeyOnBoth(
  "a plan that an agent was told elsewhere to make first stands below its question",
  async ({ phone, sandbox }) => {
    const [office] = sandbox.computers
    const threadId = "民间借贷-周砚秋-2"
    const elsewhere = await (await Phone.pair(await consoleOf(sandbox).newPairingLink(office!))).connect()
    await elsewhere.call("orchestration.dispatchCommand", {
      type: "thread.interaction-mode.set",
      commandId: randomUUID(),
      threadId,
      interactionMode: "plan",
      createdAt: new Date().toISOString()
    })
    elsewhere.close()
    await signInAndPair(phone, sandbox)
    await phone.goto(`${sandbox.app}/threads/${office!.environmentId}/${encodeURIComponent(threadId)}`)
    await enter(phone, "消息", "下一步怎么走")
    await press(phone, "发送")
    await phone.getByText("核对证据原件").waitFor()
    // The computer would not find the card, because a plan is no message.
    await phone.getByText("核对劳动合同原件").waitFor()
    expect(await phone.getByRole("button", { name: "建任务" }).count()).toBe(0)
    await phone.getByRole("button", { name: "分享消息" }).last().click()
    expect((await downloaded(phone, "导出 Word")).bytes.toString("latin1", 0, 2)).toBe("PK")
    await press(phone, "重试回答")
    await expect.poll(() => phone.getByText("核对证据原件").count()).toBe(2)
  }
)
